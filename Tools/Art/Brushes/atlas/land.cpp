/*
 * Answers what the land is like at a place of the world: its height, how much of a terrain letter
 * covers it, how far the nearest river is and how wintry it is. The constructor reads the sectors'
 * terrain into one grid per letter and blurs it, smooths the rivers and the railway into lines,
 * and then measures river distances into a finer grid. The questions afterwards only read these
 * grids and mix in noise that depends on the place alone, so sheets painted separately agree along
 * their seams.
 */
#include "Tools/Art/Brushes/atlas/land.h"

#include <algorithm>
#include <cmath>

#include "Tools/Art/noise.h"
#include "Tools/Art/pencil.h"

namespace {

constexpr const char* DEFINITIONS = "Data/Definitions/world.json";
constexpr const char* LINES = "Tools/Art/Models/atlas.json";
// Letters that get a grid. Others in the terrain are passed over, and `share` must not be asked
// for them, as their grid is empty.
constexpr std::string_view LETTERS = "fdsviuw";

double smoothstep(double from, double to, double value) {
    const double share = std::clamp((value - from) / (to - from), 0.0, 1.0);
    return share * share * (3 - 2 * share);
}

// A grid with `across` columns, read softly at a place in its cells.
double read(const std::vector<float>& grid, int across, Point at) {
    const int down = static_cast<int>(grid.size()) / across;
    // Stopping 1.001 short keeps the right and lower neighbours inside the grid: with 100 columns
    // x ends at 98.999, so cells 98 and 99 are read. Places outside get the value at the rim.
    const double x = std::clamp(at.x - 0.5, 0.0, across - 1.001), y = std::clamp(at.y - 0.5, 0.0, down - 1.001);
    const int left = static_cast<int>(x), top = static_cast<int>(y);
    const auto cell = [&](int dx, int dy) { return grid[static_cast<size_t>((top + dy) * across + left + dx)]; };
    const double right = x - left, bottom = y - top;
    return (cell(0, 0) * (1 - right) + cell(1, 0) * right) * (1 - bottom) +
           (cell(0, 1) * (1 - right) + cell(1, 1) * right) * bottom;
}

// Each cell takes from its neighbours.
std::vector<float> blurred(const std::vector<float>& grid, int across) {
    // The shares add up to 1, so an evenly covered area keeps its value.
    constexpr std::array<float, 5> SHARES = {0.1f, 0.24f, 0.32f, 0.24f, 0.1f};
    const int down = static_cast<int>(grid.size()) / across;
    std::vector<float> once(grid.size()), twice(grid.size());
    const auto pass = [&](const std::vector<float>& from, std::vector<float>& to, int dx, int dy) {
        for (int y = 0; y < down; y++)
            for (int x = 0; x < across; x++)
                for (int i = -2; i <= 2; i++) {
                    // Past the rim the outermost cell is repeated, so terrain doesn't fade towards
                    // the world's edge.
                    const int column = std::clamp(x + i * dx, 0, across - 1), row = std::clamp(y + i * dy, 0, down - 1);
                    to[static_cast<size_t>(y * across + x)] +=
                        SHARES[static_cast<size_t>(i + 2)] * from[static_cast<size_t>(row * across + column)];
                }
    };
    // Along the rows and then down the columns, which gives a 5 by 5 blur for ten reads a cell
    // instead of 25. A lone cell of 1 keeps about 0.1.
    pass(grid, once, 1, 0);
    pass(once, twice, 0, 1);
    return twice;
}

}

double atlas::patches(Point at, double width, uint32_t seed) {
    // The shift keeps the noise's coordinates positive for places down to -64.
    return Patches{width, width, 1 << 20, 1 << 20, seed}.at(at.x + 64, at.y + 64);
}

std::vector<Point> atlas::points(const Value& list) {
    std::vector<Point> all;
    for (const Value& point : list.items())
        all.push_back({point[0].real(), point[1].real()});
    return all;
}

// A Catmull-Rom curve that passes through the given points, with eight points for each stretch: 3
// points become 17. Needs at least one point. At both ends the outermost point stands in for the
// missing neighbour.
atlas::Line atlas::smooth(const std::vector<Point>& through) {
    constexpr int PARTS = 8;
    Line line;
    const int last = static_cast<int>(through.size()) - 1;
    const auto at = [&](int i) { return through[static_cast<size_t>(std::clamp(i, 0, last))]; };
    for (int i = 0; i < last; i++)
        for (int part = 0; part < PARTS; part++) {
            const double t = static_cast<double>(part) / PARTS;
            const Point a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
            line.push_back(
                (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) *
                0.5);
        }
    line.push_back(through.back());
    return line;
}

