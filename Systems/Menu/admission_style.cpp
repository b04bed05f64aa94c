#include "Systems/Menu/admission_style.h"

#include "Platform/Core/text.h"
#include "Platform/Interface/art.h"
#include "Systems/Menu/admission_material.h"
#include "Systems/Menu/entry_art.h"

using namespace admission_style;

namespace {

constexpr Colour HOVERED = rgb(0xddd0b9);
constexpr std::string_view KIND = "admission_kind";
constexpr double BUTTON_HEIGHT = 44;

// Over dark metal: what the player is meant to press.
constexpr Colour WARM{1.9f, 1.5f, 1.1f};
constexpr float DISABLED = 0.67f;
constexpr float PRESSED = 0.82f;

struct State {
    const char* name;
    bool pointed;
    float shade;
};
constexpr State STATES[] = {{"normal", false, 1},
                            {"hover", true, 1},
                            {"pressed", false, PRESSED},
                            {"hover_pressed", true, PRESSED},
                            {"disabled", false, DISABLED}};

Colour grey(float shade) {
    return {shade, shade, shade};
}

// What a caption keeps from the edges.
Sides margins_of(std::string_view kind) {
    if (kind == "nav" || kind == "document")
        return {18, 6, 18, 6};
    return {14, 6, 14, 6};
}

std::shared_ptr<admission_material> material(std::string_view kind, bool selected, const Sides& margins) {
    auto made = std::make_shared<admission_material>("admission_" + std::string(kind), margins);
    made->set_selected(selected);
    return made;
}

void write_in(Control& control, const Font& font, double points) {
    control.override("font", font);
    control.override("font_size", points);
}

void colour_caption(Button& button, const Colour& usual, const Colour& pointed) {
    button.override("font_color", usual);
    for (const char* state : {"font_hover_color", "font_pressed_color", "font_hover_pressed_color"})
        button.override(state, pointed);
    button.override("font_disabled_color", MUTED);
}

// Letters that somebody scratched at: dark dust lies over them, which isn't seen beside them.
class worn_label : public soft_label {
public:
    using soft_label::soft_label;

protected:
    void draw(Canvas& canvas) override {
        soft_label::draw(canvas);
        static const Picture dust = Picture::load("Data/Art/UI/Admission/dust.png");
        canvas.tiles(dust, inside(), 2, {.tint = rgb(0xffffff, 0.4f), .hard = true});
    }
};

}

Style admission_style::metal(std::string_view kind, bool selected, const Sides& margins) {
    return material(kind, selected, margins);
}

void admission_style::decorate_button(Button& button, std::string_view kind, bool primary) {
    button.set_mark(KIND, std::string(kind));
    if (kind == "document" || kind == "nav")
        button.override("font", medium_font);
    for (const State& state : STATES) {
        const bool selected = primary || state.pointed;
        auto made = material(kind == "nav" && !selected ? "nav_plain" : kind, selected, margins_of(kind));
        made->set_tint(primary && kind == "primary" && state.shade != DISABLED ? WARM * grey(state.shade)
                                                                               : grey(state.shade));
        button.override(state.name, made);
    }
}

void admission_style::select(Button& button, bool selected) {
    decorate_button(button, button.mark(KIND).text("row"), selected);
}

void admission_style::go_button(Button& button, bool open) {
    for (const State& state : STATES) {
        const bool lit = open && state.shade != DISABLED;
        auto made = material("primary", open || state.pointed, margins_of("primary"));
        made->set_tint(lit ? Colour{0.5f, 1, 0.46f} * grey(state.shade) : grey(state.shade));
        button.override(state.name, made);
    }
    colour_caption(button, open ? rgb(0xf2ffe8) : TEXT, open ? rgb(0xffffff) : HOVERED);
}

Held<soft_label> admission_style::label(std::string text, int points, const Colour& color) {
    constexpr int LARGE = 40;
    constexpr size_t ONE_WORD = 8;
    const bool worn = points >= LARGE && ::text::length(text) > ONE_WORD;
    Held<soft_label> made =
        worn ? Held<soft_label>(make<worn_label>(std::move(text))) : make<soft_label>(std::move(text));
    write_in(*made, points >= HEADING ? heading_font : body_font, points);
    made->override("font_color", worn ? rgb(0xbcb4a9) : color);
    return made;
}

Held<soft_button> admission_style::button(std::string text, bool primary) {
    auto made = make<soft_button>(std::move(text));
    made->set_least(0, BUTTON_HEIGHT);
    write_in(*made, heading_font, 22);
    colour_caption(*made, TEXT, HOVERED);
    decorate_button(*made, primary ? "primary" : "button", primary);
    return made;
}

Picture admission_style::icon(std::string_view name) {
    return Picture::load("Data/Art/UI/Admission/" + std::string(name) + ".png");
}

void admission_style::background(Control& parent) {
    auto* backdrop = parent.add<Art>(Picture::load(entry_art::BACKDROP), Art::Fit::cover);
    backdrop->set_hard(true);
    backdrop->fill_parent();
    parent.add<Shade>(rgb(0, 0.12f), false)->fill_parent();
}
