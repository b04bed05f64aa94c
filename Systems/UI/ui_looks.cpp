// Boxes and buttons of `FieldTheme`.
#include "Platform/Interface/panel.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/kit_style.h"
#include "Systems/UI/ui_theme.h"

using namespace FieldTheme;

namespace {

constexpr const char* STATES[] = {"normal", "hover", "pressed", "hover_pressed", "disabled"};

// What a button is, for all looks that it gets later.
constexpr std::string_view LIST_ROW = "list_row";
constexpr std::string_view SLOT = "slot_surface";
constexpr std::string_view OCCUPIED = "slot_occupied";

steel_style* steel(const Style& style) {
    return dynamic_cast<steel_style*>(style.get());
}

template <class Change>
Style changed(Style style, Change change) {
    if (steel_style* metal = steel(style)) {
        steel_look look = metal->look();
        change(look);
        metal->set_look(look);
    }
    return style;
}

// Letters stand clear of a button's bevelled sides, and of the bar at the left edge of a row.
Sides button_margins(double padding, bool row = false) {
    constexpr double BEVEL = 6, BAR = 10;
    return {padding + (row ? BAR : BEVEL), padding, padding + BEVEL, padding};
}

Style for_button(const Button& button, Style style) {
    return changed(std::move(style), [&button](steel_look& look) {
        look.slot_surface = button.mark(SLOT).boolean();
        look.slot_occupied = button.mark(OCCUPIED).boolean();
        look.flat_edges = button.mark(FLAT_EDGES).boolean() || button.number(FLAT_EDGES) == 1;
    });
}

// Whether it wears such a box already. Then it keeps that one: a list that is shown again isn't laid out or drawn anew.
bool wears(const Button& button, std::string_view state, const Style& style) {
    const steel_style* now = button.has_override(state) ? steel(button.style(state)) : nullptr;
    const steel_style* next = steel(style);
    return now && next && now->look() == next->look() && now->margins() == next->margins();
}

}

Style FieldTheme::box(const Colour& fill, const Colour& border, double radius, double padding) {
    constexpr double ROUND = 12;
    if (fill.a <= 0 && border.a <= 0)
        return std::make_shared<EmptyStyle>(padding);
    if (radius >= ROUND) {
        if (Style chip = kit_box("chip_counter", padding))
            return chip;
        return std::make_shared<FlatStyle>(Box{.fill = chrome_palette::color(fill),
                                               .border = chrome_palette::color(border),
                                               .border_width = 1,
                                               .radius = radius},
                                           padding);
    }
    const bool bare = padding == 0;
    return std::make_shared<steel_style>(steel_look{.fill = fill,
                                                    .border = border,
                                                    .edge = border == BORDER ? rgb(0, 0) : border,
                                                    .inset = bare && border.a > 0,
                                                    .meter = bare && border.a <= 0},
                                         padding);
}

std::shared_ptr<steel_style> FieldTheme::plaque(double padding) {
    // The padding begins where the plate's frame ends.
    constexpr double FRAME = 12;
    return std::make_shared<steel_style>(steel_look{.fill = PANEL, .border = BORDER}, padding + FRAME);
}

std::shared_ptr<steel_style> FieldTheme::header_material(double padding) {
    return std::make_shared<steel_style>(steel_look{.fill = PANEL, .border = BORDER, .header_surface = true}, padding);
}

std::shared_ptr<steel_style> FieldTheme::slot_material(double padding, bool occupied) {
    return std::make_shared<steel_style>(
        steel_look{
            .fill = PANEL, .border = BORDER, .flat_edges = true, .slot_surface = true, .slot_occupied = occupied},
        padding);
}

Style FieldTheme::meter_track(const Colour& fill) {
    return changed(box(fill, rgb(0, 0), 0, 0), [](steel_look& look) { look.kit_piece = "progress_track"; });
}

Style FieldTheme::button_material(const Colour& fill, const Colour& border, double radius, double padding,
                                  std::string_view piece) {
    Style plain = box(fill, border, radius, padding);
    const steel_style* metal = steel(plain);
    if (!metal)
        return plain;
    steel_look look = metal->look();
    look.button = true;
    look.kit_piece = piece;
    return std::make_shared<steel_style>(look, button_margins(padding));
}

