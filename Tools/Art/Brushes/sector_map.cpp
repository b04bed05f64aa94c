// A sector of the world from above, as its terrain, roads and forests are defined: what the map shows is what stands
// there.
//   sector   its id;  side  of the picture in pixels
//   lands    {letter of the terrain: a skin as in surface.h}
//   trees    [dark, light]; snow: true where they carry some
//   night    true for the same place in the dark, with light in the windows
#include <algorithm>
#include <cmath>
#include <map>

#include "Platform/Core/format.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/pencil.h"
#include "Tools/Art/surface.h"

namespace {

// Paints a square map of one sector from its terrain grid, forests and roads. The constructor does
// the reading: it scales all outlines to pixels, settles a terrain letter for every pixel and
// makes a skin for each letter. `painted` then lays ground, roads and things over one another in
// that order, and for a night picture darkens the result last. The later steps ask the stored
// letters and outlines where something may stand, and houses leave behind the window places that
// the night step lights. The picture is moved out at the end, so a `Sector` paints only once.
constexpr int TILE = 256;
constexpr const char* GEOMETRY = "Data/Definitions/terrain_geometry.json";
constexpr const char* WORLD = "Data/Definitions/world.json";

std::vector<Point> points(const Value& list, double scale) {
    std::vector<Point> all;
    for (const Value& point : list.items())
        all.push_back(Point{point[0].real(), point[1].real()} * scale);
    return all;
}

// Throws if no sector has this id. The result refers into the terrain's own document, not into the
// local `sectors`, and the constructor copies it into `_terrain`.
const Value& terrain_of(const std::string& sector, Materials& materials) {
    const Value sectors = materials.part(WORLD, "maps/world/sectors");
    for (const Value& one : sectors.items())
        if (one["id"].view() == sector)
            return materials.json(one["terrain"].text())["rows"];
    throw Fault(format("there is no sector \"%s\"", sector));
}

class Sector {
public:
    // Members are set up in the order of their declaration: `_id` has to come before `_terrain`
    // and `_geometry`, which are looked up by it. The noise fields exist before the body runs, so
    // `_find_land` can already use them there.
    Sector(const Value& row, Materials& materials)
        : _row(row),
          _id(row["sector"].text()),
          _side(static_cast<int>(row["side"].whole(1024))),
          _terrain(terrain_of(_id, materials)),
          _geometry(materials.part(GEOMETRY, "sectors/" + _id)),
          _picture(_side, _side) {
        // Pixels for one unit of the geometry: a side of 1024 with a reference size of 1000 gives
        // 1.024.
        _scale = _side / _geometry["reference_size"].real(1000);
        for (const Value& forest : _geometry["forests"].items())
            _forests.push_back(points(forest, _scale));
        for (const Value& road : _geometry["roads"].items())
            _roads.push_back(points(road, _scale));
        // Filled row by row, as `_land` counts on with `y * _side + x`.
        _lands.reserve(static_cast<size_t>(_side * _side));
        for (int y = 0; y < _side; y++)
            for (int x = 0; x < _side; x++)
                _lands.push_back(_find_land(x, y));
        // Only the first letter of a name counts; of two names that begin alike, the later skin
        // replaces the earlier.
        for (const Entry& land : row["lands"].entries())
            _skins[land.name()[0]] = surface(land.value, TILE, TILE);
    }

    Image painted() {
        _paint_ground();
        _paint_roads();
        _paint_things();
        if (_row["night"].boolean())
            _darken();
        return std::move(_picture);
    }

private:
    // The terrain is a coarse grid; its borders wander.
    char _find_land(int x, int y) const {
        // Keeps borders alike at any size: at a side of 2048, pixel 200 asks the noise where pixel
        // 100 does at 1024, and the shift is twice as many pixels.
        const double bend = _side / 1024.0;
        const double at_x =
            x + (_wide.at(x / bend, y / bend) - 0.5) * 46 * bend + (_narrow.at(x / bend, y / bend) - 0.5) * 16 * bend;
        // Swapped and offset coordinates give the shift downward a pattern of its own, so that
        // borders don't just slide along one diagonal.
        const double at_y = y + (_wide.at(y / bend + 400, x / bend) - 0.5) * 46 * bend +
                            (_narrow.at(y / bend, x / bend + 90) - 0.5) * 16 * bend;
        const int count = static_cast<int>(_terrain.size());
        // With 8 cells on a side of 1024, place 300 gives 2.34 and so cell 2; 1030, bent past the
        // edge, gives 8 and is held at 7. The number of rows serves for columns too, so each row
        // needs at least that many letters.
        const auto cell = [&](double place) {
            return std::clamp(static_cast<int>(place / _side * count), 0, count - 1);
        };
        return _terrain[cell(at_y)].view()[static_cast<size_t>(cell(at_x))];
    }

