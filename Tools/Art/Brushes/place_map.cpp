// A place from above, as its scene is defined: ground, water, streets and everything that stands there.
//   place, room   ids in local_scenes.json
//   width         of the picture in pixels
//   grounds       {surface of the room: a skin as in surface.h}
// How it draws what is built there, pieces.json tells: "map": ["roof" | "box" | "round" | "flat" | "trees", colour,
// height in pixels].
#include <algorithm>
#include <cmath>

#include "Platform/Core/format.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/pencil.h"
#include "Tools/Art/surface.h"

namespace {

// Paints one room of a place as a map seen from above. paint_place fetches the room and the kinds
// of pieces, the constructor of Place works out the scale and lays the ground, and painted() puts
// water, streets, plain solids, props and buildings over it, later ones covering earlier ones.
// Lengths of the room pass through _scale on their way to pixels. The picture is moved out at the
// end, so a Place serves for one painting.
constexpr const char* SCENES = "Data/Definitions/local_scenes.json";
constexpr const char* PIECES = "Data/Definitions/pieces.json";
// What has no form of its own.
constexpr Colour OTHER = rgb(0x6a6456);

class Place {
public:
    Place(const Value& row, const Value& room, const Value& kinds) : _kinds(kinds), _room(room) {
        // One scale for both axes keeps the proportions: 720 pixels for a room 2304 wide make
        // 0.3125, so a depth of 1536 becomes 480 pixels.
        _scale = row["width"].real(720) / room["size"][0].real(2304);
        const int width = static_cast<int>(row["width"].whole(720)),
                  height = static_cast<int>(room["size"][1].real(1536) * _scale);
        const Value& ground = row["grounds"][room["surface"].text()];
        if (ground.is_null())
            throw Fault(worded("nothing is known of the ground \"%s\"", room["surface"].text()));
        _picture = surface(ground, width, height);
    }

    Image painted() {
        for (const Value& index : _room["retro_water"].items())
            _paint_water(_room["blocked_polygons"][index.whole()]);
        _paint_streets();
        // Solids that "retro_build" has too are left to _paint; a box beneath something round
        // would show at its corners.
        for (const Value& solid : _room["solids"].items())
            if (!_is_built(solid))
                _box(_area(solid), rgb(0x5d574b), 2);
        for (const Value& prop : _room["props"].items())
            _box(_area(prop["rect"]), rgb(prop["kind"].view() == "wall" ? 0x4a4a48 : 0x7a5836), 3);
        for (const Value& thing : _room["retro_build"].items())
            _paint(thing);
        // Has to be last, as it dims whatever has been painted outside the bounds.
        _paint_border();
        return std::move(_picture);
    }

private:
    Area _area(const Value& rect) const {
        const auto pixels = [&](int index) { return static_cast<int>(std::lround(rect[index].real() * _scale)); };
        // Sides are at least 2 pixels, so thin walls stay visible: 4 units at 0.3125 are 1.25,
        // rounded to 1 and raised to 2.
        return {pixels(0), pixels(1), std::max(2, pixels(2)), std::max(2, pixels(3))};
    }
    std::vector<Point> _points(const Value& list) const {
        std::vector<Point> all;
        for (const Value& point : list.items())
            all.push_back(Point{point[0].real(), point[1].real()} * _scale);
        return all;
    }
    // Compares the whole rect, so both lists must hold the same numbers. A solid that differs by
    // one unit is painted as a plain box as well.
    bool _is_built(const Value& solid) const {
        for (const Value& thing : _room["retro_build"].items())
            if (thing["rect"] == solid)
                return true;
        return false;
    }

    void _paint_water(const Value& shore) {
        const std::vector<Point> corners = _points(shore);
        const Patches waves = {14, 3, 200, 900, 5};
        for (int y = 0; y < _picture.height(); y++)
            for (int x = 0; x < _picture.width(); x++) {
                // The tested point sways by up to 2 pixels each way, which turns the straight
                // sides of the polygon into a wavy shore.
                const Point at = {x + std::sin(y * 0.21) * 2 + 0.5, y + std::sin(x * 0.17) * 2 + 0.5};
                if (!pencil::inside(corners, at))
                    continue;
                // Looks 2 pixels up and to the left, so the dark rim follows the upper and left
                // shores and not the others.
                const bool is_shore = !pencil::inside(corners, at - Point{2, 2});
                _picture.set(x, y,
                             pixel(is_shore                ? rgb(0x141c1c)
                                   : waves.at(x, y) > 0.66 ? rgb(0x4d6a66)
                                                           : rgb(0x34504e)));
            }
    }

    void _paint_streets() {
        std::vector<std::vector<Point>> streets;
        for (const Value& street : _room["retro_street"].items())
            streets.push_back(_points(street));
        // The curve is [swing, half waves] around the middle height: [200, 2] at 0.3125 swings
        // 62.5 pixels, first down and then up, from the left edge to the right.
        if (const Value& curve = _room["retro_curve"]; curve.is_list()) {
            auto& road = streets.emplace_back();
            for (int i = 0; i <= 64; i++) {
                const double share = i / 64.0;
                road.push_back(
                    {share * _picture.width(),
                     _picture.height() / 2.0 + std::sin(share * curve[1].real() * 3.1416) * curve[0].real() * _scale});
            }
        }
        const double width = std::max(7.0, 150 * _scale);
        // Every street gets its dark edge before any gets its surface; done street by street, the
        // edge of one would cut across another where they meet. At 0.3125 the widths are about 50,
        // 47 and 43. The least width of 7 leaves 3 for the last pass.
        for (const auto& [wider, colour] : {std::pair{3.0, 0x28231b}, {0.0, 0x6b6250}, {-4.0, 0x7a705b}})
            for (const auto& street : streets)
                pencil::path(_picture, street, width + wider, pixel(rgb(static_cast<unsigned>(colour))));
    }

