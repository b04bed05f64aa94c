#include "Systems/Online/Arena/boss_ready_view.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/grid.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/community_portrait.h"
#include "Systems/Online/online_layout.h"
#include "Systems/Online/public_profile.h"

namespace {

constexpr int NUMBER = 29;
constexpr Size WANTED{1040, 0};
constexpr double MARK = 130, FACE = 44;

}

class boss_ready_view::member_row : public Panel {
public:
    member_row() {
        set_stretch(1);
        set_style(FieldTheme::box(FieldTheme::PANEL, FieldTheme::BORDER, 12, 10));
        auto* row = add<Row>();
        _face = row->add<community_portrait>();
        _face->set_least(FACE, FACE);
        _name = row->add(FieldTheme::label("", 22));
        _name->set_stretch(1);
        _name->set_most_lines(1);
        // A long name is cut, but never who he is here.
        _role = row->add(FieldTheme::label("", 20, FieldTheme::GOLD));
        _mark = row->add(FieldTheme::label("", 20));
        _mark->set_least(MARK, 0);
        _mark->set_align(Align::right);
    }

    void show(const PublicProfile& known, const std::string& role, bool ready) {
        _face->show(known.equipment, known.name);
        _name->set_text(known.name);
        _name->set_tooltip(role.empty() ? known.name : known.name + " · " + role);
        _role->set_text(role);
        _mark->set_text(ready ? "✓ ГОТОВ" : "ОЖИДАЕМ");
        community_layout::tint(*_mark, ready ? FieldTheme::GREEN : FieldTheme::MUTED);
    }

private:
    community_portrait* _face;
    soft_label *_name, *_role, *_mark;
};

boss_ready_view::boss_ready_view() : Popup(NUMBER) {
    set_name("BossReady");
    set_shade(rgb(0, 0.78f));
    set_updating(true);
}

void boss_ready_view::assemble() {
    Column* column = online_layout::window(*this, WANTED);
    _heading = column->add(FieldTheme::label("ГОТОВНОСТЬ ГРУППЫ", 30, FieldTheme::GOLD));
    _entrance = column->add(FieldTheme::label("", 24));
    _entrance->set_most_lines(2);
    // Five rows are too many for a phone's height.
    _members = column->add<Grid>(safe_layout::phone() ? 2 : 1);
    _members->set_even(true);
    _members->set_gaps(8, 6);
    _info = column->add(FieldTheme::label("", 20, FieldTheme::MUTED));
    _countdown = column->add(FieldTheme::label("", 20));
    for (soft_label* text : {_entrance, _info})
        text->set_wrapped(true);
    for (soft_label* text : {_heading, _entrance, _info, _countdown})
        text->set_align(Align::center);
    auto* buttons = column->add<Row>();
    buttons->set_align(Fill::center);
    _accept = _add_button(*buttons, "BossReadyAccept", &boss_ready_view::_confirm);
    FieldTheme::primary(*_accept);
    _cancel = _add_button(*buttons, "BossReadyCancel", &boss_ready_view::_decline);
    _cancel->set_text("ОТМЕНА");
}

soft_button* boss_ready_view::_add_button(Control& parent, const char* name, void (boss_ready_view::*press)()) {
    auto* button = parent.add<soft_button>();
    button->set_name(name);
    online_layout::action(*button, 300);
    online_layout::answers(
        *button, [this] { return _state["id"]; }, [this, press] { (this->*press)(); });
    return button;
}

void boss_ready_view::show(const Value& section) {
    _state = section;
    _expires = Clock::now() + section["expires"].real() - section["server_time"].real();
    _entrance->set_text("Общий вход: " + section["name"].text());
    const Value &members = section["members"], &self = section["self"], &leader = section["leader"];
    while (_rows.size() < members.size())
        _rows.push_back(_members->add<member_row>());
    int ready = 0;
    _own_ready = false;
    for (size_t i = 0; i < _rows.size(); i++) {
        const Value& member = members[i];
        _rows[i]->set_visible(!member.is_null());
        const bool is_self = member["id"] == self, is_leader = member["id"] == leader,
                   is_ready = member["ready"].boolean();
        _rows[i]->show(PublicProfile(member, service->snapshot(), Value()),
                       is_self && is_leader ? "вы · командир"
                       : is_self            ? "вы"
                       : is_leader          ? "командир"
                                            : "",
                       is_ready);
        ready += is_ready;
        _own_ready |= is_self && is_ready;
    }
    _all_ready = ready == std::ssize(members);
    _can_enter = _all_ready && self == leader;
    _heading->set_text(worded("%sГОТОВНОСТЬ · %d/%d", _all_ready ? "✓ " : "", ready, members.size()));
    community_layout::tint(*_heading, _all_ready ? FieldTheme::GREEN : FieldTheme::GOLD);
    _refresh();
}

bool boss_ready_view::_waits() const {
    return service->busy() && !service->command().empty();
}

double boss_ready_view::_left() const {
    return std::max(0.0, _expires - Clock::now());
}

void boss_ready_view::_refresh() {
    if (_state.empty())
        return;
    const bool is_blocked = !service->connected() || _waits() || _left() <= 0;
    _accept->set_enabled(!is_blocked && (!_own_ready || _can_enter));
    _accept->set_text(_can_enter ? "ВОЙТИ" : _own_ready ? "ВЫ ГОТОВЫ" : "ГОТОВ");
    _cancel->set_enabled(!is_blocked);
    const char* info = "Подтвердите готовность. После этого командир введёт группу.";
    if (_own_ready)
        info = "Вы подтвердили готовность. Ждём остальных участников.";
    if (_all_ready)
        info = _can_enter ? "Все готовы. Нажмите «Войти»." : "Все готовы. Ждём входа командира.";
    if (_waits())
        info = "Ожидаем подтверждения сервера…";
    if (!service->connected())
        info = "Нет связи. Ожидаем актуального состояния сервера…";
    _info->set_text(info);
    _countdown->set_text(_left() > 0 ? worded("Осталось: %d с", static_cast<int>(std::ceil(_left())))
                                     : "Время истекло · проверяем решение сервера…");
}

void boss_ready_view::_confirm() {
    _send(_can_enter ? "boss_ready_enter" : "boss_ready_accept");
}

void boss_ready_view::_decline() {
    _send("boss_ready_decline");
}

void boss_ready_view::_send(const char* action) {
    if (_state.empty() || !service->connected() || _left() <= 0 || _waits())
        return;
    service->act(action, _state["id"].text());
    _refresh();
}