    // Places outside take the letter of the nearest edge pixel, so callers may ask about
    // neighbours beyond the border.
    char _land(int x, int y) const {
        const auto inner = [this](int place) { return std::clamp(place, 0, _side - 1); };
        return _lands[static_cast<size_t>(inner(y) * _side + inner(x))];
    }

    // Shores need a pass of their own after the skins, which would otherwise paint over them. They
    // darken water that has land two pixels above or to the left.
    void _paint_ground() {
        for (int y = 0; y < _side; y++)
            for (int x = 0; x < _side; x++) {
                const auto skin = _skins.find(_land(x, y));
                // A letter without a skin takes the first one in order of letters, so `lands` must
                // hold at least one.
                const Image& own = (skin == _skins.end() ? _skins.begin() : skin)->second;
                Pixel here = own.at(x % TILE, y % TILE);
                // Slopes toward the light are lighter.
                const double slope = _hills.at(x, y) - _hills.at(x + 5, y + 5);
                _picture.set(x, y, here);
                // Rounding makes flat steps instead of a smooth blend: a slope of 0.1 becomes 2/22
                // and mixes in about 0.14, while 0.02 rounds to nothing.
                pencil::mix(_picture, x, y, slope > 0 ? rgb(0xf6ead0) : rgb(0x14161c),
                            std::round(std::abs(slope) * 22) / 22 * 1.5);
            }
        // Shores.
        for (int y = 1; y + 1 < _side; y++)
            for (int x = 1; x + 1 < _side; x++)
                if (_land(x, y) == 'w' && (_land(x, y - 2) != 'w' || _land(x - 2, y) != 'w'))
                    pencil::mix(_picture, x, y, rgb(0x0c1216), 0.5);
    }

    void _paint_roads() {
        const double width = _geometry["road_half_width"].real(4) * _scale * 1.5;
        // From the widest stroke to the narrowest, each for all roads before the next, so that no
        // dark edge cuts across a crossing. A base width of 6.1 gives 8.5, 6.1 and 2.7.
        for (const auto& [wider, colour] : {std::pair{2.4, 0x241f18}, {0.0, 0x7d6f52}, {-3.4, 0x93845f}})
            for (const auto& road : _roads)
                pencil::path(_picture, road, width + wider, pixel(rgb(static_cast<unsigned>(colour))));
    }

    // The noise moves the tested point, not the outline, which frays the edge of a forest.
    bool _is_wood(int x, int y) const {
        return _land(x, y) == 'f' || std::ranges::any_of(_forests, [&](const auto& forest) {
                   return pencil::inside(forest,
                                         Point{x + (_wide.at(x, y) - 0.5) * 40, y + (_wide.at(y, x) - 0.5) * 40});
               });
    }

    bool _near_road(Point at) const {
        for (const auto& road : _roads)
            for (size_t i = 1; i < road.size(); i++)
                if (pencil::distance(at, road[i - 1], road[i]) < 10 * _scale)
                    return true;
        return false;
    }

