// The theme itself. How boxes and buttons are made stands in "ui_looks.cpp", texts and icons in "ui_texts.cpp".
#include "Systems/UI/ui_theme.h"

#include "Platform/Interface/standard_theme.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/kit_style.h"

using namespace FieldTheme;

namespace {

// Fully transparent, for parts that must be given a colour but should not be seen.
constexpr Colour NOTHING = rgb(0, 0);

// A small pixel picture in the middle of its area, each of its pixels as large as those of the boxes around it.
class sign_style : public StyleBox {
public:
    explicit sign_style(std::string_view piece) : _picture(kit_style::texture(piece, 1)) {}
    void draw(Canvas& canvas, const Rect& area) override {
        // Measured anew at each drawing, as the pixel size depends on the canvas. The picture is
        // never fitted to the area: one of 16 by 16 at a pixel of 2 takes 32 by 32, which leaves 4
        // on each side of an area 40 wide.
        const Size size = _picture.size() * kit_style::pixel(canvas);
        canvas.picture(_picture, {area.center() - size / 2, size}, {.hard = true});
    }

private:
    Picture _picture;
};

// Doesn't ask whether the kit has the piece; callers check with kit_style::has() first.
Style sign(std::string_view piece) {
    return std::make_shared<sign_style>(piece);
}

// Stays within the rim of the groove.
Style slider_fill() {
    constexpr double RIM = -5;
    // These colours sit inside a style, where the pass in create() doesn't look, so they go
    // through the palette here.
    auto fill = std::make_shared<FlatStyle>(Box{.fill = chrome_palette::color(rgb(0x697556)),
                                                .border = chrome_palette::color(rgb(0x87946f)),
                                                .border_width = {0, 2, 0, 0}});
    fill->set_growth(RIM);
    return fill;
}

// A piece of the kit, or what is drawn without it.
Style piece_or(std::string_view piece, double padding, Style drawn) {
    // The drawn style is built by the caller in either case and dropped when the kit has the
    // piece. Both should be given the same padding, so that the layout doesn't hang on the kit.
    Style found = kit_box(piece, padding);
    return found ? found : drawn;
}

// The same look with other margins.
Style with_margins(const Style& style, const Sides& margins) {
    // Builds a new style and leaves the given one alone, since others may share it. Only a
    // steel_style can be copied this way; any other comes back as the same object with the margins
    // it had.
    const auto* steel = dynamic_cast<const steel_style*>(style.get());
    return steel ? std::make_shared<steel_style>(steel->look(), margins) : style;
}

// Colours are set plain in this and the following functions, because create() sends each colour
// item through the palette at the end. Converting them here would wear them twice.
void add_letters(Theme& theme) {
    theme.set("", "font_color", TEXT);
    theme.set("", "shadow_color", TEXT_SHADOW);
    theme.set("", "shadow_x", 2.0);
    theme.set("", "shadow_y", 2.0);
    theme.set("", "shadow_part", 1.0 / 15);
    theme.set("Heading", "font", BODY_FONT);
    theme.set("Heading", "font_size", 30.0);
    theme.set("Heading", "font_color", GOLD);
    theme.set("Note", "font_size", 24.0);
    theme.set("Note", "font_color", MUTED);
}

void add_buttons(Theme& theme) {
    // One row for each state: colours for the button material, and the kit piece that goes with
    // them.
    struct Look {
        const char* state;
        Colour fill;
        Colour border;
        const char* piece;
    };
    const Look looks[] = {
        {"normal", PANEL, BORDER, "button_normal"},
        {"hover", rgb(0x30312b), GOLD, "button_hover"},
        {"pressed", ACCENT, rgb(0xba7757), "button_pressed"},
        {"hover_pressed", ACCENT, rgb(0xba7757), "button_pressed"},
        {"disabled", rgb(0x171a17), rgb(0x46463d), "button_disabled"},
    };
    for (const Look& look : looks) {
        const Style style = button_material(look.fill, look.border, 7, 12, look.piece);
        theme.set("Button", look.state, style);
        // Rebuilt with margins of its own, so the style that Button holds for this state keeps its
        // padding of 12.
        theme.set("StepButton", look.state, with_margins(style, {12, 0, 12, 0}));
        // Gives all five states an invisible box first; hover, pressed and hover_pressed are
        // replaced further down, so normal and disabled stay bare. The margins equal those of the
        // later boxes, which keeps the text in place when the state changes.
        theme.set("ListEntry", look.state, std::make_shared<EmptyStyle>(Sides{14, 8, 14, 8}));
    }
    theme.set("Button", "focus", focus_box());
    for (const char* state : {"font_hover_color", "font_pressed_color", "font_hover_pressed_color"})
        theme.set("Button", state, rgb(0xfff3d3));
    theme.set("Button", "font_disabled_color", rgb(0x756f61));
    theme.base("ListEntry", "Button");
    theme.base("Tab", "Button");
    theme.set("DropDown", "arrow_color", GOLD);

    const Sides entry{14, 8, 14, 8};
    const steel_look chosen{.fill = ACCENT, .border = GOLD, .button = true, .kit_piece = "list_row_selected"};
    const steel_look pointed{.fill = rgb(0x30312b), .border = BORDER, .button = true, .kit_piece = "list_row_hover"};
    // Must come after the loop above, which would otherwise put the empty box back.
    theme.set("ListEntry", "hover", std::make_shared<steel_style>(pointed, entry));
    theme.set("ListEntry", "pressed", std::make_shared<steel_style>(chosen, entry));
    // The same look as pressed, so a chosen entry doesn't change under the pointer.
    theme.set("ListEntry", "hover_pressed", std::make_shared<steel_style>(chosen, entry));

    // A toggle that stands among others at the head of a page.
    theme.set("Tab", "normal", piece_or("tab_normal", 14, box(PANEL, BORDER, 4, 14)));
    theme.set("Tab", "hover", piece_or("tab_hover", 14, box(rgb(0x30312b), GOLD, 4, 14)));
    for (const char* state : {"pressed", "hover_pressed"})
        theme.set("Tab", state, piece_or("tab_selected", 14, box(ACCENT, GOLD, 4, 14)));
    theme.set("Tab", "disabled", piece_or("tab_disabled", 14, box(rgb(0x171a17), rgb(0x46463d), 4, 14)));
}

void add_marks(Theme& theme) {
    theme.set("CheckBox", "font_hover_color", GOLD);
    theme.set("CheckBox", "font_disabled_color", rgb(0x756f61));
    theme.set("CheckBox", "focus", focus_box());
    // Both pictures or neither: with one of them missing, the box and the switch keep what
    // standard_theme() gave them. The letters and the focus box above hold in both cases.
    if (!kit_style::has("check_on") || !kit_style::has("check_off"))
        return;
    theme.set("CheckBox", "box", sign("check_off"));
    theme.set("CheckBox", "box_on", sign("check_on"));
    // The picture for the ticked state shows the mark itself, so the theme's own is made
    // invisible.
    theme.set("CheckBox", "mark_color", NOTHING);
    theme.set("Switch", "track", kit_box("progress_track"));
    const Box lit{.fill = chrome_palette::color(rgb(0x6f8f45)), .border = rgb(0x14150f), .border_width = 2};
    theme.set("Switch", "track_on", std::make_shared<FlatStyle>(lit));
    theme.set("Switch", "knob", kit_box("scroll_grabber_hover"));
}

void add_fields(Theme& theme) {
    // All three states have the padding 12, so the text stays where it is when the field gains
    // focus; the last one gets it from the default of box().
    theme.set("TextField", "normal", piece_or("lineedit_normal", 12, box(rgb(0x111410), BORDER, 4, 12)));
    theme.set("TextField", "focus", piece_or("lineedit_focus", 12, box(rgb(0x171b15), GOLD, 4, 12)));
    theme.set("TextField", "read_only", piece_or("panel_inset", 12, box(PANEL)));
    theme.set("TextField", "placeholder_color", MUTED);
    theme.set("TextField", "caret_color", GOLD);
    theme.set("TextField", "selection_color", ACCENT);
    theme.set("TextTable", "selection_color", ACCENT);
}

void add_panels(Theme& theme) {
    theme.set("Panel", "panel", plaque());
    theme.set("List", "panel", piece_or("tooltip", 8, box(PANEL, BORDER, 4, 8)));
    // Always drawn, without asking the kit for a piece.
    theme.set("Window", "panel", box(PANEL, BORDER, 4, 24));
    theme.set("Tooltip", "panel", piece_or("tooltip", 14, box(rgb(0x191b16), GOLD, 3, 14)));
    Style line = std::make_shared<LineStyle>(rgb(0x5d543e), 1, false);
    theme.set("Separator", "line", piece_or("separator_h", 0, line));
}

void add_ranges(Theme& theme) {
    const Style groove = box(rgb(0x10130f), BORDER, 2, 2), grabber = box(rgb(0x565747), GOLD, 2, 3);
    theme.set("Progress", "background", piece_or("progress_track", 0, box(rgb(0x090b09), BORDER, 2, 0)));
    theme.set("Progress", "fill", box(GREEN, NOTHING, 1, 0));
    theme.set("Slider", "track", piece_or("progress_track", 10, groove));
    theme.set("Slider", "fill", slider_fill());
    theme.set("Slider", "grabber_size", 28.0);
    // Asked beforehand because sign() has no fallback. Both states get the same look, so the
    // grabber doesn't change under the pointer.
    const bool drawn = kit_style::has("slider_grabber");
    for (const char* state : {"grabber", "grabber_hover"})
        theme.set("Slider", state, drawn ? sign("slider_grabber") : grabber);
    theme.set("Scroll", "bar_width", 16.0);
    theme.set("Scroll", "bar_gap", 6.0);
    theme.set("Scroll", "track", piece_or("scroll_track", 8, groove));
    theme.set("Scroll", "grabber", piece_or("scroll_grabber_normal", 8, grabber));
}

}

