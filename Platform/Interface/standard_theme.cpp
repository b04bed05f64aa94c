// Dark plates with hard edges, worn brass where something is chosen or meant.
#include "Platform/Interface/standard_theme.h"

namespace {

// Changing one of these recolours every entry that names it. Shades written out below, such as
// 0x3f4650 for hovering, have to be changed at each place.
constexpr unsigned TEXT = 0xd6d2c4, QUIET = 0x8f8d82, OFF = 0x77756d;
constexpr unsigned BRASS = 0xc29a45, WORN = 0x6b5a32, GREEN = 0x8fae62;
constexpr unsigned DEEP = 0x15171a, PLATE = 0x23252a, RAISED = 0x343941;
constexpr unsigned EDGE = 0x3c4048, RAISED_EDGE = 0x565d68;

// The third argument is the margins and the fourth the radius: a lone 12 after the colours widens
// the margins, while `{}, 12` rounds the corners.
Style flat(unsigned fill, unsigned border, const Sides& margins = {}, double radius = 3) {
    Box box;
    box.fill = rgb(fill);
    box.border = rgb(border);
    box.border_width = 1;
    box.radius = radius;
    return std::make_shared<FlatStyle>(box, margins);
}

Style window(unsigned fill, unsigned border, const Sides& margins) {
    // Takes over the border and radius of `flat` and adds a shadow. The cast holds because `flat`
    // makes nothing but a `FlatStyle`, and the box is copied before that style goes.
    Box box = static_cast<const FlatStyle&>(*flat(fill, border)).box();
    box.shadow_size = 10;
    box.shadow_offset = {4, 6};
    return std::make_shared<FlatStyle>(box, margins);
}

// A frame around a control that keys reach.
Style frame() {
    Box box;
    box.fill = rgb(0, 0);
    box.border = rgb(BRASS);
    box.border_width = 2;
    box.radius = 3;
    return std::make_shared<FlatStyle>(box);
}

void add_buttons(Theme& theme) {
    // Left, top, right and bottom. The five states share it and a border of 1, so changing state
    // leaves their measures alike.
    const Sides room{18, 10, 18, 10};
    theme.set("Button", "normal", flat(RAISED, RAISED_EDGE, room));
    theme.set("Button", "hover", flat(0x3f4650, 0x7d8694, room));
    theme.set("Button", "pressed", flat(WORN, BRASS, room));
    theme.set("Button", "hover_pressed", flat(0x7a6839, 0xd9b05a, room));
    theme.set("Button", "disabled", flat(0x2a2c30, 0x36393f, room));
    theme.set("Button", "focus", frame());
    theme.set("Button", "font_disabled_color", rgb(OFF));

    theme.base("StepButton", "Button");
    const Sides narrow{11, 0, 11, 0};
    // Margins belong to the style, so narrower ones need styles of their own around the same
    // boxes. The states of `Button` must be set before this, each as a `FlatStyle`, because they
    // are fetched and cast without a check. `focus` isn't copied and is left to the base.
    for (const char* state : {"normal", "hover", "pressed", "hover_pressed", "disabled"}) {
        const auto& like = std::get<Style>(*theme.find("Button", state));
        theme.set("StepButton", state, std::make_shared<FlatStyle>(static_cast<const FlatStyle&>(*like).box(), narrow));
    }

    theme.base("DropDown", "Button");
    theme.set("DropDown", "arrow_color", rgb(BRASS));
    theme.set("List", "panel", window(PLATE, RAISED_EDGE, 4));
    const Sides entry{14, 7, 14, 7};
    theme.set("ListEntry", "normal", std::make_shared<EmptyStyle>(entry));
    // Border and fill are the same colour here and in `pressed`, so an entry shows no edge. The
    // margins match the empty style above, which keeps them equal when an entry is hovered or
    // pressed.
    theme.set("ListEntry", "hover", flat(0x3f4650, 0x3f4650, entry));
    theme.set("ListEntry", "pressed", flat(WORN, WORN, entry));
    theme.set("ListEntry", "focus", frame());

    const Sides tight{2, 4, 2, 4};
    theme.set("CheckBox", "normal", std::make_shared<EmptyStyle>(tight));
    theme.set("CheckBox", "focus", frame());
    theme.set("CheckBox", "font_hover_color", rgb(0xffffff));
    theme.set("CheckBox", "font_disabled_color", rgb(OFF));
    theme.set("CheckBox", "icon_gap", 12.0);
    theme.set("CheckBox", "box", flat(DEEP, RAISED_EDGE));
    theme.set("CheckBox", "box_on", flat(WORN, BRASS));
    theme.set("CheckBox", "mark_color", rgb(0xf3e6bf));
    theme.base("Switch", "CheckBox");
    // The larger radius rounds track and knob, where the box of a `CheckBox` keeps the usual 3.
    theme.set("Switch", "track", flat(DEEP, RAISED_EDGE, {}, 12));
    theme.set("Switch", "track_on", flat(WORN, BRASS, {}, 12));
    theme.set("Switch", "knob", flat(0xb9b4a4, 0xe0dccc, {}, 12));
}

void add_fields(Theme& theme) {
    // Shared by all three states, so a field that gains the focus or becomes read-only keeps its
    // margins.
    const Sides room{12, 9, 12, 9};
    theme.set("TextField", "normal", flat(DEEP, RAISED_EDGE, room));
    theme.set("TextField", "focus", flat(0x1a1d1f, BRASS, room));
    theme.set("TextField", "read_only", flat(PLATE, EDGE, room));
    theme.set("TextField", "placeholder_color", rgb(QUIET));
    theme.set("TextField", "caret_color", rgb(0xf0c868));
    theme.set("TextField", "selection_color", rgb(WORN));
    theme.base("TextArea", "TextField");
    theme.set("TextTable", "row", std::make_shared<EmptyStyle>(Sides{6, 3, 6, 3}));
    theme.set("TextTable", "selection_color", rgb(0x3a4454));
}

void add_ranges(Theme& theme) {
    theme.set("Progress", "background", flat(DEEP, EDGE));
    theme.set("Progress", "fill", flat(0x66803f, GREEN));
    theme.set("Slider", "track", flat(DEEP, EDGE));
    theme.set("Slider", "fill", flat(WORN, WORN));
    theme.set("Slider", "grabber", flat(0xa9853c, 0xe0bd6c));
    theme.set("Slider", "grabber_hover", flat(0xc9a24f, 0xffe09a));
    // `Scroll::restyle` looks these two up by name. No `bar_width` is set for it here, and it
    // passes 12 of its own when it asks for one.
    theme.set("Scroll", "track", flat(DEEP, DEEP));
    theme.set("Scroll", "grabber", flat(0x5a5f68, 0x7d8694));
}

}

std::shared_ptr<Theme> standard_theme(const Font& font) {
    auto theme = std::make_shared<Theme>();
    theme->set("", "font", font);
    theme->set("", "font_size", 24.0);
    theme->set("", "font_color", rgb(TEXT));
    theme->set("Heading", "font_size", 30.0);
    theme->set("Heading", "font_color", rgb(0xe3c27a));
    theme->set("Note", "font_size", 20.0);
    theme->set("Note", "font_color", rgb(QUIET));

    // The 12 here and the 20 below are margins on all sides; both plates keep a radius of 3.
    theme->set("Panel", "panel", flat(PLATE, EDGE, 12));
    theme->set("Window", "panel", window(PLATE, RAISED_EDGE, 20));
    theme->set("Tooltip", "panel", window(0x191b16, BRASS, {10, 6, 10, 6}));
    theme->set("Separator", "line", std::make_shared<LineStyle>(rgb(0x4b5059), 1, false));
    // The three groups don't read each other's entries, so their order is free; only within
    // `add_buttons` does a later entry need an earlier one.
    add_buttons(*theme);
    add_fields(*theme);
    add_ranges(*theme);
    return theme;
}
