#include "Systems/Online/Phone/mail_paper.h"

#include "Data/Models/inventory_capacity.h"
#include "Platform/Core/format.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Phone/mail_letter.h"
#include "Systems/Online/community_layout.h"
#include "Systems/UI/parchment_style.h"

namespace {

constexpr Colour INK = rgb(0x2c2519), OLIVE = rgb(0x5d6333), OUTLINE = rgb(0x2c2519, 0.35f);
constexpr double WELL = 96;

std::string facts(const Value& thing) {
    std::string text = worded("%s × %d", mail_letter::name_of(thing), thing["quantity"].whole(1));
    if (thing.has("condition"))
        text += worded("\nСостояние  %d%%", thing["condition"].whole());
    text += "\nВес  " + inventory_capacity::format_mass(inventory_capacity::item_mass(thing));
    if (thing.has("servings"))
        text += worded("\nВода  %d / 5 порций", thing["servings"].whole());
    if (thing.has("fuel_liters"))
        text += worded("\nТопливо  %.2f л", thing["fuel_liters"].real());
    return text;
}

}

mail_paper::mail_paper() {
    set_stretch(1, 1);
    set_gap(10);
    auto* head = add<Row>();
    head->set_gap(12);
    head->add(FieldTheme::texture("mail", {48, 48}));
    auto* texts = head->add<Column>();
    texts->set_gap(0);
    texts->set_stretch(1);
    _caption = concept_layout::text(*texts, "", 28, FieldTheme::GOLD);
    _caption->set_most_lines(2);
    _sender = texts->add(FieldTheme::label("", 18, FieldTheme::MUTED));
    _date = head->add(FieldTheme::label("", 18, FieldTheme::MUTED));

    auto* paper = add<Panel>();
    paper->set_stretch(1, 1);
    paper->set_style(std::make_shared<parchment_style>());
    auto* column = paper->add<Column>();
    column->set_gap(8);
    _scroll = column->add<Scroll>();
    _scroll->set_stretch(1, 1);
    _content = _scroll->add<Column>();
    _foot = column->add<Row>();
    _foot->set_align(Fill::center);
    show({}, false);
}

soft_label* mail_paper::_write(Control& parent, const std::string& text, int points) {
    soft_label* line = concept_layout::text(parent, text, points);
    line->override("font_color", INK);
    line->set_shadow_strength(0);
    return line;
}

void mail_paper::show(const Value& letter, bool others) {
    Value content = letter.is_null() ? Value(others) : letter;
    content.remove("seen");
    if (content == _shown)
        return;
    _shown = content;
    _content->clear();
    _foot->clear();
    _claim = nullptr;
    _scroll->set_offset({});
    const bool chosen = !letter.is_null();
    _caption->set_text(chosen ? mail_letter::caption(letter) : "Письма Сектора");
    _sender->set_text("От: " + (chosen ? mail_letter::sender(letter) : "Почта Сектора"));
    _date->set_text(community_layout::date(letter["at"].real(), true));
    if (!chosen)
        return void(_write(*_content, others ? "Выберите письмо из списка." : "Входящих писем пока нет."));
    _write(*_content, letter["body"].text(), 24);
    if (letter["item"].is_record())
        _show_parcel(letter);
    else if (mail_letter::tells_of_sale(letter))
        _show_sale(letter);
}

void mail_paper::_show_parcel(const Value& letter) {
    const Value &parcel = letter["item"], things = mail_letter::things(letter);
    if (!things.empty()) {
        auto* box = _content->add<Panel>();
        box->set_style(std::make_shared<FlatStyle>(Box{.fill = rgb(0, 0), .border = OUTLINE, .border_width = 1}, 12));
        auto* column = box->add<Column>();
        _write(*column, "ВЛОЖЕНИЕ");
        for (const Value& thing : things.items()) {
            auto* row = column->add<Row>();
            row->add(concept_layout::icon(thing, {WELL, WELL}))->set_fill(Fill::start, Fill::start);
            _write(*row, facts(thing));
        }
    }
    for (const auto& [key, sign] : {std::pair{"rubles", "₽"}, {"zps", "ЗПС"}})
        if (const int64_t sum = parcel[key].whole(); sum > 0)
            _write(*_content, worded("%d %s", sum, sign), 24);
    if (letter["claimed"].boolean())
        return void(_write(*_foot, "✓  Вложение получено"));
    _claim = _foot->add<soft_button>(things.empty()         ? "ЗАБРАТЬ ДЕНЬГИ"
                                     : parcel.has("bundle") ? "ЗАБРАТЬ НАБОР"
                                                            : "ЗАБРАТЬ ПРЕДМЕТ");
    FieldTheme::primary(*_claim);
    _claim->set_name("MailClaim");
    _claim->set_icon(FieldTheme::icon("backpack"), 32);
    _claim->set_least(280, 56);
    _claim->pressed.connect(this, [this] {
        _claim->set_enabled(false);
        claimed.emit();
    });
}

void mail_paper::offer_parcel() {
    if (_claim)
        _claim->set_enabled(true);
}

void mail_paper::_show_sale(const Value& letter) {
    if (const Value kind = mail_letter::sold(letter); !kind.is_null()) {
        auto* row = _content->add<Row>();
        row->add(mail_letter::picture(letter, {WELL, WELL}))->set_fill(Fill::start, Fill::start);
        _write(*row, kind["name"].text(), 24);
    }
    _write(*_content, "Деньги от продажи уже на вашем счёте.")->override("font_color", OLIVE);
}