// Builds a new theme at each call, so a caller may change its copy. The standard theme comes first
// and is then overwritten piece by piece. The palette goes last: it also reaches the colours that
// the standard theme brought, and touches each once. A colour set after it stays plain.
std::shared_ptr<Theme> FieldTheme::create() {
    Font::set_fallback(Font::load("Data/Font/Signs.ttf"));
    auto theme = standard_theme(CAPTION_FONT);
    add_letters(*theme);
    add_buttons(*theme);
    add_marks(*theme);
    add_fields(*theme);
    add_panels(*theme);
    add_ranges(*theme);
    // Boxes and pictures see to their colours themselves.
    theme->each([](std::string_view, std::string_view, ThemeItem& item) {
        // Null for items of another kind, such as numbers, fonts and styles, which are passed
        // over.
        if (auto* colour = std::get_if<Colour>(&item))
            *colour = chrome_palette::color(*colour);
    });
    return theme;
}

std::shared_ptr<Theme> FieldTheme::inventory_theme() {
    auto theme = create();
    theme->set("Button", FLAT_EDGES, 1.0);
    theme->each([](std::string_view, std::string_view, ThemeItem& item) {
        // The result is not needed, as the change is made to the shared box itself. A style that
        // stands under two names, like the drawn grabber of the slider, comes by twice, so
        // quiet_style() must bear being repeated.
        if (auto* style = std::get_if<Style>(&item))
            quiet_style(*style);
    });
    return theme;
}
