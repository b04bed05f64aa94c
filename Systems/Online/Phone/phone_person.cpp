/*
 * Builds a player's profile as one column and refills it from each PublicProfile it is given. The
 * constructor makes the fixed controls once, with empty captions where the text depends on the
 * player; show() then sets texts, visibility and enabled states. It also keeps the shown player in
 * _person, which the buttons read when pressed, so show() has to come before the first press. The
 * page at the end holds such a column and passes it what the phone knows of the current peer at
 * each refresh.
 */
#include "Systems/Online/Phone/phone_person.h"

#include <algorithm>
#include <utility>

#include "Data/Models/item_catalog.h"
#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/art.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Phone/phone_page.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/community_portrait.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr double VIEW = 330, VIEW_ON_PHONE = 190;
constexpr double ACTION = 52;
// The order is the priority, since only the first SHOWN_GEAR filled slots get a tile. With all
// seven worn, "chest" and "secondary_weapon" are left out; without armor, "chest" takes the fifth
// place.
constexpr const char* GEAR[] = {"primary_weapon", "armor", "backpack", "head", "melee", "chest", "secondary_weapon"};
constexpr size_t SHOWN_GEAR = 5;
constexpr double LEAST_GEAR = 60, GEAR_GAP = 8;
// The longest words of most names are no wider.
constexpr double GEAR_NAME = 100;

// The connection is asked first, so that a status from before it broke isn't shown as current. An
// unknown status has to be ruled out before it is dereferenced.
std::string presence(const PublicProfile& known, bool connected) {
    if (!connected)
        return "●  Нет связи";
    if (!known.online)
        return "●  Статус неизвестен";
    return *known.online ? "●  В сети" : "●  Не в сети";
}

// Level 7 at 1.25 km gives "Уровень 7 · region · 1.25 км". Without a map or a distance that part
// drops out with its separator; a known distance of zero still shows.
std::string facts(const PublicProfile& known) {
    std::string text = worded("Уровень %d", known.level);
    if (!known.map.empty())
        text += " · " + known.region();
    return known.distance ? text + worded(" · %.2f км", *known.distance) : text;
}

class gear_tile : public Column {
public:
    explicit gear_tile(const Value& item) {
        set_gap(2);
        set_stretch(1);
        add(concept_layout::icon(item, {LEAST_GEAR, LEAST_GEAR}));
        auto* name = add(FieldTheme::label(item_catalog::definition_of(item)["name"].text(), 18, FieldTheme::MUTED));
        name->set_wrapped(true);
        name->set_most_lines(2);
        name->set_align(Align::center, Fill::start);
    }
};

}

phone_person::phone_person(landscape_phone& phone) : _phone(phone) {
    set_gap(10);
    auto* view = add<Control>();
    view->set_least(0, safe_layout::phone() ? VIEW_ON_PHONE : VIEW);
    _portrait = view->add<community_portrait>();
    _portrait->fill_parent();
    // Letters need a dark ground.
    view->add<Drawing>([](Canvas& canvas, Size size) {
            // Both colours share one hue and differ in alpha alone, so the fade adds no tint. At a
            // height of 330 the shade starts at 148.5 and covers the remaining 181.5.
            const Colour dark = rgb(0x14191a, 0.85f), clear = rgb(0x14191a, 0);
            canvas.gradient({0, 0.45 * size.y, size.x, 0.55 * size.y}, clear, clear, dark, dark);
        })
        ->fill_parent();
    auto* foot = view->add<Column>();
    foot->set_align(Fill::end);
    foot->set_gap(0);
    foot->fill_parent({16, 8, 16, 10});
    _name = foot->add(FieldTheme::label("", 45, FieldTheme::GOLD));
    FieldTheme::fit_caption(*_name, 45, 22);
    auto* line = foot->add<Row>();
    _facts = line->add(FieldTheme::label("", 20));
    _facts->set_most_lines(1);
    _facts->set_stretch(1);
    _presence = line->add(FieldTheme::label("", 20));

    _unseen = concept_layout::text(*this, "Внешность доступна рядом с игроком или в группе.", 18, FieldTheme::MUTED);
    _add_actions();
    _gear_title = add(FieldTheme::label("СНАРЯЖЕНИЕ", 20, FieldTheme::GOLD));
    _gear = add<ShownList>();
    _gear->set_even(true);
    _gear->set_gaps(GEAR_GAP, GEAR_GAP);
}

void phone_person::fit(double width) {
    // The last column has no gap after it, so one gap is added to the width before dividing: 424
    // gives 432 / 108 = 4 columns. A width of 300 gives 2, which is raised to 3.
    const int columns = static_cast<int>((width + GEAR_GAP) / (GEAR_NAME + GEAR_GAP));
    _gear->set_columns(std::clamp(columns, 3, static_cast<int>(SHOWN_GEAR)));
}

