// ui_theme.h
// `FieldTheme` decides how the game looks: colours, fonts, sizes, and every panel, plate, slot, meter and button.
//
//     column->add(FieldTheme::label("Тайник", 22, FieldTheme::GOLD));
//     panel->set_style(FieldTheme::plaque(14));
//     FieldTheme::primary(*button);
//
// Colours passed in are plain; they become as worn as all others on their way.
#pragma once
#include <array>
#include <memory>
#include <string>
#include <string_view>

#include "Platform/Interface/series.h"
#include "Systems/UI/shadowed_art.h"
#include "Systems/UI/soft_controls.h"
#include "Systems/UI/steel_style.h"

// A packaged font, read when it is first used. Stands wherever a `Font` is asked for.
struct theme_font {
    const char* path;
    operator const Font&() const;
};

namespace FieldTheme {

inline constexpr Colour TEXT_SHADOW = rgb(0, 0.7f);
inline constexpr Colour BACKGROUND = rgb(0x121212);
inline constexpr Colour PANEL = rgb(0x191918);
inline constexpr Colour BORDER = rgb(0x817967);
inline constexpr Colour TEXT = rgb(0xe8ddc0);
inline constexpr Colour MUTED = rgb(0xb4ad94);
inline constexpr Colour ACCENT = rgb(0x494036);
inline constexpr Colour GOLD = rgb(0xd0ad69);
inline constexpr Colour GREEN = rgb(0x91b66c);

// The one theme of the game, for the root of the tree; and the same with quiet edges, for pages full of slots.
std::shared_ptr<Theme> create();
std::shared_ptr<Theme> inventory_theme();

// Letters ------------------------------------------------------------------------------------------------------------

inline constexpr theme_font BODY_FONT{"Data/Font/OswaldBody.ttf"};
inline constexpr theme_font TITLE_FONT{"Data/Font/CondensedHeading.ttf"};
inline constexpr theme_font CAPTION_FONT{"Data/Font/TverdynCaption.ttf"};
inline constexpr theme_font PIXEL_FONT{"Data/Font/TverdynPixel.ttf"};
inline constexpr theme_font COMPACT_PIXEL_FONT{"Data/Font/TverdynPixelCompact.ttf"};

inline constexpr std::array TIERS = {24, 30, 45, 60};
// The tier for a size that a page has in mind, and the one some steps away.
int font_size(int points);
int shifted_size(int points, int steps);
// As large as the player's text scale wants it.
int scaled_size(int points);
const Font& tier_font(int points);
// The game's own fonts. What is written in tiers takes the tier's font in their place; any other font stays.
bool is_family_font(const Font& font);
Point shadow_offset(int points);

// On a canvas; `place` is where the baseline begins.
void draw_text(Canvas& canvas, const Font& font, Point place, std::string_view text, Align align = Align::left,
               double width = 0, int points = 16, const Colour& color = TEXT);
void draw_outlined(Canvas& canvas, const Font& font, Point place, std::string_view text, int points,
                   const Colour& color = TEXT, double outline = 4, const Colour& outline_color = rgb(0, 0.85f));
double text_width(const Font& font, std::string_view text, int points);

// Parts of a page ----------------------------------------------------------------------------------------------------

// Goes to the tier of `points`; a size that is set on a control later is exact.
Held<soft_label> label(std::string text, int points = 16, const Colour& color = TEXT);
// The same size and font for a text that stands.
void set_points(Control& text, int points);
// Writes a caption as large as its width allows: from the tier of `maximum` down to that of `minimum`, `inset` away
// from either side. With `words` it breaks lines between words, and shows nothing where a word is too wide. It takes
// the width that it gets and asks for none.
void fit_caption(soft_label& caption, int maximum = 12, int minimum = 9, bool words = false, double inset = 2);
// An icon and a golden heading.
Held<Row> section_heading(std::string_view icon_id, std::string title);
// Room of that height, or all that is left.
Held<Control> spacer(double height = 0, bool expand = false);
// The game's name and version.
std::string release_label();

// By its id; none when nobody drew one.
Picture icon(std::string_view id);
// The same on the page, with a soft shadow.
Held<shadowed_art> texture(std::string_view id, Size size);

// Boxes --------------------------------------------------------------------------------------------------------------
// `padding` is the room between the edge and the content.

// What a page asks for most. A radius from 12 up gives a round chip; without padding it is a meter or a sunken field;
// without fill and border only the padding is left.
Style box(const Colour& fill, const Colour& border = BORDER, double radius = 4, double padding = 12);
// The plate of windows and panels.
std::shared_ptr<steel_style> plaque(double padding = 10);
std::shared_ptr<steel_style> header_material(double padding = 8);
std::shared_ptr<steel_style> slot_material(double padding = 4, bool occupied = false);
// The fill of a meter.
Style meter_track(const Colour& fill);
Style button_material(const Colour& fill, const Colour& border = BORDER, double radius = 7, double padding = 12,
                      std::string_view piece = {});
// A piece of the interface kit; none when the kit lacks it. Below 0 the padding is the piece's own.
Style kit_box(std::string_view piece, double padding = -1, bool rotated = false);
Style focus_box();
// The same box, now with smaller corners.
Style quiet_style(Style style);

// Buttons ------------------------------------------------------------------------------------------------------------

// A theme that sets this to 1 gives its buttons smaller corners; as a mark it does so for one button.
constexpr std::string_view FLAT_EDGES = "flat_edges";

// What the player is meant to press.
void primary(Button& button);
// One of several to choose from.
void selection(Button& button, bool selected, double padding = 6);
void list_row(Button& button, bool selected, double padding = 6);
// A place for an item.
void slot_button(Button& button, bool occupied = false);
void set_slot_occupied(Button& button, bool occupied);
void button_box(Button& button, const Colour& fill, const Colour& border = BORDER, double radius = 4,
                double padding = 12);
// Back to the theme's look.
void plain(Button& button);
// Lays the surface of a filled slot behind a picture.
void item_well(Control& art);

}
