// A sector of the world as an engraved map: relief, woods, fields, rivers, houses and signs, cut from one drawing of
// the whole world. Roads aren't on it: the map draws them.
//   sector  its id;  side  of the picture in pixels (2048)
//   signs   how much larger trees and houses are than on the large map (1)
//   plain   true without furrows and finer contour lines: the map from afar
//   night   true for the same place in the dark, with light in the windows
//   thaw    of a winter's sector only the lowest part, so high, and of it only where the snow has gone: what its
//   southern
//           neighbour's autumn does to it
// Rivers and the railway stand in `Models/atlas.json`.
#include <algorithm>
#include <cmath>
#include <utility>

#include "Platform/Core/number.h"
#include "Tools/Art/Brushes/atlas/land.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/few_colours.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/pencil.h"

namespace {

using atlas::Land;
using atlas::Line;
using atlas::patches;

// All lengths below are pixels of a sector that is so wide.
constexpr double LARGE = 2048;
constexpr Colour INK = rgb(0x2a2119);

// One set of map colours: three tones for rising ground, and the washes laid over it for woods and
// marshes. `_ground` blends two sets by how wintry a place is.
struct Season {
    Colour low, middle, high, wood, marsh;
};
constexpr Season AUTUMN{rgb(0x5f7f58), rgb(0x969560), rgb(0xc8b57e), rgb(0x4a6a44), rgb(0x3f766c)};
constexpr Season WINTER{rgb(0x8fa9cf), rgb(0xb2c8ea), rgb(0xd3e2ff), rgb(0x7e98ae), rgb(0x86a9c2)};

// How a place is built: lanes across, houses on either side of each, and what these are covered with; ruins with
// nothing.
struct Plan {
    std::string_view kind;
    int lanes;
    int houses;
    std::array<Colour, 3> roofs;
    bool ruined;
};
// Three colours to a set, because `_settle` picks a roof with an index from 0 to 2.
constexpr std::array<Colour, 3> TILES = {rgb(0xc9542e), rgb(0x8a9196), rgb(0xa8452a)},
                                HALLS = {rgb(0x7f878a), rgb(0x9aa19c), rgb(0x6d7478)},
                                BARE = {rgb(0x6b4a33), rgb(0x7a563b), rgb(0x5c4230)};
// The kinds are matched letter by letter with the `kind` of a region in the world's data. A kind
// that isn't listed gets no houses, keeps no trees away and draws no fields around itself.
constexpr Plan PLANS[] = {
    {"Деревня", 5, 4, TILES, false},  {"Город", 7, 5, TILES, false},          {"Военная база", 4, 3, HALLS, false},
    {"Промзона", 5, 3, HALLS, false}, {"Руины поселения", 5, 4, BARE, true},  {"Заброшенная область", 5, 4, BARE, true},
    {"Болота", 2, 2, BARE, false},    {"Военный бункер", 3, 2, HALLS, false}, {"Посёлок лесорубов", 2, 2, BARE, false}};

// Null for a region without houses.
const Plan* plan_of(const Value& region) {
    const auto* known = std::ranges::find(PLANS, region["kind"].view(), &Plan::kind);
    return known == std::end(PLANS) ? nullptr : known;
}

// Paints one sector in a single run. `_origin` and the three settings after it are fixed in the
// constructor; `_heights` and `_windows` are filled by early steps and read by later ones, so a
// sheet is good for one call of `painted`.
class Sheet {
public:
    Sheet(const Value& row, Materials& materials) : _row(row), _land(materials) {
        // The sector's corner in the world is looked up by its id. Without a match `_origin` stays
        // as it was built.
        for (const Value& sector : _land.sectors().items())
            if (sector["id"] == row["sector"])
                _origin = atlas::points(Value::list({sector["origin"]}))[0];
        const int side = static_cast<int>(row["side"].whole(2048));
        _picture = Image(side, side);
        // Drawing sizes are given for the large sector and multiplied by this: a side of 1024
        // gives 0.5, and a stroke of 4 becomes 2 pixels.
        _scale = side / LARGE;
        // Signs follow the picture's size and their own factor: a side of 1024 with `signs` 2
        // gives 1, so a house has as many pixels as on the large map.
        _signs = _scale * row["signs"].real(1);
        _plain = row["plain"].boolean();
    }