Style FieldTheme::kit_box(std::string_view piece, double padding, bool rotated) {
    return kit_style::style(piece, kit_style::SCALE, rotated, padding);
}

Style FieldTheme::focus_box() {
    return std::make_shared<EmptyStyle>();
}

Style FieldTheme::quiet_style(Style style) {
    return changed(std::move(style), [](steel_look& look) { look.flat_edges = true; });
}

void FieldTheme::primary(Button& button) {
    struct State {
        const char* name;
        Colour fill;
        Colour border;
        const char* piece;
    };
    const State states[] = {
        {"normal", ACCENT, GOLD, "button_primary_normal"},
        {"hover", rgb(0x595043), GOLD, "button_primary_hover"},
        {"pressed", rgb(0x40372e), rgb(0xd7bd88), "button_primary_pressed"},
        {"hover_pressed", rgb(0x40372e), rgb(0xd7bd88), "button_primary_pressed"},
        {"disabled", rgb(0x171a17), rgb(0x46463d), "button_primary_disabled"},
    };
    for (const State& state : states) {
        const Style style = button_material(state.fill, state.border, 7, 12, state.piece);
        if (wears(button, state.name, style))
            return;
        button.override(state.name, style);
    }
}

void FieldTheme::selection(Button& button, bool selected, double padding) {
    const bool row = button.mark(LIST_ROW).boolean();
    const Sides margins = button.mark(SLOT).boolean() ? Sides(padding) : button_margins(padding, row);
    const auto look_as = [&](std::string_view row_piece, std::string_view piece) {
        const steel_look look{.fill = selected ? ACCENT : PANEL, .border = selected ? GOLD : BORDER, .button = true};
        return changed(for_button(button, std::make_shared<steel_style>(look, margins)), [&](steel_look& its) {
            its.kit_piece = row ? row_piece : its.slot_surface ? "" : piece;
        });
    };
    const Style style =
        selected ? look_as("list_row_selected", "button_selected") : look_as("list_row_normal", "button_normal");
    if (wears(button, "normal", style))
        return;
    for (const char* state : STATES)
        button.override(state, style);
    if (!row || selected)
        return;
    const Style pointed_at = look_as("list_row_hover", "");
    button.override("hover", pointed_at);
    button.override("hover_pressed", pointed_at);
}

void FieldTheme::list_row(Button& button, bool selected, double padding) {
    button.set_mark(LIST_ROW, true);
    selection(button, selected, padding);
}

void FieldTheme::slot_button(Button& button, bool occupied) {
    button.set_mark(SLOT, true);
    button.set_mark(OCCUPIED, occupied);
    button.set_mark(FLAT_EDGES, true);
    button.override("most_width", 0.0);
    selection(button, false, 4);
}

void FieldTheme::set_slot_occupied(Button& button, bool occupied) {
    button.set_mark(OCCUPIED, occupied);
    for (const char* state : STATES)
        changed(button.style(state), [occupied](steel_look& look) { look.slot_occupied = occupied; });
}

void FieldTheme::button_box(Button& button, const Colour& fill, const Colour& border, double radius, double padding) {
    constexpr float OFF = 0.2f;
    const Style style = for_button(button, button_material(fill, border, radius, padding));
    const Style dark = for_button(button, button_material(fill.darkened(OFF), border.darkened(OFF), radius, padding));
    if (wears(button, "normal", style) && wears(button, "disabled", dark))
        return;
    for (const char* state : STATES)
        button.override(state, style);
    button.override("disabled", dark);
}

void FieldTheme::plain(Button& button) {
    for (const char* state : STATES)
        button.clear_override(state);
}

void FieldTheme::item_well(Control& art) {
    auto well = make<Panel>();
    well->set_name("ItemWell");
    well->set_style(slot_material(0, true));
    well->set_pointer(Pointer::ignores);
    well->set_behind(true);
    well->fill_parent();
    art.insert(0, std::move(well));
}
