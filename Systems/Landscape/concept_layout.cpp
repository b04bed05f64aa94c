#include "Systems/Landscape/concept_layout.h"

#include "Data/Models/character_stats.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/survival_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/confirm_window.h"
#include "Platform/Interface/panel.h"
#include "Systems/UI/safe_frame.h"
#include "Systems/UI/text_scale.h"

using namespace FieldTheme;

Column* concept_layout::panel(Control& parent, double ratio) {
    auto* plate = parent.add<Panel>();
    plate->set_stretch(ratio, ratio);
    plate->set_style(plaque(14));
    auto* column = plate->add<Column>();
    column->set_gap(10);
    return column;
}

Scroll* concept_layout::scroll(Control& parent) {
    auto* scroll = parent.add<Scroll>();
    scroll->set_stretch(1, 1);
    scroll->set_bars(Scroll::Bar::off, Scroll::Bar::needed);
    return scroll;
}

Scroll* concept_layout::hinted_scroll(Control& parent, const Colour& fill) {
    auto* holder = parent.add<Margin>();
    holder->set_name("ScrollHintHolder");
    holder->set_pointer(Pointer::ignores);
    holder->set_stretch(1, 1);
    auto* list = scroll(*holder);
    auto* hint = holder->add<scroll_hint>(*list, fill);
    hint->set_name("ScrollHint");
    hint->fill_parent();
    return list;
}

soft_label* concept_layout::text(Control& parent, std::string caption, int points, const Colour& color) {
    auto* text = parent.add(label(std::move(caption), points, color));
    text->set_wrapped(true);
    text->set_stretch(1);
    return text;
}

soft_label* concept_layout::note(Control& parent, std::string caption, int points, const Colour& color) {
    constexpr double ASIDE = 16;
    return text(*parent.add<Margin>(Sides{ASIDE, 0, ASIDE, 0}), std::move(caption), points, color);
}

void concept_layout::say(soft_label& line, std::string text) {
    line.set_visible(!text.empty());
    line.set_text(std::move(text));
}

soft_button* concept_layout::button(Control& parent, std::string caption, std::function<void()> callback) {
    auto* button = parent.add<soft_button>(std::move(caption));
    button->override("font_size", 22.0);
    button->set_least(0, 46);
    button->pressed.connect(button, std::move(callback));
    return button;
}

void concept_layout::compact(Button& button, double width, double height) {
    button.set_fill(Fill::center, button.fill_down());
    button.set_wanted_width(width);
    button.set_least(0, height);
    button.set_wrapped(true);
}

ConfirmWindow* concept_layout::question(Control& page, std::string title, std::string text, std::string yes,
                                        std::string no) {
    auto* question = page.add<ConfirmWindow>(std::move(title), std::move(text), std::move(yes), std::move(no));
    question->set_window_scale(safe_layout::phone() ? safe_frame::LARGER : 1);
    return question;
}

Held<presentation_icon> concept_layout::icon(const Value& item, Size dimensions) {
    auto icon = make<presentation_icon>(item_catalog::definition(item["definition_id"].text()), item);
    icon->set_least(dimensions);
    item_well(*icon);
    return icon;
}

void concept_layout::item_details(Control& parent, const Value& item, double height) {
    parent.clear();
    if (item.empty()) {
        text(parent, "Выберите предмет", 22, MUTED);
        return;
    }
    const std::string id = item["definition_id"].text();
    const Value spec = item_catalog::definition(id);
    const auto add = [&parent](const std::string& line, const Colour& color = TEXT) {
        return line.empty() ? nullptr : text(parent, line, 19, color);
    };
    text(parent, spec["name"].text(), 26, GOLD);
    parent.add(icon(item, {0, height}))->set_stretch(1);
    add(worded("%s  ·  ×%d", inventory_capacity::format_mass(inventory_capacity::item_mass(item)),
               item["quantity"].whole(1)));
    if (item.has("condition"))
        add(worded("Состояние: %d%%", item["condition"].whole()));
    if (item.has("servings"))
        add(worded("Вода: %d / 5 порций", item["servings"].whole()));
    if (item.has("fuel_liters"))
        add(worded("Топливо: %.2f л", item["fuel_liters"].real()));
    add(item_catalog::damage_summary(id), GOLD);
    if (Control* description = add(spec["description"].text(), MUTED))
        description->set_mark(text_scale::CATEGORY, "description");
    add(item_catalog::utility_summary(spec), GREEN);
    add(survival_model::item_summary(spec), GREEN);
    for (const Value& bonus : spec["stats"].items())
        for (const Value& stat : character_stats::definitions().items())
            if (stat["id"] == bonus["stat"])
                add(worded("%s: %s", stat["short_name"].text(stat["id"].text()),
                           character_stats::format_bonus(stat["id"].text(), bonus["value"].real())),
                    GOLD);
}