    // The order matters. The ground comes first, as it sets every pixel and fills `_heights`,
    // which the contours need. Trees come after rivers and rails so that they overlap them, and
    // the regions collect the windows that `_darken` lights. The picture is moved out at the end,
    // so the sheet is empty afterwards unless a strip was asked for.
    Image painted() {
        _paint_ground();
        _paint_contours();
        _paint_fields();
        _paint_tufts();
        for (const Line& river : _land.rivers())
            _paint_river(river);
        _paint_railway();
        _paint_woods();
        for (const Value& region : _land.regions().items())
            _paint_region(region);
        _paint_heights();
        // Before the night, so that the lit windows are laid on last and don't get the grain or
        // the stronger contrast.
        _wear();
        if (_row["night"].boolean())
            _darken();
        return _row.has("thaw") ? _thawed() : std::move(_picture);
    }

private:
    // From pixels to the world and back.
    Point _world(double x, double y) const { return _origin + Point{x, y} / _picture.width(); }
    Point _pixel(Point world) const { return (world - _origin) * _picture.width(); }
    // `around` is a margin in pixels. Things whose foot is outside the sheet can still reach into
    // it, and without the margin they would be cut off at the seam with the neighbour.
    bool _is_seen(Point at, double around) const {
        return Rect{0, 0, 1.0 * _picture.width(), 1.0 * _picture.height()}.grown(around).holds(at);
    }
    // A thaw strip is painted as pure autumn, even though its sector is a winter one; `_thawed`
    // then decides where it shows.
    double _winter(Point at) const { return _row.has("thaw") ? 0 : _land.winter(at); }
    // Thin lines cover pixels in part.
    void _stroke(Point from, Point to, double width, const Colour& colour, double opacity = 1) {
        // Only the box around the segment is walked, one pixel wider than the stroke for its soft
        // rim. The loops below cut this box to the picture, so ends far outside are fine.
        const Rect around = Rect(from, {}).with({to, {}}).grown(width + 1);
        for (int y = std::max(0, static_cast<int>(around.y)); y < std::min(_picture.height() + 0.0, around.bottom());
             y++)
            for (int x = std::max(0, static_cast<int>(around.x)); x < std::min(_picture.width() + 0.0, around.right());
                 x++) {
                // Measured from the middle of the pixel, hence the halves.
                const double away = pencil::distance({x + 0.5, y + 0.5}, from, to);
                // Full cover inside, fading over one pixel at the rim. With a width of 2, a pixel
                // 0.5 away is covered fully, one 1.25 away by a quarter, and one 1.5 away not at
                // all.
                const double covers = std::clamp(width / 2 + 0.5 - away, 0.0, 1.0) * opacity;
                if (covers > 0)
                    pencil::mix(_picture, x, y, colour, covers);
            }
    }
    // Takes a line in world places and skips a piece when both its ends are far outside the sheet.
    // A line with fewer than two points draws nothing.
    void _stroke(const Line& line, double width, const Colour& colour, double opacity = 1) {
        for (size_t i = 1; i < line.size(); i++)
            if (_is_seen(_pixel(line[i]), 80 * _scale + width) || _is_seen(_pixel(line[i - 1]), 80 * _scale + width))
                _stroke(_pixel(line[i - 1]), _pixel(line[i]), width, colour, opacity);
    }
    // Corners are in pixels. The colour replaces what lies below instead of mixing with it, so
    // callers paint from the shadow up to the lit parts.
    void _fill(const std::vector<Point>& corners, const Colour& colour) {
        pencil::polygon(_picture, corners, pixel(colour));
    }

    // Ground ---------------------------------------------------------------------------------------------------------

    void _paint_ground() {
        const int side = _picture.width();
        // Heights are worked out once and kept, since one height takes several layers of noise and
        // a look at the rivers, and shading and contours read it many times.
        _heights.resize(static_cast<size_t>(side * side));
        for (int y = 0; y < side; y++)
            for (int x = 0; x < side; x++)
                _heights[static_cast<size_t>(y * side + x)] =
                    static_cast<float>(_land.height(_world(x + 0.5, y + 0.5)));
        // A second pass, because the shading of a pixel looks at heights to the right and below,
        // which must be known by then.
        for (int y = 0; y < side; y++)
            for (int x = 0; x < side; x++)
                _picture.set(x, y, pixel(_ground(x, y)));
    }

    float _height(int x, int y) const {
        const int side = _picture.width();
        // Places beyond the rim take the height of the nearest pixel, so callers may ask a few
        // pixels outside.
        return _heights[static_cast<size_t>(std::clamp(y, 0, side - 1) * side + std::clamp(x, 0, side - 1))];
    }