void phone_person::_add_actions() {
    const auto button = [this](Control& row, const char* caption, std::function<void()> act) {
        soft_button* made = concept_layout::button(row, caption, std::move(act));
        made->set_stretch(1);
        made->set_least(0, ACTION);
        made->set_capitals(true);
        made->override("most_width", 0.0);
        return made;
    };
    // The id is read at the press, not when the button is made, so the same button serves whoever
    // show() set last. The action is kept as a bare pointer and must outlive the button, as a
    // literal does.
    const auto send = [this](const char* action) {
        return [this, action] { _phone.act(action, _person["id"].view()); };
    };
    _meeting = add<Grid>(3);
    _meeting->set_gaps(8, 8);
    _invite = button(*_meeting, "В ГРУППУ", send("invite_group"));
    FieldTheme::primary(*_invite);
    _trade = button(*_meeting, "ОБМЕН", send("trade_request"));
    _duel = button(*_meeting, "ДУЭЛЬ", send("duel_request"));
    _talking = add<Row>();
    _talking->set_gap(8);
    _write = button(*_talking, "Написать", [this] { _phone.open_thread(Value(_person)); });
    _friend = button(*_talking, "", [this] { _make_friends(); });
}

void phone_person::_make_friends() {
    // Whom the other has already asked, he is a friend at once: a double press doesn't end that.
    const double pressed_before = std::exchange(_friend_pressed, Clock::now());
    if (!_is_friend)
        return _phone.act("friend_request", _person["id"].view());
    // Every press stores its time, also one that asks for friendship or is ignored here. Pressing
    // on quickly therefore keeps moving the wait forward, and a friend is removed only after a
    // pause of DOUBLE_PRESS.
    if (_friend_pressed < pressed_before + landscape_phone::DOUBLE_PRESS)
        return;
    _phone.act("remove_friend", _person["id"].view());
    _phone.navigate("friends");
}

void phone_person::show(const PublicProfile& known) {
    const bool connected = _phone.connected(), seen = known.equipment.is_record();
    // A new id or name replaces the record; a new level alone leaves it as it is.
    if (_person["id"].view() != known.id || _person["name"].view() != known.name)
        _person = Value::record({{"id", known.id}, {"name", known.name}, {"level", known.level}});
    _is_friend = known.is_friend;
    _name->set_text(known.name);
    _facts->set_text(facts(known));
    _presence->set_text(presence(known, connected));
    community_layout::tint(*_presence,
                           connected && known.online.value_or(false) ? FieldTheme::GREEN : FieldTheme::MUTED);
    _portrait->show(known.equipment, known.name);
    _unseen->set_visible(!seen);
    for (Control* row : {static_cast<Control*>(_meeting), static_cast<Control*>(_talking)})
        row->set_visible(!known.is_self);
    // Trade and duel need the other's equipment to be known, while an invitation doesn't.
    for (soft_button* button : {_trade, _duel})
        button->set_visible(seen);
    for (soft_button* button : {_invite, _trade, _duel, _write, _friend})
        button->set_enabled(_phone.live());
    // Has to follow the loop above, which would enable the button again for somebody who is
    // already in the group.
    if (!rows::find(_phone.snapshot()["group"]["members"], "id", known.id).is_null())
        _invite->set_enabled(false);
    _friend->set_text(known.is_friend ? "Удалить из друзей" : "Добавить в друзья");
    _show_gear(known.equipment);
}

void phone_person::_show_gear(const Value& equipment) {
    Value worn = Value::list();
    for (const char* slot : GEAR)
        if (equipment[slot].is_record() && worn.size() < SHOWN_GEAR)
            worn.add(equipment[slot]);
    // Unknown equipment hides the title; a record with nothing worn keeps it and says so.
    _gear_title->set_visible(equipment.is_record());
    _gear_title->set_text(worn.empty() ? "Нет надетого снаряжения" : "СНАРЯЖЕНИЕ");
    // Tiles are keyed by definition and filled when made, so the last callback has nothing to
    // update.
    _gear->show(
        worn, [](const Value& item) { return item["definition_id"].text(); },
        [](const Value& item) { return make<gear_tile>(item); }, [](gear_tile&, const Value&) {});
}

// His own page -------------------------------------------------------------------------------------------------------

namespace {

class person_page : public phone_page {
public:
    using phone_page::phone_page;
    std::string title() const override { return "ПРОФИЛЬ ИГРОКА"; }
    std::string_view back() const override { return ""; }
    void refresh() override { _view->show(phone.known(phone.peer())); }

protected:
    // refresh() uses _view unchecked, so this must have run before it.
    void assemble() override { _view = add<phone_person>(phone); }

private:
    phone_person* _view = nullptr;
};

}

Held<phone_page> phone_pages::person(landscape_phone& phone) {
    return make<person_page>(phone);
}
