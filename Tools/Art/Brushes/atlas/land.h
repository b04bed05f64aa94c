// land.h
// The land of the whole world as a map maker sees it: heights, rivers, woods, fields. All follows from the place in the
// world, so that every sector is a cut of one drawing. Places are world points: a sector is a unit square.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"
#include "Tools/Art/materials.h"

namespace atlas {

using Line = std::vector<Point>;

// A smooth line through the points.
Line smooth(const std::vector<Point>& through);
std::vector<Point> points(const Value& list);
// From 0 to 1, in soft patches of that width.
double patches(Point at, double width, uint32_t seed);

class Land {
public:
    explicit Land(Materials& materials);

    // From their springs on.
    const std::vector<Line>& rivers() const { return _rivers; }
    const Line& railway() const { return _railway; }
    const Value& sectors() const { return _sectors; }
    const Value& regions() const { return _regions; }

    // From 0 in a valley to 1 on a hill.
    double height(Point at) const;
    double river_distance(Point at) const;
    // How much of the ground there has that letter of the terrain, from 0 to 1; borders are torn.
    double share(char letter, Point at) const;
    // 1 in the winter's sector. Beyond its border snow lies in patches.
    double winter(Point at) const;

private:
    static constexpr int CELLS = 40, WORLD = 2 * CELLS;
    // Rivers are measured on a grid of such cells.
    static constexpr int FINE = 512;

    void _read_terrain(Materials& materials);
    void _measure_rivers();

    Value _sectors;
    Value _regions;
    Point _lower;
    std::vector<Line> _rivers;
    Line _railway;
    std::array<std::vector<float>, 128> _shares;
    std::vector<float> _distances;
};

}