    // The colour of bare land at a pixel: a tone by height, blended between the seasons, then
    // washed for woods and marshes, then shaded by the slope.
    Colour _ground(int x, int y) const {
        const Point at = _world(x + 0.5, y + 0.5);
        // The noise shifts the height by up to 0.025 either way for the tones only, so that their
        // borders waver and don't run exactly along the contours.
        const double height = _height(x, y) + (patches(at, 0.02, 31) - 0.5) * 0.05, winter = _winter(at);
        const auto tone = [&](const Season& season) {
            const auto step = [&](double from) {
                // A soft step 0.05 wide around `from`: for 0.3 it gives 0 at a height of 0.275,
                // 0.5 at 0.3 and 1 at 0.325.
                return static_cast<float>(std::clamp((height - from) / 0.05 + 0.5, 0.0, 1.0));
            };
            return season.low.mixed(season.middle, step(0.3)).mixed(season.high, step(0.52));
        };
        Colour colour = tone(AUTUMN).mixed(tone(WINTER), static_cast<float>(winter));
        const auto wash = [&](char letter, const Colour& autumn, const Colour& snowy, double share) {
            // The rim is darkest, by 0.24, where the share is 0.46 and has faded out at 0.495. The
            // wash itself starts at 0.45, so what shows is a dark band just inside its border.
            const double lies = _land.share(letter, at);
            // Colour gathers at the rim.
            const double rim = std::max(0.0, 1 - std::abs(lies - 0.46) / 0.035) * 0.24;
            if (lies > 0.45)
                colour = colour.mixed(autumn.mixed(snowy, static_cast<float>(winter)), static_cast<float>(share))
                             .darkened(static_cast<float>(rim));
        };
        wash('f', AUTUMN.wood, WINTER.wood, 0.62);
        // After the woods, so where both cover a place the marsh tints the wood.
        wash('s', AUTUMN.marsh, WINTER.marsh, 0.6);
        // Light from the upper left, in nine steps.
        const int step = std::max(1, static_cast<int>(std::lround(3 * _scale)));
        // Brought to the same distance on the large map whatever the step, so a hillside is
        // equally bright at each size. Positive means that the land rises to the lower right and
        // thus faces the light.
        const double slope = (_height(x + step, y + step) - _height(x - step, y - step)) / step * 3 * _scale;
        // Clamped to -1 to 1 and rounded to quarters. A slope of 0.02 gives 0.52, which becomes
        // 0.5 and lightens by 0.065.
        const double light = std::round(std::clamp(slope * 26, -1.0, 1.0) * 4) / 4;
        return light > 0 ? colour.lightened(static_cast<float>(0.13 * light))
                         : colour.darkened(static_cast<float>(-0.2 * light));
    }

    // Finds contours pixel by pixel, without tracing them: how far the height is from the nearest
    // level, divided by how fast it changes here, is the distance to the line in pixels.
    void _paint_contours() {
        const double lines = _plain ? 9 : 22;
        const int side = _picture.width();
        for (int y = 1; y + 1 < side; y++)
            for (int x = 1; x + 1 < side; x++) {
                const double level = _height(x, y) * lines, line = std::round(level);
                // Levels climbed per pixel. The neighbours are two pixels apart, hence the half.
                const double rise =
                    std::hypot(_height(x + 1, y) - _height(x - 1, y), _height(x, y + 1) - _height(x, y - 1)) * lines /
                    2;
                // Level 0 gets no line, as low ground is cut off flat there. Nearly level ground
                // is skipped too: dividing by its tiny rise would be meaningless, or a division by
                // zero.
                if (line < 1 || rise < 1e-4)
                    continue;
                const bool is_fifth = static_cast<int>(line) % 5 == 0;
                // Below a scale of 0.55 the lines stop getting thinner, so they stay readable on
                // small pictures.
                const double width = (is_fifth ? 3.0 : 1.7) * std::max(_scale, 0.55);
                // At a level of 5.03 and a rise of 0.02 the line is 1.5 pixels away. Level 5 is a
                // thick one, 3 wide on the large map, so 1.5 + 0.5 - 1.5 covers half.
                const double covers = std::clamp(width / 2 + 0.5 - std::abs(level - line) / rise, 0.0, 1.0);
                if (covers > 0)
                    pencil::mix(_picture, x, y, rgb(0x6b4024), covers * (is_fifth ? 0.72 : 0.5));
            }
    }

    // Blocks of narrow fields, each block turned its own way.
    void _paint_fields() {
        constexpr double BLOCK = 0.085;
        constexpr std::array<Colour, 5> CROPS = {rgb(0xd3a24a), rgb(0xb98a3f), rgb(0x8d9a55), rgb(0x9a6f4a),
                                                 rgb(0xc7a55c)};
        const int side = _picture.width();
        for (int y = 0; y < side; y++)
            for (int x = 0; x < side; x++) {
                const Point at = _world(x + 0.5, y + 0.5);
                // Rounded down, not towards zero, or the blocks on both sides of zero would share
                // a number.
                const int i = static_cast<int>(std::floor(at.x / BLOCK)),
                          j = static_cast<int>(std::floor(at.y / BLOCK));
                const Point middle = Point{i + 0.5, j + 0.5} * BLOCK;
                const double angle = speck(i, j, 41) * PI / 2;
                // The pixel as seen from its block, with the block's turn undone, so that its
                // fields stand upright and can be counted in columns and rows.
                const Point turned = (at - middle).turned(-angle);
                // In pixels of the large map a strip is about 23 to 35 wide and 43 to 59 long, the
                // same for a whole block.
                const double wide = 0.011 + 0.006 * speck(i, j, 42), tall = 0.021 + 0.008 * speck(i, j, 43);
                const int column = static_cast<int>(std::floor(turned.x / wide));
                // Each column slides along its length by its own share of a field, so the ends of
                // neighbouring strips don't line up.
                const double down = turned.y + tall * speck(column + 50 * i, j, 44);
                const int line = static_cast<int>(std::floor(down / tall));
                // The middle of the field back in the world: the slide is taken off and the turn
                // applied again. It must mirror the steps above, or pixels of one field would ask
                // about different places.
                const Point center =
                    middle +
                    Point{(column + 0.5) * wide, (line + 0.5) * tall - tall * speck(column + 50 * i, j, 44)}.turned(
                        angle);
                const int key = column * 31 + i * 977, key_down = line * 17 + j * 613;
                // Decided for the field's middle, not for the pixel, so a field is there as a
                // whole or not at all and keeps straight sides. Only the border of its block can
                // cut it.
                if (!_is_field(center, speck(key, key_down, 45)))
                    continue;
                // Distance to the nearest of the four sides, in pixels of the large map.
                const double edge = std::min({turned.x - column * wide, (column + 1) * wide - turned.x,
                                              down - line * tall, (line + 1) * tall - down}) *
                                    LARGE;
                // 4.99 keeps the index at 4 or below even if the chance were a full 1.
                const Colour crop = CROPS[static_cast<size_t>(speck(key, key_down, 46) * 4.99)];
                const double winter = _winter(at);
                // Not quite opaque, so that the relief and contours below still show through.
                pencil::mix(_picture, x, y, crop.mixed(rgb(0xc6d6f2), static_cast<float>(winter * 0.8)), 0.74);
                // The limit grows as the picture shrinks: at a scale of 0.5 it is 2.6 large
                // pixels, which is 1.3 real ones again.
                if (edge < 1.3 / std::max(0.5, _scale))
                    pencil::mix(_picture, x, y, INK, 0.42);
                else if (!_plain && std::fmod(std::abs(turned.x) * LARGE, 5) < 1.4)
                    pencil::mix(_picture, x, y, INK, 0.16);
            }
    }