    void _paint_things() {
        // Each cell of 7 by 7 pixels gets at most one thing, shifted within it. Rows go downward,
        // so things further down cover those behind them.
        constexpr int STEP = 7;
        for (int row = 0; row * STEP < _side; row++)
            for (int column = 0; column * STEP < _side; column++) {
                const int x = column * STEP + static_cast<int>(speck(column, row, 1) * STEP);
                const int y = row * STEP + static_cast<int>(speck(column, row, 2) * STEP);
                const double chance = speck(column, row, 3);
                const char land = _land(x, y);
                if (land == 'w' || _near_road({static_cast<double>(x), static_cast<double>(y)}))
                    continue;
                // One `chance` serves all branches: in a wood, whatever fails 0.86 fails the
                // smaller limits below too, so no house or ruin stands among trees.
                if (_is_wood(x, y) ? chance < 0.86 : land == '.' && chance < 0.025)
                    _tree(x, y, 4 + static_cast<int>(speck(column, row, 4) * 4));
                else if (land == 'v' && chance < 0.24)
                    _house(x, y, 0x8a5a3c);
                else if (land == 'i' && chance < 0.3)
                    _house(x, y, 0x6d7276);
                else if (land == 'u' && chance < 0.3)
                    _ruin(x, y);
            }
    }

    void _tree(int x, int y, int tall) {
        pencil::shade(_picture, {x + 1, y - 1, tall / 2 + 2, 3}, rgb(0x0a0d0a), 0.45);
        const Colour dark = Colour::from_hex(_row["trees"][0].text()),
                     light = Colour::from_hex(_row["trees"][1].text());
        for (int up = 0; up < tall; up++) {
            // Narrows upward by whole pixels: a tree 7 tall has rows 5, 5, 3, 3, 3, 1 and 1 wide.
            const int half = (tall - up) / 3;
            for (int dx = -half; dx <= half; dx++)
                _picture.set(x + dx, y - up, pixel(dx < 0 || half == 0 ? light : dark));
            if (_row["snow"].boolean() && up % 2 == 0)
                _picture.set(x - half, y - up, pixel(rgb(0xdfe3e0)));
        }
    }

    void _house(int x, int y, unsigned roof) {
        const int width = 6 + static_cast<int>(speck(x, y, 5) * 5), height = 5 + static_cast<int>(speck(x, y, 6) * 3);
        pencil::shade(_picture, {x + 2, y + 2, width, height}, rgb(0x0a0a09), 0.5);
        _picture.fill({x, y, width, height}, pixel(rgb(roof)));
        _picture.fill({x, y, width, height / 2}, pixel(rgb(roof).lightened(0.22f)));
        _picture.fill({x, y + height - 1, width, 1}, pixel(rgb(roof).darkened(0.45f)));
        // Just below the front edge of the roof; noted by day as well, but used only by `_darken`.
        _windows.push_back({x + 1, y + height});
    }

    void _ruin(int x, int y) {
        const Pixel wall = pixel(rgb(0x6f675a));
        pencil::shade(_picture, {x, y, 8, 7}, rgb(0x171411), 0.55);
        _picture.fill({x, y, 8, 1}, wall);
        _picture.fill({x, y, 1, 6}, wall);
        _picture.fill({x + 7, y, 1, 3}, wall);
    }

    void _darken() {
        // The whole picture is dimmed before windows are lit, or their light would be dimmed with
        // it.
        for (int y = 0; y < _side; y++)
            for (int x = 0; x < _side; x++)
                _picture.set(x, y, pixel(colour(_picture.at(x, y)) * Colour{0.33f, 0.41f, 0.56f, 1}));
        for (const auto& [x, y] : _windows)
            if (speck(x, y, 8) < 0.7) {
                pencil::shade(_picture, {x - 2, y - 1, 7, 5}, rgb(0xd99a42), 0.25);
                _picture.fill({x, y, 2, 1}, pixel(rgb(0xffd98a)));
            }
    }

    // Only referred to, and read again while painting, so the row must outlive the `Sector`.
    const Value& _row;
    const std::string _id;
    const int _side;
    const Value _terrain;
    const Value _geometry;
    Image _picture;
    double _scale = 1;
    std::vector<std::vector<Point>> _forests;
    std::vector<std::vector<Point>> _roads;
    std::vector<char> _lands;
    std::map<char, Image> _skins;
    std::vector<std::pair<int, int>> _windows;
    const Patches _wide = {64, 64, 64, 64, 11};
    const Patches _narrow = {17, 17, 256, 256, 12};
    const Patches _hills = {90, 90, 64, 64, 13};
};

Image paint_sector(const Value& row, Materials& materials) {
    return Sector(row, materials).painted();
}

const Brush sector("sector map", paint_sector);

}