atlas::Land::Land(Materials& materials)
    : _sectors(materials.part(DEFINITIONS, "maps/world/sectors")),
      _regions(materials.part(DEFINITIONS, "maps/world/regions")),
      _lower(points(Value::list({materials.part(DEFINITIONS, "maps/world/bounds_min")}))[0]) {
    _read_terrain(materials);
    const Value& lines = materials.json(LINES);
    for (const Value& river : lines["rivers"].items())
        _rivers.push_back(smooth(points(river)));
    _railway = smooth(points(lines["railway"]));
    // Last, because it needs the smoothed rivers.
    _measure_rivers();
}

void atlas::Land::_read_terrain(Materials& materials) {
    for (const char letter : LETTERS)
        _shares[static_cast<size_t>(letter)].resize(WORLD * WORLD);
    for (const Value& sector : _sectors.items()) {
        const Value& rows = materials.json(sector["terrain"].text())["rows"];
        const int left = static_cast<int>(std::lround((sector["origin"][0].real() - _lower.x) * CELLS));
        const int top = static_cast<int>(std::lround((sector["origin"][1].real() - _lower.y) * CELLS));
        for (int y = 0; y < CELLS; y++)
            for (int x = 0; x < CELLS; x++) {
                // A character outside ASCII may turn into a huge index here; the size check below
                // drops it.
                const auto letter = static_cast<size_t>(rows[y].view()[static_cast<size_t>(x)]);
                if (letter < _shares.size() && !_shares[letter].empty())
                    _shares[letter][static_cast<size_t>((top + y) * WORLD + left + x)] = 1;
            }
    }
    // Only once all sectors are in, so that the blur also runs across their borders.
    for (const char letter : LETTERS)
        _shares[static_cast<size_t>(letter)] = blurred(_shares[static_cast<size_t>(letter)], WORLD);
}

void atlas::Land::_measure_rivers() {
    for (int y = 0; y < FINE; y++)
        for (int x = 0; x < FINE; x++) {
            // The middle of a cell; the grid spans two units of the world each way.
            // `river_distance` turns this around, so both must change together.
            const Point at = _lower + Point{x + 0.5, y + 0.5} * 2 / FINE;
            // Also the largest distance that can be stored, and the one used everywhere if there
            // are no rivers.
            double nearest = 1;
            for (const Line& river : _rivers)
                for (size_t i = 4; i < river.size(); i += 4)
                    nearest = std::min(nearest, pencil::distance(at, river[i - 4], river[i]));
            _distances.push_back(static_cast<float>(nearest));
        }
}

double atlas::Land::river_distance(Point at) const {
    return read(_distances, FINE, (at - _lower) * FINE / 2);
}

double atlas::Land::height(Point at) const {
    // Four layers from broad hills to small bumps; their weights add up to 1.
    const double hills = 0.5 * patches(at, 0.21, 1) + 0.29 * patches(at, 0.093, 2) + 0.15 * patches(at, 0.041, 3) +
                         0.06 * patches(at, 0.017, 4);
    const double valley = smoothstep(0, 0.13, river_distance(at));
    // Noise below 0.22 becomes flat ground at 0, and from about 0.79 up it is the full 1. At a
    // river a quarter of the height remains, and from 0.13 away all of it: noise of 0.5 gives 0.49
    // in the hills but 0.12 at the water.
    return std::clamp((hills - 0.22) * 1.75, 0.0, 1.0) * (0.25 + 0.75 * valley);
}

double atlas::Land::share(char letter, Point at) const {
    // The place is pushed aside by up to 0.034 along each axis before the grid is read, so borders
    // meander instead of following square cells. The push is the same for all letters, so
    // neighbouring terrains still fit together.
    const Point bend = Point{patches(at, 0.05, 11) - 0.5, patches(at, 0.05, 12) - 0.5} * 0.05 +
                       Point{patches(at, 0.016, 13) - 0.5, patches(at, 0.016, 14) - 0.5} * 0.018;
    return read(_shares[static_cast<size_t>(letter)], WORLD, (at + bend - _lower) * CELLS);
}

double atlas::Land::winter(Point at) const {
    constexpr double REACH = 0.08;
    double distance = 1;
    for (const Value& sector : _sectors.items()) {
        if (sector["season"].view() != "winter")
            continue;
        const Point corner = points(Value::list({sector["origin"]}))[0];
        // How far the place lies outside the sector's unit square along each axis, 0 within it.
        const Point out{std::max({corner.x - at.x, at.x - corner.x - 1, 0.0}),
                        std::max({corner.y - at.y, at.y - corner.y - 1, 0.0})};
        distance = std::min(distance, out.length());
    }
    if (distance <= 0)
        return 1;
    const double lies = 0.6 * patches(at, 0.03, 21) + 0.4 * patches(at, 0.011, 22);
    // Snow spills over the border in patches that thin out. Right outside, noise of 0.34 is enough
    // for full snow; 0.04 away it takes 0.64, and beyond about 0.093 there is none.
    return smoothstep(0.02, 0.06, lies - 0.28 - 0.6 * distance / REACH);
}