    // Whether a field lies at this middle. `chance` moves the threshold between 0.26 and 0.42,
    // which frays the edge of the farmland.
    bool _is_field(Point center, double chance) const {
        double near_home = 0;
        // 1 in the middle of a place with houses, falling to 0 at a distance of 0.11; the nearest
        // one counts.
        for (const Value& region : _land.regions().items())
            if (plan_of(region) && region["kind"].view() != "Болота")
                near_home = std::max(near_home, 1 - _middle(region).distance(center) / 0.11);
        // Halfway out from a village, with no 'd' around and average noise, this is 0.21 and too
        // little for a field. A 'd' share of 0.3 adds 0.45 and is enough for whatever chance.
        const double worked =
            _land.share('d', center) * 1.5 + 0.42 * near_home + 0.25 * (patches(center, 0.07, 47) - 0.5);
        return worked > 0.26 + 0.16 * chance && _land.share('f', center) < 0.4 && _land.share('s', center) < 0.35 &&
               _land.river_distance(center) > 0.016;
    }

    // Reeds on marshes.
    void _paint_tufts() {
        if (_plain)
            return;
        _scatter(21, 51, [&](Point at, Point world, double chance) {
            // The marsh's wash starts at a share of 0.45, so the reeds keep a little inside its
            // rim, and off the water.
            if (_land.share('s', world) < 0.5 || _land.river_distance(world) < 0.008)
                return;
            const Colour reed = rgb(0x1f4a44);
            const double tall = (5 + 3 * chance) * _scale;
            _stroke(at - Point{6 * _scale, 0}, at + Point{6 * _scale, 0}, 1.2 * _scale, reed, 0.7);
            for (const double lean : {-0.5, 0.0, 0.5})
                _stroke(at + Point{lean * 5 * _scale, 0}, at + Point{lean * 9 * _scale, -tall}, 1.3 * _scale, reed,
                        0.85);
        });
    }

    // Lines -----------------------------------------------------------------------------------------------------------

    void _paint_river(const Line& river) {
        // From 9 at the first point to 28 at the fortieth and beyond, in pixels of the large map.
        // The line is smoothed with eight points to a stretch, so the river is full-grown after
        // five stretches.
        const auto width = [&](size_t i) { return (9 + 19 * std::min(1.0, static_cast<double>(i) / 40)) * _scale; };
        struct Coat {
            double wider;
            Colour colour;
        };
        const Coat coats[] = {{9, rgb(0x3d5a4a)}, {5, rgb(0x17303f)}, {0, rgb(0x4a84b4)}, {-9, rgb(0x5c97c6)}};
        // One coat runs the whole river before the next begins. Piece by piece, the dark bank of a
        // later piece would cross the water of the one before.
        for (const Coat& coat : coats)
            for (size_t i = 1; i < river.size(); i++) {
                const Point from = _pixel(river[i - 1]), to = _pixel(river[i]);
                const double wide = width(i) + coat.wider * _scale;
                if (wide > 0 && (_is_seen(from, 100 * _scale) || _is_seen(to, 100 * _scale)))
                    _stroke(from, to, wide, coat.colour, coat.wider > 8 ? 0.5 : 1);
            }
        // Waves run along the banks.
        for (size_t i = 2; i < river.size() && !_plain; i += 2) {
            // The direction is taken in the world but used in pixels, which works because `_pixel`
            // only shifts and scales evenly. `aside` has length 1, so 0.3 of the width lies well
            // between middle and bank.
            const Point way = (river[i] - river[i - 2]).direction(), aside{-way.y, way.x};
            for (const double bank : {-0.3, 0.3})
                if (_is_seen(_pixel(river[i]), 0))
                    _stroke(_pixel(river[i - 2]) + aside * bank * width(i), _pixel(river[i]) + aside * bank * width(i),
                            1.4 * _scale, rgb(0x2c5f8c), 0.8);
        }
        for (size_t i = 6; i < river.size(); i += 9)
            _paint_brook(river, i);
    }

