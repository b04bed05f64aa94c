// Letters, labels and icons of `FieldTheme`.
#include <map>

#include "Platform/Core/json.h"
#include "Platform/Files/packaged.h"
#include "Systems/Menu/release.h"
#include "Systems/Trading/black_market_art.h"
#include "Systems/UI/beta_art.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/text_scale.h"
#include "Systems/UI/ui_theme.h"

using namespace FieldTheme;

namespace {

// Parts of `slot_icons.png` by id: left, top, width, height.
const Value& slot_icons() {
    // Parsed once and kept for the whole run. A file that doesn't parse leaves an empty value, so
    // no id has a part there and find_icon() goes on to the single files.
    static const Value table = json::read(packaged::text("Data/Art/UI/Steel/slot_icons.json")).value_or(Value());
    return table;
}

// The first match wins, so the order of the tests is the order of precedence: a picture in
// beta_art hides one of the same id in the sheet or among the single files. Nothing is kept here;
// icon() remembers the result.
Picture find_icon(std::string_view id) {
    const std::string name(id);
    // sizeof("trade") is 6, as it counts the closing zero, and that is just the length of
    // "trade_": "trade_buy" leaves "buy" and loads "buy.png".
    if (id == "trade_buy" || id == "trade_sell")
        return Picture::load("Data/Art/UI/Atmosphere/Trade/" + name.substr(sizeof("trade")) + ".png");
    if (beta_art::has(id))
        return beta_art::icon(id);
    if (id == "ruble" || id == "rubles")
        return black_market_art::icon("ruble");
    if (id == "zps" || id == "black_market" || id == "premium")
        return black_market_art::icon(id);
    if (id == "night_vision")
        return Picture::load("Data/Art/Equipment/night_vision.png").part({0, 0, 724, 724});
    // Only an entry of exactly four numbers counts as a part; with any other the search goes on
    // below.
    if (const Value& part = slot_icons()[id]; part.size() == 4)
        return Picture::load("Data/Art/UI/Steel/slot_icons.png")
            .part({part[0].real(), part[1].real(), part[2].real(), part[3].real()});
    for (const std::string& path : {"Data/Art/UI/Steel/Icons/" + name + ".svg", "Data/Art/Icons/" + name + ".png",
                                    "Data/Art/Icons/" + name + ".svg"})
        if (Picture::exists(path))
            return Picture::load(path);
    return {};
}

// A family font only says that the text follows the tiers: TITLE_FONT at 60 is written in
// BODY_FONT, at 24 in CAPTION_FONT.
Font tiered(const Font& font, int size) {
    return is_family_font(font) ? tier_font(size) : font;
}

}

theme_font::operator const Font&() const {
    // The keys are views of the paths, so a path must outlive the map, as string literals do.
    // References into a map stay valid while it grows, so the returned font can be held.
    static std::map<std::string_view, Font> read;
    const auto [found, is_new] = read.try_emplace(path);
    if (is_new)
        found->second = Font::load(path);
    return found->second;
}

int FieldTheme::font_size(int points) {
    // Sizes that are tiers already must pass unchanged, or 24 would become 30 below. This also
    // lets callers round a size twice without harm. Others go up or down: 16 gives 24, 22 gives
    // 30, 40 gives 45, 53 gives 60.
    if (std::ranges::count(TIERS, points))
        return points;
    return points <= 21 ? TIERS[0] : points <= 36 ? TIERS[1] : points <= 52 ? TIERS[2] : TIERS[3];
}

int FieldTheme::shifted_size(int points, int steps) {
    // Counts in places within TIERS, not in points: 22 stands for 30 at place 1, so one step up
    // gives 45, and five steps up stop at 60. font_size() makes sure that the search finds
    // something.
    const auto at = std::ranges::find(TIERS, font_size(points)) - TIERS.begin();
    return TIERS[static_cast<size_t>(std::clamp<std::ptrdiff_t>(at + steps, 0, TIERS.size() - 1))];
}

int FieldTheme::scaled_size(int points) {
    return text_scale::points(points);
}

const Font& FieldTheme::tier_font(int points) {
    return font_size(points) == TIERS[0] ? CAPTION_FONT : BODY_FONT;
}

