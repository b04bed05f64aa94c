#include "Systems/Retro/Windows/loading_pieces.h"

#include <array>
#include <map>
#include <string>

#include "Systems/Retro/Windows/retro_loading_screen.h"
#include "Systems/UI/kit_style.h"

namespace {

struct Frame {
    std::string_view piece;
    Sides margins;
};
constexpr Frame FRAMES[] = {{"console", {8, 10, 8, 6}},     {"bar_frame", {6, 0, 6, 0}},   {"nav_bezel", {8, 12, 8, 8}},
                            {"sign_place", {24, 8, 24, 8}}, {"sign_road", {10, 8, 10, 8}}, {"sign_room", {8, 6, 8, 6}},
                            {"sign_duel", {11, 6, 13, 6}}};

// Of sixteen pixels these are inked first.
constexpr int ORDER[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};

Image shade() {
    Image left(16, 4);
    for (int y = 0; y < 4; y++)
        for (int x = 0; x < 16; x++)
            if (ORDER[y][x % 4] < 16 * (4 - x / 4) / 5.0)
                left.set(x, y, pixel(RetroLoadingScreen::INK));
    return left;
}

}

const Picture& loading_pieces::piece(std::string_view name) {
    static std::map<std::string, Picture, std::less<>> known;
    const auto found = known.find(name);
    if (found != known.end())
        return found->second;
    const std::string path = "Data/Art/Retro/ui/loading/" + std::string(name) + ".png";
    return known[std::string(name)] = Picture::exists(path) ? Picture::load(path) : Picture();
}

Sides loading_pieces::margins(std::string_view name) {
    const Sides own = name == "sign_place" ? Sides() : kit_style::margins("loading/" + std::string(name));
    const auto known = std::ranges::find(FRAMES, name, &Frame::piece);
    return !(own == Sides()) || known == std::end(FRAMES) ? own : known->margins;
}

bool loading_pieces::draw_frame(Canvas& canvas, std::string_view name, const Rect& area) {
    const Picture& picture = piece(name);
    if (!picture)
        return false;
    canvas.nine(picture, area, {.margins = margins(name), .tiled_across = true, .tiled_down = true}, {.hard = true});
    return true;
}

void loading_pieces::draw_shade(Canvas& canvas, Side side, const Rect& area) {
    static const std::array<Picture, 4> shades = {Picture(shade()), Picture(shade().mirrored()),
                                                  Picture(shade().turned(1).mirrored()),
                                                  Picture(shade().turned(1).mirrored().upside_down())};
    canvas.tiles(shades[static_cast<size_t>(side)], area, 1, {.hard = true});
}