    // Down from the hills into the river.
    void _paint_brook(const Line& river, size_t mouth) {
        const Point way = (river[mouth] - river[mouth - 1]).direction();
        // The side hangs on the mouth's index and the river's first point, so neighbouring sectors
        // draw the same brook, while two rivers differ.
        const double side = speck(static_cast<int>(mouth), static_cast<int>(river[0].x * 100), 61) < 0.5 ? -1 : 1;
        std::vector<Point> bed = {river[mouth]};
        Point ahead = Point{-way.y, way.x} * side;
        for (int i = 0; i < 5; i++) {
            // Turns by at most 0.45 radians either way at each step. A step is about 41 pixels on
            // the large map, so a brook is some 205 long.
            ahead = ahead.turned((speck(static_cast<int>(mouth), i, 62) - 0.5) * 0.9);
            bed.push_back(bed.back() + ahead * 0.02);
        }
        const Line brook = atlas::smooth(bed);
        for (size_t i = 1; i < brook.size(); i++)
            if (_is_seen(_pixel(brook[i]), 10))
                _stroke(_pixel(brook[i - 1]), _pixel(brook[i]),
                        (4 - 2.6 * static_cast<double>(i) / static_cast<double>(brook.size())) * _scale, rgb(0x35709f),
                        0.9);
    }

    void _paint_railway() {
        const Line& rails = _land.railway();
        _stroke(rails, 2.6 * std::max(_scale, 0.5), INK, 0.75);
        // How far into the current piece the next tie stands. What is left over carries into the
        // next piece, which keeps the ties evenly spaced across bends: in a piece of 30 pixels
        // they stand at 0, 12 and 24, and the next one 6 into the following piece.
        double gone = 0;
        for (size_t i = 1; i < rails.size(); i++) {
            const Point from = _pixel(rails[i - 1]), to = _pixel(rails[i]), way = (to - from).direction();
            for (; gone < from.distance(to); gone += 12 * _scale)
                if (const Point tie = from + way * gone; _is_seen(tie, 10) && !_plain)
                    _stroke(tie + Point{-way.y, way.x} * 4 * _scale, tie - Point{-way.y, way.x} * 4 * _scale,
                            1.6 * _scale, INK, 0.7);
            gone -= from.distance(to);
        }
    }

    // Things ----------------------------------------------------------------------------------------------------------

    // Calls for places all over the sheet, one in each cell of that many pixels, from the back to the front.
    template <class Put>
    void _scatter(double step, uint32_t seed, Put put) {
        // The cell's size in the world. Dividing out the scale leaves the `signs` factor, so signs
        // drawn twice as large also stand twice as far apart.
        const double cell = step / LARGE * (_signs / _scale);
        // Starts 0.02 before the sheet, and the count below reaches about as far past its other
        // side, for things that stand outside and reach in.
        const int left = static_cast<int>(std::floor((_origin.x - 0.02) / cell)),
                  top = static_cast<int>(std::floor((_origin.y - 0.02) / cell));
        const int count = static_cast<int>(1.04 / cell) + 1;
        for (int row = top; row < top + count; row++)
            for (int column = left; column < left + count; column++) {
                // Keeps to the middle 0.7 of the cell, so neighbours don't stand on top of each
                // other yet no grid shows.
                const Point world = Point{column + 0.15 + 0.7 * speck(column, row, seed),
                                          row + 0.15 + 0.7 * speck(column, row, seed + 1)} *
                                    cell;
                put(_pixel(world), world, speck(column, row, seed + 2));
            }
    }

    void _paint_woods() {
        _scatter(13, 71, [&](Point at, Point world, double chance) {
            const double wood = _land.share('f', world);
            // In a wood the trees thicken inwards: at a share of 0.5 about two cells in three have
            // one, at 1 every cell. In the open it is 1.2 in a hundred, and up to about 3 where
            // the noise is high.
            const bool stands = wood > 0.47 ? chance < 0.35 + 0.65 * wood
                                            : chance < 0.012 + 0.05 * std::max(0.0, patches(world, 0.05, 74) - 0.6);
            if (!stands || _land.river_distance(world) < 0.011 || _is_built(world))
                return;
            const double size =
                (10 + 5 * speck(static_cast<int>(world.x * 9999), static_cast<int>(world.y * 9999), 75)) * _signs;
            const double grove = patches(world, 0.045, 76), winter = _winter(world);
            // Leaves stand in groves with firs among them.
            if (grove + 0.5 * chance < 0.86)
                _fir(at, size, winter);
            else
                _crown(at, size * 0.8,
                       speck(static_cast<int>(world.x * 7777), static_cast<int>(world.y * 7777), 77) < 0.55 &&
                           winter < 0.5,
                       winter);
        });
    }

