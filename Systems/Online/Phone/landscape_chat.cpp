#include "Systems/Online/Phone/landscape_chat.h"

#include <algorithm>

#include "Data/Models/social_limits.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/shown_list.h"
#include "Platform/Interface/text_table.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Networking/social_snapshot.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/community_portrait.h"
#include "Systems/Online/draft_field.h"
#include "Systems/Online/online_dot.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr size_t LONGEST_NAME = 24;
// Whoever reads so near the end is taken along.
constexpr double NEAR_END = 24;
constexpr double FACE = 52;
// On narrow glass large names need more than their share.
constexpr double LISTENERS = 280;
constexpr Colour TINTS[] = {FieldTheme::GOLD, rgb(0x94b6c1), rgb(0xa5ba78), rgb(0xcda079)};
constexpr const char* NOBODY = "Выживший";

// Everybody keeps his colour, everywhere.
Colour tint_of(const std::string& name) {
    return chrome_palette::color(TINTS[text_hash(name) % std::size(TINTS)]);
}

TextTable::Row row_of(const Value& line) {
    const std::string name = line["name"].text(NOBODY);
    const std::string shown =
        text::length(name) > LONGEST_NAME ? std::string(text::first(name, LONGEST_NAME)) + "…" : name;
    return {{community_layout::clock(line["at"].real()), chrome_palette::color(FieldTheme::MUTED)},
            {shown + ":", tint_of(name)},
            {line["text"].text(), chrome_palette::color(FieldTheme::TEXT)}};
}

class listener_row : public Row {
public:
    listener_row() {
        _face = add<community_portrait>();
        _face->set_least(FACE, FACE);
        _lamp = add<online_dot>();
        _name = concept_layout::text(*this, "", 18);
        _name->set_most_lines(2);
    }
    void show(const Value& person, bool online) {
        _face->show(person["equipment"], person["name"].view());
        _lamp->set_online(online);
        _name->set_text(person["name"].text(NOBODY));
        community_layout::tint(*_name, online ? FieldTheme::TEXT : FieldTheme::MUTED);
    }

private:
    community_portrait* _face;
    online_dot* _lamp;
    soft_label* _name;
};

}

void landscape_chat::assemble() {
    auto* row = add<Row>();
    row->set_gap(8);
    _add_talk(*row);
    _add_people(*row);
    if (!service)
        return;
    service->changed.connect(this, &landscape_chat::_refresh);
    service->response.connect(this, &landscape_chat::_hear);
    service->failed.connect(this, [this](const request_failure& failure) { _hint->set_text(failure.message); });
    service->chat_open = true;
    service->refresh();
    _refresh();
}

void landscape_chat::leave() {
    if (service)
        service->chat_open = false;
}

void landscape_chat::_add_talk(Control& parent) {
    Column* column = concept_layout::panel(parent, 3.5);
    const bool small = safe_layout::phone();
    Row* heading = small ? nullptr : community_layout::heading(*column, "ОБЩИЙ ЧАТ", "chat").row;

    auto* box = column->add<Panel>();
    box->set_style(FieldTheme::box(rgb(0x161917), FieldTheme::BORDER, 4, 0));
    box->set_stretch(1, 1);
    _scroll = box->add<Margin>(8)->add<Scroll>();
    _talk = _scroll->add<TextTable>();
    // The first lines stand beside the field, too: above a phone's keyboard nothing else is seen.
    if (small)
        _talk->set_fill(Fill::whole, Fill::end);

    auto* row = column->add<Row>();
    row->set_gap(8);
    _draft = row->add<draft_field>("Сообщение в общий чат…", social_limits::LINE);
    _draft->set_name("ChatDraft");
    _draft->sent.connect(this, [this](const std::string& text) {
        if (service)
            service->act("chat_send", "", text);
    });
    row->add(_draft->button("ОТПРАВИТЬ"));
    concept_layout::button(*row, small ? "↓" : "↓  К ПОСЛЕДНИМ", [this] { _scroll->to_end(); });
    auto* foot = column->add<Row>();
    _hint = foot->add(FieldTheme::label("До 400 символов · одно сообщение в 3 секунды", 18, FieldTheme::MUTED));
    _hint->set_most_lines(1);
    _hint->set_stretch(1);
    _draft->set_answer(_hint);
    _line = (heading ? heading : foot)->add(FieldTheme::label("", 18));
}

void landscape_chat::_add_people(Control& parent) {
    Column* column = concept_layout::panel(parent);
    static_cast<Control*>(column->parent())->set_least(LISTENERS, 0);
    if (!safe_layout::phone())
        community_layout::heading(*column, "ИГРОКИ ОНЛАЙН");
    concept_layout::text(*column, "Вы и доступные игроки", 18, FieldTheme::MUTED);
    _roster = concept_layout::hinted_scroll(*column)->add<ShownList>();
    _roster->set_gaps(0, 8);
}

void landscape_chat::_refresh() {
    const bool connected = service->connected();
    _line->set_text(connected ? "●  В сети" : "●  Нет связи");
    community_layout::tint(*_line, connected ? FieldTheme::GREEN : FieldTheme::MUTED);
    const Value snapshot = service->snapshot();
    const Value lines = snapshot["chat"].is_list() ? snapshot["chat"] : Value::list();
    if (!same(lines, _lines) && lines != _lines)
        _show_talk(lines);
    _roster->show(
        Value::list(_people(snapshot)), [](const Value& person) { return social_snapshot::id_text(person["id"]); },
        [](const Value&) { return make<listener_row>(); },
        [connected](listener_row& row, const Value& person) {
            row.show(person, connected && person["online"].boolean(true));
        });
}

void landscape_chat::_show_talk(const Value& lines) {
    const bool follows = _lines.is_null() || _scroll->most_offset().y - _scroll->offset().y <= NEAR_END;
    _lines = lines;
    std::vector<TextTable::Row> rows;
    for (const Value& line : lines.items())
        rows.push_back(row_of(line));
    if (rows.empty())
        rows.push_back({{"В эфире пока тихо. Напишите первым.", chrome_palette::color(FieldTheme::MUTED)}});
    _talk->set_rows(std::move(rows));
    if (follows)
        _scroll->to_end();
}

std::vector<Value> landscape_chat::_people(const Value& snapshot) const {
    std::vector<Value> people;
    const auto add = [&people](const Value& person) {
        if (person.empty())
            return;
        const auto known = std::ranges::find(people, social_snapshot::id_text(person["id"]),
                                             [](const Value& one) { return social_snapshot::id_text(one["id"]); });
        if (known == people.end())
            people.push_back(person);
        else
            *known = person;
    };
    Value self = snapshot["self"];
    if (!self.empty())
        self.set("equipment", profile["equipment"]);
    add(self);
    for (const Value& list : {snapshot["friends"], snapshot["players"], snapshot["group"]["members"]})
        for (const Value& person : list.items())
            add(person);
    std::ranges::stable_sort(people,
                             [](const Value& a, const Value& b) { return a["name"].view() < b["name"].view(); });
    return people;
}

void landscape_chat::_hear(const Value& answer) {
    if (answer["action"].view() == "chat_send" && _draft->delivered(answer["sent_text"].view()))
        _hint->set_text("Сообщение доставлено.");
}
