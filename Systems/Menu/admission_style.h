// admission_style.h
// The look of the screens between login and play: the terminal of a checkpoint, cold metal, brass and green glass.
//
//     auto* plate = add<Panel>();
//     plate->set_style(admission_style::metal("panel"));
//     plate->add(admission_style::label("ОЧЕРЕДЬ НА ВХОД", 40));
#pragma once
#include "Systems/UI/ui_theme.h"

namespace admission_style {

inline constexpr Colour TEXT = rgb(0xc4bbaa);
inline constexpr Colour MUTED = rgb(0x8c8b82);
inline constexpr Colour BRASS = rgb(0xb49a77);

// Headings from this size up; smaller texts are written in squares, which are sharp at that size and its multiples.
constexpr int HEADING = 26;
constexpr int BODY = 20;
inline constexpr theme_font heading_font = FieldTheme::TITLE_FONT;
inline constexpr theme_font medium_font{"Data/Font/CondensedMedium.ttf"};
inline constexpr theme_font body_font{"Data/Font/TverdynTerminal.ttf"};

// Frames: "panel", "title", "header", "list", "row", "nav", "document", "button" and "primary". A selected one has a
// thin halo.
Style metal(std::string_view kind = "panel", bool selected = false, const Sides& margins = {});

// Dresses all states of a button. `select` changes that later, `go_button` makes it the way in, green while it is open.
void decorate_button(Button& button, std::string_view kind = "button", bool primary = false);
void select(Button& button, bool selected);
void go_button(Button& button, bool open);

// Size and colour are exact. Large headings of more than a word have worn letters.
Held<soft_label> label(std::string text, int points = BODY, const Colour& color = TEXT);
Held<soft_button> button(std::string text, bool primary = false);
// A sign of the terminal, by its name in `Data/Art/UI/Admission`.
Picture icon(std::string_view name);
// The backdrop of a whole window, behind all that the parent holds later.
void background(Control& parent);

}