    // Laid from the bottom up: a shadow to the lower right, a dark outline slightly larger than
    // the tree, then its two halves.
    void _fir(Point foot, double size, double winter) {
        const double half = size * 0.42;
        _fill({foot + Point{-half, 1}, foot + Point{half + size * 0.35, size * 0.12},
               foot + Point{size * 0.4, -size * 0.1}},
              rgb(0x24362c));
        const Point top = foot - Point{0, size * 1.15};
        _fill(
            {top - Point{0, 1.2 * _signs}, foot + Point{half + 1.1 * _signs, 1}, foot + Point{-half - 1.1 * _signs, 1}},
            rgb(0x14231c));
        // The right half is turned from the light and stays green in winter; snow whitens the left
        // one alone.
        _fill({top, foot + Point{half, 0}, foot}, rgb(0x1f4a35));
        _fill({top, foot, foot - Point{half, 0}},
              rgb(0x2f6a48).mixed(rgb(0xdbe7ff), static_cast<float>(0.75 * winter)));
    }

    // Shadow, outline, dark leaves and a lighter spot towards the light. Golden leaves take no
    // snow, which is why `_paint_woods` asks for them only where winter is below a half.
    void _crown(Point foot, double size, bool golden, double winter) {
        const Colour leaves =
            golden ? rgb(0xc98a2c) : rgb(0x3d6b3c).mixed(rgb(0xb9c9de), static_cast<float>(0.7 * winter));
        const Point middle = foot - Point{0, size * 0.5};
        pencil::oval(_picture, middle + Point{size * 0.2, size * 0.28}, size * 0.62, size * 0.5, pixel(rgb(0x24362c)));
        pencil::oval(_picture, middle, size * 0.56 + 1.1 * _signs, size * 0.56 + 1.1 * _signs, pixel(rgb(0x16231a)));
        pencil::oval(_picture, middle, size * 0.56, size * 0.56, pixel(leaves.darkened(0.25f)));
        pencil::oval(_picture, middle - Point{size * 0.12, size * 0.14}, size * 0.36, size * 0.34, pixel(leaves));
    }

    // Places ----------------------------------------------------------------------------------------------------------

    static Point _middle(const Value& region) { return {region["center"][0].real(), region["center"][1].real()}; }

    // True within 0.036 of a place with houses, about 74 pixels of the large map. Trees and height
    // marks keep out of there.
    bool _is_built(Point at) const {
        return std::ranges::any_of(_land.regions().items(), [&](const Value& region) {
            return plan_of(region) && _middle(region).distance(at) < 0.036;
        });
    }

    void _paint_region(const Value& region) {
        const Point at = _pixel(_middle(region));
        if (!_is_seen(at, 120 * _scale))
            return;
        const std::string_view kind = region["kind"].view();
        // Asked first, so a region with a tower shows the tower whatever its kind, and no houses.
        if (region["radio_tower"].boolean())
            _pylon(at);
        else if (kind == "Родник")
            _disc(at, rgb(0x2d6cae));
        else if (kind == "Заправка")
            _disc(at, rgb(0xe0932e));
        else if (const Plan* plan = plan_of(region))
            _settle(region, at, *plan);
    }

    // Houses along lanes that cross one street.
    void _settle(const Value& region, Point middle, const Plan& plan) {
        // Taken from the place's position, so that it is built the same way on each sheet that
        // shows it.
        const int seed = static_cast<int>(std::lround(_middle(region).x * 1000));
        const double angle = (speck(seed, 1, 81) - 0.5) * 1.6;
        // From the place's own upright plan, with its middle at zero, to pixels of the sheet.
        const auto at = [&](double x, double y) { return middle + Point{x, y}.turned(angle) * _signs; };
        constexpr double LANE = 27, HOUSE = 16;
        // Half the depth of the lanes: five of them stand at -54, -27, 0, 27 and 54.
        const double tall = (plan.lanes - 1) * LANE / 2;
        // No two lanes are alike: each reaches as far as it was built, and bends a little.
        const auto reach = [&](int lane, int side) {
            // Houses on one side of a lane, from 0.45 of the plan's number up to all of it: of 4
            // between 2 and 4.
            return static_cast<int>(std::lround(plan.houses * (0.45 + 0.55 * speck(seed + lane, side, 85))));
        };
        // Paving and houses both go through here, so the houses follow the bends of their lane.
        const auto along = [&](int lane, double x) {
            return at(x, lane * LANE - tall + 5 * std::sin(x / 34 + speck(seed + lane, 0, 86) * TAU));
        };
        std::vector<std::pair<Point, Point>> paved = {{at(0, -tall - 12), at(0, tall + 12)}};
        for (int lane = 0; lane < plan.lanes; lane++)
            for (double x = -(reach(lane, -1) + 0.4) * HOUSE; x < (reach(lane, 1) + 0.4) * HOUSE; x += HOUSE / 2)
                paved.emplace_back(along(lane, x), along(lane, x + HOUSE / 2));
        // Ink under everything first and the light surface over it afterwards, so that no dark
        // edge crosses a junction.
        for (const auto& [from, to] : paved)
            _stroke(from, to, 6.5 * _signs, INK);
        for (const auto& [from, to] : paved)
            _stroke(from, to, 4.2 * _signs, rgb(0xcaa766));
        for (int lane = 0; lane < plan.lanes; lane++)
            for (int house = -reach(lane, -1); house <= reach(lane, 1); house++) {
                const double x = (house + 0.3 * (speck(seed + lane, house, 83) - 0.5)) * HOUSE;
                // House 0 would stand on the street. Of the others about one in seven is left out,
                // which makes gaps.
                if (house != 0 && speck(seed + lane, house, 82) < 0.86)
                    _house(along(lane, x) - Point{0, 9 + 3 * speck(seed + lane, house, 87)}.turned(angle) * _signs,
                           angle + (speck(seed + lane, house, 88) - 0.5) * 0.3,
                           plan.roofs[static_cast<size_t>(speck(seed + lane, house, 84) * 2.99)], plan.ruined);
            }
    }