bool FieldTheme::is_family_font(const Font& font) {
    // Each comparison turns a theme_font into its Font, which reads the file if nobody has used it
    // yet.
    return std::ranges::any_of(std::array{BODY_FONT, TITLE_FONT, CAPTION_FONT, PIXEL_FONT, COMPACT_PIXEL_FONT},
                               [&font](const theme_font& own) { return font == own; });
}

Point FieldTheme::shadow_offset(int points) {
    // Gives 2 for the tiers 24 and 30, 3 for 45 and 4 for 60.
    const int size = font_size(points), offset = size <= TIERS[1] ? 2 : size / 15;
    return {static_cast<double>(offset), static_cast<double>(offset)};
}

void FieldTheme::draw_text(Canvas& canvas, const Font& font, Point place, std::string_view text, Align align,
                           double width, int points, const Colour& color) {
    const int size = font_size(points);
    Writing writing{.colour = chrome_palette::color(color), .align = align, .width = width};
    writing.shadow_offset = shadow_offset(size);
    // The shadow fades with its text: at half opacity its own 0.7 becomes 0.35.
    writing.shadow = TEXT_SHADOW.with_alpha(TEXT_SHADOW.a * color.a);
    // Rounded to whole units here, while draw_outlined() takes the place as it is.
    canvas.text(tiered(font, size), size, {std::round(place.x), std::round(place.y)}, text, writing);
}

void FieldTheme::draw_outlined(Canvas& canvas, const Font& font, Point place, std::string_view text, int points,
                               const Colour& color, double outline, const Colour& outline_color) {
    const int size = font_size(points);
    Writing writing{.colour = chrome_palette::color(color), .outline = outline, .outline_colour = outline_color};
    canvas.text(tiered(font, size), size, place, text, writing);
}

double FieldTheme::text_width(const Font& font, std::string_view text, int points) {
    // Must choose size and font just as draw_text() does, or the measured width would not fit what
    // is drawn.
    const int size = font_size(points);
    return tiered(font, size).width(text, size);
}

Held<soft_label> FieldTheme::label(std::string text, int points, const Colour& color) {
    auto made = make<soft_label>(std::move(text));
    set_points(*made, points);
    // An override is not part of the theme, so the pass over colours in create() doesn't reach it,
    // and the palette is applied here.
    made->override("font_color", chrome_palette::color(color));
    return made;
}

void FieldTheme::set_points(Control& text, int points) {
    // Font and size belong together, since the tier decides both; changing one alone would mix two
    // tiers.
    text.override("font", tier_font(points));
    text.override("font_size", static_cast<double>(font_size(points)));
}

Held<Row> FieldTheme::section_heading(std::string_view icon_id, std::string title) {
    auto row = make<Row>();
    row->set_gap(10);
    row->add(texture(icon_id, {34, 34}))->set_fill(Fill::center, Fill::center);
    // 22 lands in the tier of 30. The title takes the width that the icon leaves and wraps within
    // it.
    auto* heading = row->add(label(std::move(title), 22, GOLD));
    heading->set_wrapped(true);
    heading->set_stretch(1);
    return row;
}

Held<Control> FieldTheme::spacer(double height, bool expand) {
    auto made = make<Control>();
    made->set_pointer(Pointer::ignores);
    made->set_least(0, height);
    made->set_stretch(0, expand ? 1 : 0);
    return made;
}

std::string FieldTheme::release_label() {
    return std::string(release::NAME) + " " + release::version();
}

Picture FieldTheme::icon(std::string_view id) {
    static std::map<std::string, Picture, std::less<>> found;
    auto known = found.find(id);
    // A miss is remembered too, as an empty picture, so an id is searched for once only. The
    // palette is applied before storing.
    if (known == found.end())
        known = found.emplace(id, chrome_palette::texture(find_icon(id))).first;
    return known->second;
}

Held<shadowed_art> FieldTheme::texture(std::string_view id, Size size) {
    auto art = make<shadowed_art>(icon(id), 4, Point{0, 2});
    art->set_least(size);
    return art;
}

void FieldTheme::fit_caption(soft_label& caption, int maximum, int minimum, bool words, double inset) {
    caption.set_fitting({maximum, minimum, words, inset});
}
