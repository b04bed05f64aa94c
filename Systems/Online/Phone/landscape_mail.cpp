#include "Systems/Online/Phone/landscape_mail.h"

#include "Data/Models/social_limits.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Interface/shown_list.h"
#include "Platform/Scene/timer.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Networking/social_snapshot.h"
#include "Systems/Online/Phone/mail_letter.h"
#include "Systems/Online/Phone/mail_paper.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/idle_view.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr double ASKED_EVERY = 8;
constexpr double PICTURE = 56;

class letter_row : public soft_button {
public:
    explicit letter_row(const Value& letter) {
        override("most_width", 0.0);
        auto* row = add<Row>();
        row->set_gap(12);
        row->set_pointer(Pointer::ignores);
        row->add(mail_letter::picture(letter, {PICTURE, PICTURE}))->set_fill(Fill::start, Fill::center);
        auto* texts = row->add<Column>();
        texts->set_gap(0);
        texts->set_align(Fill::center);
        texts->set_stretch(1);
        _caption = concept_layout::text(*texts, "", 20);
        _caption->set_most_lines(2);
        auto* facts = texts->add<Row>();
        facts->add(FieldTheme::label(community_layout::date(letter["at"].real()), 18, FieldTheme::MUTED));
        if (!safe_layout::phone())
            facts->add(FieldTheme::label(mail_letter::sender(letter), 18, FieldTheme::MUTED));
        _mark = row->add(FieldTheme::label("●", 20, FieldTheme::GOLD));
    }

    void show(const Value& letter, bool chosen) {
        FieldTheme::list_row(*this, chosen);
        _caption->set_text(mail_letter::caption(letter));
        _mark->set_visible(!letter["seen"].boolean());
    }

private:
    soft_label *_caption, *_mark;
};

std::string id_of(const Value& letter) {
    return social_snapshot::id_text(letter["id"]);
}

}

void landscape_mail::assemble() {
    auto* row = add<Row>();
    row->set_gap(8);
    _add_list(*row);
    Column* side = concept_layout::panel(*row, 1.8);
    _paper = side->add<mail_paper>();
    _paper->claimed.connect(this, [this] { service->act("mail_claim", _chosen); });
    _add_others(*side);

    _question = add<detail_dialog>();
    concept_layout::text(*_question->body,
                         "Удалить все письма на всех страницах?\n\nНеполученные вложения попадут в инвентарь. Если "
                         "свободного веса не хватит, все письма останутся в почте.");
    _question->ok->set_text("УДАЛИТЬ");
    _question->confirmed.connect(this, [this] { _delete("mail_delete_all", ""); });
    if (service) {
        service->response.connect(this, &landscape_mail::_hear);
        service->failed.connect(this, [this](const request_failure& failure) { _fail(failure.message); });
        _request();
    }
    // What waits for its answer comes first: without a connection nothing is asked for in vain.
    every(ASKED_EVERY, [this] {
        if (service && service->connected() && !service->busy())
            _request();
    });
    _show();
}

void landscape_mail::_add_list(Control& parent) {
    Column* column = concept_layout::panel(parent);
    const bool small = safe_layout::phone();
    if (!small)
        community_layout::heading(*column, "ПОЧТА", "mail");
    const auto button = [this](Control& row, const char* caption, std::function<void()> act) {
        soft_button* made = concept_layout::button(row, caption, std::move(act));
        made->override("most_width", 0.0);
        made->set_stretch(1);
        return made;
    };
    auto* tabs = column->add<Row>();
    tabs->set_gap(8);
    _all = button(*tabs, "ВСЕ", [this] { _filter(false); });
    _unread = button(*tabs, "НЕПРОЧИТАННЫЕ", [this] { _filter(true); });
    _unread->set_stretch(2);

    Scroll* scroll = concept_layout::hinted_scroll(*column);
    auto* listed = scroll->add<Column>();
    _list = listed->add<ShownList>();
    _list->set_gaps(0, 8);
    // On a phone the list gets all the room, and what is rarely pressed follows its end, also where no letter is.
    Control& rare = small ? *listed : *column;
    _some = small ? static_cast<Control*>(_list) : static_cast<Control*>(scroll->parent());
    _nothing = rare.add<idle_view>("Data/Art/Retro/loading/road_siberia_field.png");
    if (small)
        _nothing->set_least(0, 110);
    auto* pager = rare.add<Row>();
    pager->set_gap(8);
    _previous = concept_layout::button(*pager, "←", [this] { _turn(-social_limits::PAGE); });
    button(*pager, "ОБНОВИТЬ", [this] { _request(); });
    _next = concept_layout::button(*pager, "→", [this] { _turn(social_limits::PAGE); });
    _hint = concept_layout::text(*column, "Рубли от продаж сразу поступают на счёт.", 18, FieldTheme::MUTED);
    auto* deletion = rare.add<Row>();
    deletion->set_gap(8);
    _delete_one = button(*deletion, "УДАЛИТЬ ВЫБРАННОЕ", [this] { _delete("mail_delete", _chosen); });
    _delete_all = button(*deletion, "УДАЛИТЬ ВСЕ ПИСЬМА", [this] {
        if (!_deleting)
            _question->popup("ОЧИСТИТЬ ПОЧТУ", 400, 560);
    });
    for (soft_button* one : {_delete_one, _delete_all})
        one->set_wrapped(true);
}