    // `middle` is in pixels, the sizes inside are plan units that `corner` turns and scales. The
    // first block is the shadow, the second the outline.
    void _house(Point middle, double angle, const Colour& roof, bool ruined) {
        const auto corner = [&](double x, double y) { return middle + Point{x, y}.turned(angle) * _signs; };
        const auto block = [&](double left, double top, double right, double bottom) {
            return std::vector{corner(left, top), corner(right, top), corner(right, bottom), corner(left, bottom)};
        };
        _fill(block(-5, -3, 8.5, 7), rgb(0x2b2a20));
        _fill(block(-7, -5.5, 7, 5.5), INK);
        // A ruin is a ring of wall around a dark floor. It leaves before a window is noted, so it
        // stays dark at night.
        if (ruined) {
            _fill(block(-5.6, -4.1, 5.6, 4.1), roof.lightened(0.1f));
            _fill(block(-3.6, -2.1, 3.6, 3.1), rgb(0x3a3024));
            return;
        }
        _fill(block(-5.8, -4.3, 5.8, 0), roof.lightened(0.2f));
        _fill(block(-5.8, 0, 5.8, 4.3), roof);
        _windows.push_back(middle);
    }

    void _pylon(Point foot) {
        const double tall = 40 * _signs, half = 11 * _signs;
        // The whole pylon twice: first broad and pale, then narrow and dark, so it stands out from
        // any ground.
        for (const auto& [width, colour] : {std::pair{8.0, rgb(0xf1e9d2)}, {3.6, rgb(0x15110d)}}) {
            _stroke(foot - Point{half, 0}, foot - Point{0, tall}, width * _signs, colour);
            _stroke(foot + Point{half, 0}, foot - Point{0, tall}, width * _signs, colour);
            // At 0.3 of the height the legs have come in to 0.7 of their spread, so the bar ends
            // right on them.
            _stroke(foot - Point{half * 0.7, tall * 0.3}, foot + Point{half * 0.7, -tall * 0.3}, width * _signs * 0.8,
                    colour);
        }
        for (const double aside : {-15.0, -8.0, 8.0, 15.0})
            _stroke(foot + Point{aside * _signs, -tall - 4 * _signs},
                    foot + Point{aside * _signs * 1.05, -tall + 4 * _signs}, 2.4 * _signs, rgb(0xd9532b));
    }

    void _disc(Point at, const Colour& colour) {
        pencil::oval(_picture, at, 13 * _signs, 13 * _signs, pixel(INK));
        pencil::oval(_picture, at, 11.5 * _signs, 11.5 * _signs, pixel(rgb(0xf1e9d2)));
        pencil::oval(_picture, at, 8.5 * _signs, 8.5 * _signs, pixel(colour));
    }

    // "▲ 340" on the highest hills.
    void _paint_heights() {
        if (_plain)
            return;
        _scatter(280, 91, [&](Point at, Point world, double) {
            // The place is a random one in its cell, not a summit, so high ground may well go
            // without a mark.
            if (_land.height(world) < 0.72 || _is_built(world) || _land.share('f', world) > 0.4)
                return;
            _fill({at - Point{0, 6 * _scale}, at + Point{6, 5} * _scale, at + Point{-6, 5} * _scale}, INK);
            // The limit above makes 302 the lowest number shown, and 420 is the highest possible.
            _number(at + Point{11, -5} * _scale, static_cast<int>(_land.height(world) * 420));
        });
    }

    // For numbers from zero up: a minus sign would point outside the table. `place` is the upper
    // left corner.
    void _number(Point place, int number) {
        // Three columns of five rows for each digit.
        constexpr std::array<int, 10> DIGITS = {075557, 026227, 071747, 071717, 055711,
                                                074717, 074757, 071111, 075757, 075717};
        const int dot = std::max(1, static_cast<int>(std::lround(2 * _scale)));
        for (const char digit : std::to_string(number)) {
            for (int i = 0; i < 15; i++)
                if (DIGITS[static_cast<size_t>(digit - '0')] >> (14 - i) & 1)
                    _picture.fill(
                        {static_cast<int>(place.x) + i % 3 * dot, static_cast<int>(place.y) + i / 3 * dot, dot, dot},
                        pixel(INK));
            // Three columns and one empty one.
            place.x += 4 * dot;
        }
    }