    // Each fill covers what is under it, so the shadow comes first and shows only to the right and
    // below. The outline takes one pixel outside the area: with `tall` 3, two pixels of shadow are
    // left.
    void _box(const Area& area, const Colour& top, int tall) {
        pencil::shade(_picture, {area.x + tall, area.y + tall, area.width, area.height}, rgb(0x0a0a09), 0.5);
        _picture.fill({area.x - 1, area.y - 1, area.width + 2, area.height + 2}, pixel(rgb(0x14120f)));
        _picture.fill(area, pixel(top));
        _picture.fill({area.x, area.y, area.width, 1}, pixel(top.lightened(0.3f)));
        _picture.fill({area.x, area.y, 1, area.height}, pixel(top.lightened(0.2f)));
        _picture.fill({area.x, area.y + area.height - 1, area.width, 1}, pixel(top.darkened(0.4f)));
    }

    // The ridge follows the longer side: the upper or left half is lightened, and faint lines
    // cross it every 4 pixels.
    void _roof(const Area& area, const Colour& slate, int tall) {
        _box(area, slate, tall);
        const bool is_wide = area.width >= area.height;
        const Area light = is_wide ? Area{area.x, area.y, area.width, area.height / 2}
                                   : Area{area.x, area.y, area.width / 2, area.height};
        pencil::shade(_picture, light, rgb(0xf6ead0), 0.2);
        for (int i = 4; i < (is_wide ? area.width : area.height); i += 4)
            pencil::shade(_picture,
                          is_wide ? Area{area.x + i, area.y, 1, area.height} : Area{area.x, area.y + i, area.width, 1},
                          rgb(0x14161c), 0.16);
        _picture.fill({area.x + area.width * 3 / 4, area.y + area.height / 4, 3, 3}, pixel(rgb(0x7a4632)));
    }

    // The size depends on the position alone, so a tree looks the same each time. The ovals go
    // from shadow to highlight, smaller and further up and left.
    void _tree(Point at, const Colour& leaves) {
        const double size = 5 + speck(static_cast<int>(at.x), static_cast<int>(at.y)) * 4;
        pencil::oval(_picture, at + Point{3, 3}, size, size * 0.9, pixel(rgb(0x171d14)));
        pencil::oval(_picture, at, size, size * 0.92, pixel(leaves.darkened(0.35f)));
        pencil::oval(_picture, at - Point{1, 1}, size * 0.74, size * 0.68, pixel(leaves));
        pencil::oval(_picture, at - Point{2, 2}, size * 0.36, size * 0.32, pixel(leaves.lightened(0.22f)));
    }

    void _grove(const Value& thing, const Area& area, const Colour& leaves) {
        const Value& trees = thing["trees"];
        // "trees" is a flat list of x, y, x, y in units of the room; a last number without a
        // partner is passed over.
        for (size_t i = 0; i + 1 < trees.size(); i += 2)
            _tree(Point{trees[i].real(), trees[i + 1].real()} * _scale, leaves);
        // Without a list, trees are strewn over the area, one for 160 square pixels: 80 by 40 gets
        // 20.
        if (trees.empty())
            for (int i = 0; i < area.width * area.height / 160; i++)
                _tree({area.x + speck(i, area.x) * area.width, area.y + speck(area.y, i) * area.height}, leaves);
    }

    // A kind without "map" is still drawn: in the colour OTHER, with a height of 2 and, as no form
    // matches, as a box.
    void _paint(const Value& thing) {
        const Value& kind = _kinds[thing["kind"].text()]["map"];
        const Colour own = Colour::from_hex(kind[1].text(), OTHER);
        const Area area = _area(thing["rect"]);
        const std::string form = kind[0].text();
        const int tall = static_cast<int>(kind[2].whole(2));
        const Point middle = {area.x + area.width / 2.0, area.y + area.height / 2.0};
        if (form == "roof")
            _roof(area, own, tall);
        else if (form == "trees")
            _grove(thing, area, own);
        else if (form == "flat")
            pencil::shade(_picture, area, own, 0.6);
        else if (form == "round") {
            pencil::oval(_picture, middle + Point{tall * 1.0, tall * 1.0}, area.width / 2.0, area.height / 2.0,
                         pixel(rgb(0x14120f)));
            pencil::oval(_picture, middle, area.width / 2.0, area.height / 2.0, pixel(own));
            pencil::oval(_picture, middle - Point{1, 1}, area.width / 4.0, area.height / 4.0,
                         pixel(own.lightened(0.25f)));
        } else {
            _box(area, own, tall);
        }
    }

    // What lies outside can't be reached.
    void _paint_border() {
        const Area inner = _area(_room["bounds"]);
        for (int y = 0; y < _picture.height(); y++)
            for (int x = 0; x < _picture.width(); x++)
                if (x < inner.x || y < inner.y || x >= inner.x + inner.width || y >= inner.y + inner.height)
                    pencil::mix(_picture, x, y, rgb(0x11120f), 0.72);
    }

    const Value& _kinds;
    const Value& _room;
    double _scale = 1;
    Image _picture;
};

Image paint_place(const Value& row, Materials& materials) {
    const Value room =
        materials.part(SCENES, worded("maps/%s/rooms/%s", row["place"].text(), row["room"].text("yard")));
    if (room.is_null())
        throw Fault(worded("there is no place \"%s\"", row["place"].text()));
    // Place keeps references only. A temporary made here lives to the end of the statement, so
    // painted() must be called within it.
    return Place(row, room, materials.part(PIECES, "kinds")).painted();
}

const Brush place("place map", paint_place);

}