void landscape_mail::_add_others(Control& parent) {
    if (safe_layout::phone())
        return;
    community_layout::heading(parent, "ДРУГИЕ ПИСЬМА СЕКТОРА", "mail", 20);
    _other = concept_layout::button(parent, "", [this] {
        for (const Value& letter : _letters.items())
            if (id_of(letter) != _chosen)
                return _select(letter);
    });
    _other->override("most_width", 0.0);
}

// What the player does -----------------------------------------------------------------------------------------------

void landscape_mail::_request() {
    if (service)
        service->act("mail_list", "", json::write(Value::record({{"offset", _offset}})));
}

void landscape_mail::_turn(int64_t letters) {
    _offset = std::max<int64_t>(0, _offset + letters);
    _request();
}

void landscape_mail::_filter(bool unread_only) {
    _unread_only = unread_only;
    _show();
}

void landscape_mail::_select(const Value& letter) {
    if (_deleting)
        return;
    _chosen = id_of(letter);
    _show();
    if (!letter["seen"].boolean())
        service->act("mail_read", _chosen);
}

void landscape_mail::_delete(const char* action, const std::string& letter) {
    if (_deleting || !service)
        return;
    _deleting = true;
    _show();
    service->act(action, letter);
}

// What the server says -----------------------------------------------------------------------------------------------

void landscape_mail::_hear(const Value& answer) {
    const std::string_view action = answer["action"].view();
    if (action == "mail_delete" || action == "mail_delete_all")
        return _hear_deletion(answer);
    if (action == "mail_claim")
        _hint->set_text("Вложение получено. Все предметы теперь в инвентаре.");
    if (action == "mail_claim" || action == "mail_read")
        _request();
    const Value& page = answer["mail"];
    if (!page.is_record() || page["offset"].whole() != _offset)
        return;
    // The last letter of a later page was thrown away.
    if (page["letters"].empty() && _offset > 0)
        return _turn(-social_limits::PAGE);
    _previous->set_enabled(_offset > 0);
    _next->set_enabled(page["more"].boolean());
    if (page["letters"] == _letters)
        return;
    _letters = page["letters"];
    if (_selected().is_null())
        _chosen.clear();
    _show();
}

void landscape_mail::_hear_deletion(const Value& answer) {
    _deleting = false;
    _chosen.clear();
    // Whatever comes next is shown; until then the paper stays.
    _letters = {};
    if (answer["action"].view() == "mail_delete_all")
        _offset = 0;
    _hint->set_text(worded("Удалено писем: %d. Вложений получено: %d.", answer["mail_deleted"].whole(),
                           answer["attachments_claimed"].whole()));
    _request();
}

void landscape_mail::_fail(const std::string& message) {
    _hint->set_text(message);
    _paper->offer_parcel();
    if (std::exchange(_deleting, false))
        _show();
}

// What is seen -------------------------------------------------------------------------------------------------------

Value landscape_mail::_selected() const {
    for (const Value& letter : _letters.items())
        if (id_of(letter) == _chosen)
            return letter;
    return {};
}

void landscape_mail::_show() {
    FieldTheme::selection(*_all, !_unread_only);
    FieldTheme::selection(*_unread, _unread_only);
    Value visible = Value::list();
    for (const Value& letter : _letters.items())
        if (!_unread_only || !letter["seen"].boolean())
            visible.add(letter);
    _list->show(
        visible, id_of,
        [this](const Value& letter) {
            auto row = make<letter_row>(letter);
            row->set_name("Letter_" + id_of(letter));
            row->pressed.connect(this, [this, id = id_of(letter)] {
                for (const Value& one : Value(_letters).items())
                    if (id_of(one) == id)
                        return _select(one);
            });
            return row;
        },
        [this](letter_row& row, const Value& letter) { row.show(letter, id_of(letter) == _chosen); });
    // Before the first answer nobody knows.
    const bool known = _letters.is_list();
    _some->set_visible(!known || !visible.empty());
    _nothing->set_visible(known && visible.empty());
    _nothing->set_reason(_unread_only ? "Непрочитанных писем нет." : "Входящих писем пока нет.");
    const Value selected = _selected();
    _paper->show(selected, !known || !_letters.empty());
    _delete_one->set_enabled(!_deleting && !selected.is_null());
    _delete_all->set_enabled(!_deleting);
    if (!_other)
        return;
    std::string other;
    for (const Value& letter : _letters.items())
        if (other.empty() && id_of(letter) != _chosen)
            other = mail_letter::caption(letter);
    _other->set_text(other.empty() ? "Других писем пока нет." : other);
    _other->set_enabled(!other.empty());
}