    // Paper -----------------------------------------------------------------------------------------------------------

    // Grain, a fold where sheets meet, and stronger colours.
    void _wear() {
        const int side = _picture.width();
        for (int y = 0; y < side; y++)
            for (int x = 0; x < side; x++) {
                const Point at = _world(x + 0.5, y + 0.5);
                const double grain = (speck(x, y, 95) - 0.5) * 0.035 + (patches(at, 0.006, 96) - 0.5) * 0.05;
                // Distance from the nearest rim, with 1 at 10 pixels of the large map. The fold
                // fades out there.
                const double edge = std::min({x, y, side - 1 - x, side - 1 - y}) / (10 * _scale);
                // Light at the left and top rims, dark at the right and bottom ones. Where two
                // sheets meet, a dark edge lies against a light one and looks like a crease.
                const double fold =
                    edge < 1
                        ? (std::min(x, y) < side / 2 && std::min(x, y) / (10 * _scale) < 1 ? 0.07 : -0.1) * (1 - edge)
                        : 0;
                const Colour worn = colour(_picture.at(x, y)).saturated(1.16f);
                const auto strong = [&](float value) {
                    // Contrast is stretched around the middle, so 0.7 becomes 0.74 before grain
                    // and fold are added. The clamp catches what leaves the range.
                    return std::clamp(static_cast<float>((value - 0.5) * 1.2 + 0.5 + grain + fold), 0.0f, 1.0f);
                };
                _picture.set(x, y, pixel({strong(worn.r), strong(worn.g), strong(worn.b), 1}));
            }
    }

    void _darken() {
        for (int y = 0; y < _picture.height(); y++)
            for (int x = 0; x < _picture.width(); x++)
                _picture.set(x, y, pixel(colour(_picture.at(x, y)) * Colour{0.5f, 0.62f, 0.9f, 1}));
        for (const Point window : _windows)
            if (speck(static_cast<int>(window.x), static_cast<int>(window.y), 97) < 0.5)
                _light(window);
    }

    // A glow that falls off evenly from 0.62 at the window to nothing at 22 units, with a bright
    // dot set on top of it.
    void _light(Point window) {
        const double reach = 22 * _signs;
        for (int y = static_cast<int>(window.y - reach); y <= window.y + reach; y++)
            for (int x = static_cast<int>(window.x - reach); x <= window.x + reach; x++) {
                const double near = 1 - window.distance({x + 0.5, y + 0.5}) / reach;
                if (near > 0)
                    pencil::mix(_picture, x, y, rgb(0xf2a94a), 0.62 * near);
            }
        const int dot = std::max(1, static_cast<int>(3 * _signs));
        _picture.fill({static_cast<int>(window.x), static_cast<int>(window.y), dot, dot}, pixel(rgb(0xffdf96)));
    }

    // Cuts off the lowest strip and makes it see-through where snow still lies, so it can be put
    // over the winter picture.
    Image _thawed() const {
        const int side = _picture.width(), height = static_cast<int>(_row["thaw"].real() * side);
        Image strip = _picture.part({0, side - height, side, height});
        for (int y = 0; y < height; y++)
            for (int x = 0; x < side; x++) {
                const Point at = _world(x, side - height + y);
                const double lies = 0.6 * patches(at, 0.03, 23) + 0.4 * patches(at, 0.011, 24);
                // The noise needed falls from 0.95 at the strip's top to 0.33 at its bottom, so
                // the snow breaks up towards the south. With noise of 0.5 the ground starts to
                // show at about 0.73 of the way down.
                const double gone = std::clamp((lies - 0.95 + 0.62 * y / height) / 0.03, 0.0, 1.0);
                Pixel own = strip.at(x, y);
                own.a = static_cast<uint8_t>(std::lround(255 * gone));
                strip.set(x, y, own);
            }
        return strip;
    }

    // A reference: the row must outlive the sheet.
    const Value& _row;
    const Land _land;
    Point _origin;
    Image _picture;
    double _scale = 1;
    // As `_scale`, for whatever stands on the land.
    double _signs = 1;
    bool _plain = false;
    std::vector<float> _heights;
    // Middles of the houses that aren't ruined, in pixels. Filled by `_house`, read by `_darken`.
    std::vector<Point> _windows;
};

std::string make_atlas(const Value& row, Materials& materials) {
    const Image sheet = Sheet(row, materials).painted();
    // The strip is written as it is, since its alpha fades in fine steps. The other sheets are
    // opaque and get by with 200 colours.
    return row.has("thaw") ? sheet.png() : few_colours(sheet, 200);
}

const Brush atlas_brush("atlas", make_atlas);

}
