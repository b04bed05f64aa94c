/*
 * Turns layers of flat silhouettes into a small picture that looks raised and lit. For each layer,
 * `surface` works out cover, material and light on a fine grid, and `lay` gathers that grid into
 * pixels and blends them over the layers before it, so the list runs from back to front. Lengths
 * in rows are in units of which 48 span the picture, whatever its real size; on the grid one unit
 * is 8 points.
 */
#include "Tools/Art/relief.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Platform/Core/hash.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/palette.h"
#include "Tools/Art/shape.h"

namespace {

// Rows count in pixels of a picture so wide.
constexpr double UNITS = 48;
// Points of the height map along one side.
constexpr int FINE = 384;
// Toward the light.
constexpr std::array<double, 3> LIGHT = {-0.50, -0.62, 0.60};
// Materials that one layer may have.
constexpr size_t MOST_MATERIALS = 32;
// Empty room around things, for the outline.
constexpr double MARGIN = 1.2;

// One layer on the fine grid. `material` holds indices into `ramps`, whose order is pieces, then
// parts, then the gaps, so nothing may be inserted between them later.
struct Surface {
    Shape covered;
    // Index of the material at every point.
    Grid<uint8_t> material;
    // May leave the range from 0 to 1; `Ramp::tone` clamps it.
    Heights light;
    std::vector<const Ramp*> ramps;
};

// Skips the first entry, the material, and takes the rest in pairs; a number left over is dropped.
// With a unit of 8, ["iron", 10, 12] gives the one point (80, 96).
std::vector<Point> polygon(const Value& numbers, double unit) {
    std::vector<Point> points;
    for (size_t i = 1; i + 1 < numbers.size(); i += 2)
        points.push_back(Point{numbers[i].real(), numbers[i + 1].real()} * unit);
    return points;
}

// "at" is [x, y, size]. Without it, or without its size, the size is (48 - 2.4) / 48 = 0.95, which
// leaves the margin free.
Placement placement(const Value& layer) {
    Placement place;
    place.size = 1 - 2 * MARGIN / UNITS;
    if (const Value& at = layer["at"]; at.is_list()) {
        place.middle = {at[0].real() / UNITS, at[1].real() / UNITS};
        place.size = at[2].real(UNITS - 2 * MARGIN) / UNITS;
    }
    place.turn = layer["turn"].real();
    place.mirrored = layer["mirror"].boolean();
    place.stretch = layer["stretch"].real(1);
    return place;
}

// A quarter circle: steep at the edge, level from `bevel` inward. With a bevel of 10, a depth of 5
// gives 8.66, and 10 or more gives 10.
double rounded(double depth, double bevel) {
    const double share = std::min(1.0, depth / bevel);
    return bevel * std::sqrt(1 - (1 - share) * (1 - share));
}

// Adds two heights, a broad swelling of the whole and a narrow edge on each piece, and lights the
// result by its slope.
Heights lit(const std::vector<Shape>& pieces, const Shape& whole, double bevel, double lighter, double shine) {
    const double unit = FINE / UNITS;
    Heights height = depths(whole);
    for (float& own : height.cells)
        own = static_cast<float>(rounded(own, bevel * unit * 2.2) * 0.5);
    // Every piece has edges of its own, the later ones over the earlier.
    Heights fine(FINE);
    // Later pieces replace the depth instead of adding to it, in the same order in which `surface`
    // lets their materials cover each other.
    for (const Shape& piece : pieces) {
        const Heights depth = depths(piece);
        for (size_t i = 0; i < fine.cells.size(); i++)
            if (piece.cells[i])
                fine.cells[i] = depth.cells[i];
    }
    for (size_t i = 0; i < height.cells.size(); i++)
        height.cells[i] += static_cast<float>(rounded(fine.cells[i], bevel * unit * 0.55) * 0.8);
    Heights light(FINE);
    // Leaves out the outermost points, since a slope needs a neighbour on both sides.
    for (int y = 1; y + 1 < FINE; y++)
        for (int x = 1; x + 1 < FINE; x++) {
            const double across = (height.at(x + 1, y) - height.at(x - 1, y)) / 2;
            const double down = (height.at(x, y + 1) - height.at(x, y - 1)) / 2;
            const double length = std::sqrt(across * across + down * down + 1);
            // The slope gives the direction (-across, -down, 1), and this is its share toward the
            // light. Level ground gets 0.60; ground that rises to the right faces left and gets
            // more.
            const double facing = (-across * LIGHT[0] - down * LIGHT[1] + LIGHT[2]) / length;
            const double twice = std::max(0.0, facing) * facing, more = twice * twice * twice;
            // The twelfth power of `facing` keeps the flash to spots turned almost straight at the
            // light: 0.9 gives 0.28 of `shine`, 0.6 only 0.002.
            const double flash = more * more * shine;
            // What lies lower and further right gets a little less.
            const double place = 0.08 - 0.16 * (x + y) / (2.0 * FINE);
            light.at(x, y) = static_cast<float>(0.12 + 0.68 * facing + flash + place + lighter);
        }
    return light;
}

// The drawings of a layer with their materials.
std::vector<Value> drawings(const Value& layer) {
    // A layer without "pieces" counts as one piece, so callers always find [material, shape]. The
    // first entry must exist, as it lends the layer its shine and its grain seed.
    if (!layer.has("pieces"))
        return {Value::list({layer["of"], layer["shape"]})};
    std::vector<Value> all;
    for (const Value& piece : layer["pieces"].items())
        all.push_back(piece);
    return all;
}

Surface surface(const Value& layer, Materials& materials) {
    const double unit = FINE / UNITS;
    Surface made;
    const std::vector<Value> pieces = drawings(layer);
    std::vector<std::string> names;
    for (const Value& piece : pieces)
        names.push_back(piece[1].text());
    const std::vector<Shape> shapes = silhouettes(names, placement(layer), FINE, materials);
    made.material = Grid<uint8_t>(FINE, 0);
    Shape drawn(FINE);
    for (size_t index = 0; index < shapes.size(); index++) {
        made.ramps.push_back(&ramp(pieces[index][0].text(), materials));
        for (size_t i = 0; i < drawn.cells.size(); i++)
            if (shapes[index].cells[i]) {
                drawn.cells[i] = 1;
                // A later piece takes the points it shares with an earlier one.
                made.material.cells[i] = static_cast<uint8_t>(index);
            }
    }

    const std::string inner = layer["inner"].text();
    Shape whole = drawn;
    // "none" leaves gaps open. Otherwise a text in "gaps" closes and then fills the shape, while a
    // number is halved into a reach: the usual 2 gives 1 unit, or 8 points. 0 closes nothing.
    if (inner != "none") {
        if (layer["gaps"].is_text())
            whole = filled(closed(drawn, unit));
        else if (const double reach = layer["gaps"].real(2) / 2; reach > 0)
            whole = closed(drawn, reach * unit);
    }
    // Comes before the parts, which change the material but not the height. The shine of the first
    // piece serves the whole layer.
    made.light = lit(shapes, whole, layer["bevel"].real(3), layer["light"].real(), made.ramps[0]->shine);

    for (const Value& part : layer["parts"].items()) {
        const auto points = polygon(part, unit);
        const Shape own = points.size() == 1
                              ? piece(drawn, static_cast<int>(points[0].x), static_cast<int>(points[0].y))
                              : inside(drawn, points);
        // Taken before the ramp is added, so it is the very place the ramp will get.
        const auto index = static_cast<uint8_t>(made.ramps.size());
        made.ramps.push_back(&ramp(part[0].text(), materials));
        for (size_t i = 0; i < own.cells.size(); i++)
            if (own.cells[i])
                made.material.cells[i] = index;
    }

    // Gaps lie deep: they show the inner material, or their own one without light.
    const auto gap = static_cast<uint8_t>(made.ramps.size());
    // Added even when there are no gaps, so it counts toward the limit below: pieces and parts may
    // be 31 together.
    made.ramps.push_back(inner.empty() || inner == "none" ? made.ramps[0] : &ramp(inner, materials));
    const Heights deep = inner.empty() ? Heights() : lit({whole}, whole, 2, -0.15, 0.1);
    for (size_t i = 0; i < whole.cells.size(); i++)
        if (whole.cells[i] && !drawn.cells[i]) {
            made.material.cells[i] = gap;
            // Without an inner material the first piece's ramp serves, and 0.04 of its six steps
            // rounds to the darkest tone.
            made.light.cells[i] = inner.empty() ? 0.04f : deep.cells[i];
        }
    made.covered = std::move(whole);
    // `lay` counts in arrays of this fixed size, so a larger index must not reach it.
    if (made.ramps.size() > MOST_MATERIALS)
        throw Fault("a layer has too many pieces");
    return made;
}

// The pixels of one layer: a pixel belongs to it when the layer covers half of it, and has its commonest material.
void lay(Image& picture, const Surface& made, uint32_t seed) {
    const int side = picture.width();
    // Neighbouring pixels share a border, so every point is counted once even if the side doesn't
    // divide 384: with 100, pixel 0 has points 0 to 2 and pixel 1 has 3 to 6.
    const auto border = [side](int pixel) { return pixel * FINE / side; };
    Image layer(side, side);
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++) {
            std::array<int, MOST_MATERIALS> counts = {};
            std::array<double, MOST_MATERIALS> lights = {};
            int covered = 0;
            const int all = (border(x + 1) - border(x)) * (border(y + 1) - border(y));
            for (int at_y = border(y); at_y < border(y + 1); at_y++)
                for (int at_x = border(x); at_x < border(x + 1); at_x++)
                    if (made.covered.at(at_x, at_y)) {
                        const size_t material = made.material.at(at_x, at_y);
                        covered++;
                        counts[material]++;
                        lights[material] += made.light.at(at_x, at_y);
                    }
            if (covered * 2 < all)
                continue;
            const auto most = static_cast<size_t>(std::max_element(counts.begin(), counts.end()) - counts.begin());
            const Ramp& own = *made.ramps[most];
            // Averages the light over the points of the winning material alone, so that a bright
            // neighbour doesn't tint it. A grain of 0.1 shifts the light by up to 0.05 either way.
            layer.set(x, y, own.tone(lights[most] / counts[most] + (speck(x, y, seed) - 0.5) * own.grain));
        }

    // A dark rim parts the layer from what lies beneath and around it.
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++)
            if (layer.at(x, y).a == 0 &&
                (layer.at(x - 1, y).a | layer.at(x + 1, y).a | layer.at(x, y - 1).a | layer.at(x, y + 1).a) != 0)
                picture.set(x, y, OUTLINE);
    // Goes on after the rim. The rim was set in `picture`, not in `layer`, so it stayed one pixel
    // wide while the scan ran.
    picture.blend(layer, 0, 0);
}

}

Image relief(const Value& layers, int side, Materials& materials) {
    Image picture(side, side);
    const Value list = layers.is_list() ? layers : Value::list({layers});
    // The seed comes from the first shape's name, so a drawing keeps its grain at every making,
    // wherever the layer stands in the list.
    for (const Value& layer : list.items())
        lay(picture, surface(layer, materials), text_hash(drawings(layer)[0][1].text()));
    return picture;
}
