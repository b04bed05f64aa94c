// What the pages have in common: fonts, captions and a few pictures made on the spot.
#include <array>
#include <string_view>

#include "Platform/Device/system_services.h"
#include "Platform/Interface/standard_theme.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/ui_theme.h"
#include "Tools/gallery/page.h"

namespace {

// Read while pages are being built, by add_opener() for one, so it has to be set before them.
// Changing it later does nothing to controls that already exist.
bool poses = false;

struct Ink {
    char sign;
    Pixel pixel;
};
// Upper and lower case are different inks. A sign that isn't here, such as the dot, paints nothing
// and leaves the pixel as the new image had it.
constexpr Ink INKS[] = {
    {'#', {24, 22, 20, 255}},    {'g', {92, 98, 66, 255}},   {'G', {124, 130, 88, 255}},  {'r', {168, 52, 40, 255}},
    {'w', {214, 206, 184, 255}}, {'b', {66, 106, 118, 255}}, {'B', {120, 172, 178, 255}}, {'y', {194, 154, 69, 255}},
};

// One sign is one pixel. The width is taken from the first row, so the other rows must be at least
// as long: indexing a string_view doesn't check its bounds.
template <size_t Rows>
Picture drawn(const std::array<std::string_view, Rows>& rows) {
    Image image(static_cast<int>(rows[0].size()), static_cast<int>(Rows));
    for (int y = 0; y < image.height(); y++)
        for (int x = 0; x < image.width(); x++)
            for (const Ink& ink : INKS)
                if (rows[static_cast<size_t>(y)][static_cast<size_t>(x)] == ink.sign)
                    image.set(x, y, ink.pixel);
    return Picture(image);
}

}

bool gallery_poses() {
    return poses;
}

void set_gallery_poses(bool now) {
    poses = now;
}

Font gallery_font(const char* name) {
    return Font::load(std::string("Data/Font/") + name + ".ttf");
}

std::shared_ptr<Theme> gallery_theme() {
    // What controls look like that the game doesn't dress.
    std::shared_ptr<Theme> game = FieldTheme::create();
    // The game's theme is created in either case, even when "plain" then chooses the standard one.
    return system_services::has_argument("plain") ? standard_theme(gallery_font("TverdynCaption")) : game;
}

// Returns the inner column under the caption, not the whole, so what callers add lands below the
// note. share goes to the outer column, which is the one that competes with its neighbours.
Column* section(Control& parent, std::string caption, double share) {
    auto* whole = parent.add<Column>();
    whole->set_stretch(share);
    whole->set_gap(6);
    note(*whole, std::move(caption));
    auto* content = whole->add<Column>();
    content->set_stretch(0, 1);
    return content;
}

Row* row_of(Control& parent) {
    return parent.add<Row>();
}

Label* note(Control& parent, std::string text) {
    auto* label = parent.add<Label>(std::move(text));
    // The kind is what lets the theme dress captions apart from other labels.
    label->set_kind("Note");
    return label;
}

void add_opener(Control& parent, const char* caption, std::function<void()> open) {
    auto* button = concept_layout::button(parent, caption, std::move(open));
    concept_layout::compact(*button);
    // In poses the button presses itself, so what it opens can be seen without a hand. The click
    // is deferred to let the caller finish building first.
    if (gallery_poses())
        button->defer([button] { button->click(); });
}

Picture medkit_picture() {
    // Drawn on the first call and kept; later calls return the same picture. The darker g along
    // the right and bottom makes the shade.
    static const Picture picture = drawn<14>({
        "................",
        ".....######.....",
        ".....#....#.....",
        ".##############.",
        ".#GGGGGGGGGGGG#.",
        ".#GGGGGrrGGGGg#.",
        ".#GGGGGrrGGGGg#.",
        ".#GGGrrrrrrGGg#.",
        ".#GGGrrrrrrGGg#.",
        ".#GGGGGrrGGGgg#.",
        ".#GGGGGrrGGggg#.",
        ".#Gggggggggggg#.",
        ".##############.",
        "................",
    });
    return picture;
}

Picture flask_picture() {
    static const Picture picture = drawn<14>({
        "................",
        "......####......",
        "......#yy#......",
        "......####......",
        "......#w.#......",
        "......#w.#......",
        ".....#w...#.....",
        "....#wBBBBB#....",
        "...#wBBBBBbb#...",
        "...#BBBBBBbb#...",
        "...#BBBBBbbb#...",
        "...#BBBbbbbb#...",
        "....########....",
        "................",
    });
    return picture;
}

Picture glow_picture() {
    // The last stop has no opacity, so the glow fades out completely instead of ending in an edge.
    static const Picture picture(radial_gradient(
        128, 128, {{0, rgb(0xfff0c0)}, {0.35, rgb(0xe0903a)}, {0.7, rgb(0x7a3018, 0.5f)}, {1, rgb(0x301008, 0)}}));
    return picture;
}
