// Fences, seen from their front and repeated without a seam; gaps are open. Also leaves of gates and raised booms.
//   size     [width, height] (256, 128)
//   of       "boards"  upright ones: `piece` [wide, apart], `top` "point", "round" or "flat", `uneven` pixels
//            "wattle"  woven rods;  "mesh"  wires crossing every `piece` pixels;  "strands"  barbed wires
//            "rhombs"  cast concrete;  "sheets"  of tin in several colours;  "stripes"  of a boom
//   in       materials, mixed from piece to piece
//   rails    [y, …] what boards are nailed to, or frames of mesh;  rail  their material
//   posts    how far apart; 0: none;  post  their material
//   frame    a rim as wide all around, as leaves of gates have;  brace  true: from corner to corner
//   sign     "star" or "sun", of the material `sign_in`; `sign_size` (0.24) of the picture
//   seed     another one of the same kind
#include <algorithm>
#include <cmath>

#include "Platform/Core/number.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/palette.h"
#include "Tools/Art/pencil.h"

namespace {

// Paints one kind of fence in layers on a picture that starts out empty, so whatever no layer
// touches remains a gap. The constructor gathers the materials, and made() then lays rails, the
// fence itself, posts, frame and sign over each other. Most layers go through _set, which wraps
// sideways, and take their variation from the seed, so one row gives one fence.
class Fence {
public:
    Fence(const Value& row, Materials& materials)
        : _row(row),
          _materials(materials),
          _width(static_cast<int>(row["size"][0].whole(256))),
          _height(static_cast<int>(row["size"][1].whole(128))),
          _seed(static_cast<uint32_t>(row["seed"].whole(1))),
          _picture(_width, _height) {
        for (const Value& name : row["in"].items())
            _ramps.push_back(&ramp(name.text(), materials));
        // _piece divides by the number of ramps, so there must be at least one.
        if (_ramps.empty())
            throw Fault("a fence needs materials");
    }

    // The order of the calls is what lies in front of what. Mesh comes before the rails, which
    // cover it as a frame; the other kinds come after them and hide them. Posts, frame and sign go
    // on top.
    Image made() {
        const std::string of = _row["of"].text("boards");
        if (of == "mesh")
            _add_mesh();
        // Boards within a frame get no rails of their own, since _add_frame lays its bars over
        // them and reads the first rail as its upper edge.
        if (of != "boards" || _row["frame"].whole() == 0)
            _add_rails();
        if (of == "boards")
            _add_boards();
        else if (of == "wattle")
            _add_wattle();
        else if (of == "strands")
            _add_strands();
        else if (of == "rhombs")
            _add_rhombs();
        else if (of == "sheets")
            _add_sheets();
        else if (of == "stripes")
            _add_stripes();
        else if (of != "mesh")
            throw Fault("nothing is known of fences of \"" + of + "\"");
        _add_posts();
        _add_frame();
        _add_sign();
        return _picture;
    }

private:
    // Picks a material by number and seed alone, so pixels of one piece agree without anything
    // being stored. A speck of 0.5 gives 498, and with three materials 498 % 3 is 0, the first.
    const Ramp& _piece(int number) const {
        return *_ramps[static_cast<size_t>(speck(number, 3, _seed) * 997) % _ramps.size()];
    }
    // The remainder of a negative number is negative in C++, hence the second one: -3 in a width
    // of 256 becomes 253. What leaves on one side comes back on the other, which hides the seam.
    // Rows are not wrapped.
    void _set(int x, int y, Pixel own) { _picture.set((x % _width + _width) % _width, y, own); }

    // A bar of wood or iron: light on its upper left edges.
    void _bar(const Area& bar, const Ramp& of, double light) {
        // The longer side decides which way the grain runs and which edges are lit and shaded: top
        // and bottom of a lying bar, left and right of an upright one.
        const bool lies = bar.width > bar.height;
        const Patches grain = lies ? Patches{30, 2, 64, 64, _seed + 9} : Patches{2, 30, 64, 64, _seed + 9};
        for (int y = bar.y; y < bar.y + bar.height; y++)
            for (int x = bar.x; x < bar.x + bar.width; x++) {
                double own = light + (grain.at(x, y) - 0.5) * 0.4;
                if (lies ? y == bar.y : x == bar.x)
                    own += 0.22;
                if (lies ? y == bar.y + bar.height - 1 : x == bar.x + bar.width - 1)
                    own -= 0.3;
                _set(x, y, of.tone(own));
            }
    }

    void _add_rails() {
        const Ramp& of = ramp(_row["rail"].text("#6b5b45"), _materials);
        for (const Value& rail : _row["rails"].items())
            _bar({0, static_cast<int>(rail.whole()), _width, std::max(3, _height / 20)}, of, 0.38);
    }

    void _add_boards() {
        const double wide = _row["piece"][0].real(14);
        // Fits a whole number of boards into the width, so that the pattern repeats. At 256 pixels
        // and 15 apart that is 17 boards, about 15.06 apart.
        const int count = std::max(1, static_cast<int>(std::lround(_width / _row["piece"][1].real(15))));
        const std::string top = _row["top"].text("flat");
        const double uneven = _row["uneven"].real(3);
        const Patches grain = {3, 34, 64, 16, _seed + 4};
        for (int i = 0; i < count; i++) {
            const double left = static_cast<double>(_width) * i / count + 0.5, middle = left + wide / 2;
            const double own_top = 1 + speck(i, 1, _seed) * uneven, tone = (speck(i, 2, _seed) - 0.5) * 0.3;
            // At most a quarter of the unevenness to either side, rounded to whole pixels.
            const int lean = static_cast<int>(std::lround((speck(i, 5, _seed) - 0.5) * uneven * 0.5));
            const Ramp& of = _piece(i);
            for (int y = 0; y < _height; y++) {
                // The full lean applies at the top and none at the foot. A lean of 4 on a height
                // of 128 moves row 0 by 4, row 32 by 3 and row 64 by 2.
                const int shift = lean * (_height - y) / _height;
                for (int x = static_cast<int>(left); x < left + wide; x++) {
                    // 0 in the middle of the board and 1 at its sides. It can come out slightly
                    // above 1, because the first column is rounded down; the round top therefore
                    // guards its square root against a negative number.
                    const double off = std::abs(x + 0.5 - middle) / (wide / 2);
                    // How much lower the board begins at this column. At the sides of a board 14
                    // wide, a point cuts off 7.7 pixels and a round top 8.4.
                    const double cut = top == "point"   ? off * wide * 0.55
                                       : top == "round" ? (1 - std::sqrt(std::max(0.0, 1 - off * off))) * wide * 0.6
                                                        : 0;
                    if (y < own_top + cut)
                        continue;
                    // Moving the grain by 37 rows for each board keeps neighbours from showing the
                    // same streaks.
                    double light = 0.56 + tone + (grain.at(x, y + i * 37) - 0.5) * 0.5;
                    if (x < left + 1)
                        light += 0.2;
                    if (x >= left + wide - 1.5)
                        light -= 0.3;
                    if (y < own_top + cut + 1.5)
                        light += 0.2;
                    // Wet from below, and where rails throw their shade.
                    light -= std::max(0.0, (y - _height * 0.82) / _height) * 1.6;
                    _set(x + shift, y, of.tone(light));
                }
            }
            // Nails come after the board so they lie on it, and follow its lean. At a height of
            // 128 they sit 3 pixels below the top of a rail 6 high, which is its middle.
            for (const Value& rail : _row["rails"].items()) {
                const int nail = static_cast<int>(rail.whole()) + _height / 40;
                _set(static_cast<int>(middle) + lean * (_height - nail) / _height, nail,
                     ramp("iron", _materials).tone(0.1));
            }
        }
    }

    void _add_wattle() {
        const int stakes = std::max(2, _width / 32);
        const double rod = _row["piece"][0].real(5);
        for (int row = 0; row * rod < _height - 8; row++)
            for (int x = 0; x < _width; x++) {
                // One gap between stakes is half a wave, and every other row is shifted by another
                // half. Where one rod bows down the next bows up, which makes them look woven.
                const double phase = (static_cast<double>(x) * stakes / _width + row % 2) * PI;
                const double bow = std::sin(phase), top = 6 + row * rod + bow * 0.8 + speck(row, 7, _seed) * 1.5;
                // The material may change every 90 pixels along a row, as if several rods were
                // laid end to end.
                const Ramp& of = _piece(row * 7 + x / 90);
                for (int down = 0; down < static_cast<int>(rod); down++)
                    if (speck(x / 3, row, _seed + 8) > 0.03)
                        _set(x, static_cast<int>(top) + down,
                             of.tone(0.5 + bow * 0.24 - down * 0.14 + (speck(x / 6, row, _seed) - 0.5) * 0.2));
            }
        // Stakes are drawn over the finished rods. Adding 50 to the number gives them a choice of
        // material apart from that of the first rows.
        for (int i = 0; i < stakes; i++)
            _bar({i * _width / stakes + 12, static_cast<int>(speck(i, 1, _seed) * 6), 5, _height}, _piece(i + 50),
                 0.42);
    }

    void _add_mesh() {
        const int apart = static_cast<int>(_row["piece"][0].whole(8));
        const int top = static_cast<int>(_row["rails"][0].whole());
        // Sums and differences of x and y that divide evenly by the spacing give the two slanting
        // sets of wires. The difference may be negative, so it is brought back into range: -3 with
        // a spacing of 8 becomes 5. Above the first rail nothing is drawn.
        for (int y = top; y < _height; y++)
            for (int x = 0; x < _width; x++)
                if ((x + y) % apart == 0 || ((x - y) % apart + apart) % apart == 0)
                    _set(x, y, _piece(x / 40).tone(0.62 + (speck(x / 4, y / 4, _seed) - 0.5) * 0.5));
    }

    void _add_strands() {
        // For this kind the first number of the piece is how many wires there are, not a size in
        // pixels.
        const int count = static_cast<int>(_row["piece"][0].whole(5));
        for (int i = 0; i < count; i++) {
            // Spreads the wires evenly between 6 pixels from the top and 6 from the bottom: five
            // on a height of 128 lie at 6, 35, 64, 93 and 122. The lower bound of 1 avoids
            // dividing by zero for a single wire.
            const int y = 6 + i * (_height - 12) / std::max(1, count - 1);
            for (int x = 0; x < _width; x++) {
                // One whole wave over the width, so both ends meet when the picture repeats.
                const int sag = static_cast<int>(std::lround(std::sin(x * 2 * PI / _width) * 1.4));
                // Light and dark pixels by turns look like two twisted wires.
                const Pixel wire = _piece(i).tone(x % 2 == 0 ? 0.5 : 0.25);
                _set(x, y + sag, wire);
                _set(x, y + sag + 1, wire);
                // Barbs sit 16 pixels apart and move by 7 from wire to wire, so they do not line
                // up. Halving drops the fraction, so the two strokes form a narrow cross, three
                // pixels wide and seven high.
                if ((x + i * 7) % 16 == 0)
                    for (int barb = -3; barb <= 3; barb++) {
                        _set(x + barb / 2, y + sag + barb, _piece(i).tone(0.6));
                        _set(x - barb / 2, y + sag + barb, _piece(i).tone(0.6));
                    }
            }
        }
    }

    void _add_rhombs() {
        const double wide = _row["piece"][0].real(32), high = _row["piece"][1].real(32);
        const Patches rain = {3, 60, 64, 8, _seed + 2}, stains = {30, 30, 8, 8, _seed + 3};
        for (int y = 0; y < _height; y++)
            for (int x = 0; x < _width; x++) {
                // Position within the cell, from -0.5 to just under 0.5, with 0 at the tip of the
                // pyramid. The greater of the two distances tells which of the four faces a pixel
                // belongs to.
                const double across = x / wide - std::floor(x / wide) - 0.5,
                             down = y / high - std::floor(y / high) - 0.5;
                // Each stands out as a flat pyramid: lit above and on the left.
                double light = 0.5;
                // Leaves a flat rim above and below: on a height of 128, rows 11 to 117 carry the
                // pattern.
                const bool inner = y > _height * 0.08 && y < _height * 0.92;
                if (inner)
                    light +=
                        (std::abs(across) > std::abs(down) ? (across < 0 ? 0.12 : -0.14) : (down < 0 ? 0.2 : -0.22));
                else
                    light += y < _height / 2 ? 0.12 : -0.1;
                // Two slabs make up the width. Each starts with a dark joint of 2 pixels and a
                // plain post of 6, and both replace the light worked out so far; stains and damp
                // are still taken off afterwards.
                if (x % (_width / 2) < 2)
                    light = 0.08;
                else if (x % (_width / 2) < 8)
                    light = 0.62;
                light -= std::max(0.0, rain.at(x, y) - 0.55) * 0.9 + std::max(0.0, stains.at(x, y) - 0.55) * 0.7;
                light -= std::max(0.0, static_cast<double>(y) / _height - 0.86) * 1.6;
                _set(x, y, _piece(0).tone(light + (speck(x, y, _seed) - 0.5) * 0.1));
            }
    }

    void _add_sheets() {
        const int wide = static_cast<int>(_row["piece"][0].whole(40)),
                  high = static_cast<int>(_row["piece"][1].whole(64));
        const Patches rust = {14, 18, 32, 32, _seed + 6};
        for (int y = 0; y < _height; y++)
            for (int x = 0; x < _width; x++) {
                // Moving on by 5 for each row gives a sheet another number than the one above it,
                // so tone and material can differ.
                const int number = x / wide + y / high * 5;
                // The cosine repeats about every 7.9 pixels and gives the tin its corrugation.
                double light = 0.52 + (speck(number, 4, _seed) - 0.5) * 0.24 + std::cos(x * 0.8) * 0.07;
                if (x % wide == 0 || y % high == 0)
                    light += 0.22;
                if (x % wide == wide - 1 || y % high == high - 1)
                    light -= 0.35;
                // Rust spreads towards the ground: the noise must exceed 0.86 at the top but only
                // about 0.66 at the bottom.
                const bool rusty = rust.at(x, y) + static_cast<double>(y) / _height * 0.2 > 0.86;
                _set(x, y, (rusty ? ramp("rust", _materials) : _piece(number)).tone(light));
            }
    }

    void _add_stripes() {
        const int wide = static_cast<int>(_row["piece"][0].whole(16));
        // Takes the materials strictly in turn, not by chance as _piece does, and darkens from
        // 0.75 at the top to about 0.25 at the bottom, as if the boom were rounded.
        for (int y = 0; y < _height; y++)
            for (int x = 0; x < _width; x++)
                _set(x, y, _ramps[static_cast<size_t>(x / wide) % _ramps.size()]->tone(0.75 - 0.5 * y / _height));
    }

    void _add_posts() {
        const int apart = static_cast<int>(_row["posts"].whole());
        // A spacing of zero would also keep the loop below from moving on, so this check has to
        // stay ahead of it.
        if (apart <= 0)
            return;
        const Ramp& of = ramp(_row["post"].text("#6b5b45"), _materials);
        for (int x = 0; x < _width; x += apart)
            _bar({x + 2, 0, std::max(4, _height / 18), _height}, of, 0.45);
    }

    void _add_frame() {
        const int rim = static_cast<int>(_row["frame"].whole());
        if (rim == 0)
            return;
        const Ramp& of = ramp(_row["rail"].text("#6b5b45"), _materials);
        const int top = static_cast<int>(_row["rails"][0].whole());
        // The brace rises from the lower left to the upper right. It is drawn before the four
        // bars, which cover its ends.
        if (_row["brace"].boolean())
            for (int x = 0; x < _width; x++)
                for (int down = 0; down < rim; down++)
                    _set(x, _height - 1 - rim - (_height - top - 2 * rim) * x / _width + down - rim / 2,
                         of.tone(down == 0         ? 0.75
                                 : down == rim - 1 ? 0.15
                                                   : 0.48));
        // The upright bars come last and so run over the corners. The lower bar lies two pixels
        // above the edge, while the uprights go down to it.
        _bar({0, top, _width, rim}, of, 0.5);
        _bar({0, _height - rim - 2, _width, rim}, of, 0.42);
        _bar({0, top, rim, _height - top}, of, 0.52);
        _bar({_width - rim, top, rim, _height - top}, of, 0.46);
    }

    void _add_sign() {
        const std::string sign = _row["sign"].text();
        if (sign.empty())
            return;
        const Ramp& of = ramp(_row["sign_in"].text("red_paint"), _materials);
        const Point middle{_width / 2.0, _height * 0.47};
        const double size = std::min(_width, _height) * _row["sign_size"].real(0.24);
        // Any other name that is given draws the sun.
        if (sign == "star")
            return _add_star(middle, size, of);
        // Rays from a corner to all sides, as welders like them.
        for (int ray = 0; ray < 9; ray++) {
            // Nine rays, 11.25 degrees apart, span a quarter circle.
            const Point way = Point{1, 0}.turned(-ray * PI / 16);
            pencil::line(_picture, {6, _height - 8.0}, Point{6, _height - 8.0} + way * (_width * 1.3), 2.2,
                         of.tone(ray % 2 == 0 ? 0.7 : 0.5));
        }
        // Drawn after the rays to cover the point where they meet. The pencil paints straight into
        // the picture, without the wrapping of _set.
        pencil::oval(_picture, {6, _height - 8.0}, size, size, of.tone(0.66));
    }

    void _add_star(Point middle, double size, const Ramp& of) {
        // A whole step is a fifth of a turn and leads to a tip; half a step leads to the notch
        // beside it, at 0.42 of the size. Two triangles share the line from the middle to the tip,
        // so ten make the star.
        for (int point = 0; point < 5; point++) {
            const auto corner = [&](double step, double away) {
                return middle + Point{0, -away}.turned(step * 2 * PI / 5);
            };
            // Each ray has a light and a dark side.
            pencil::polygon(_picture, {middle, corner(point, size), corner(point + 0.5, size * 0.42)}, of.tone(0.4));
            pencil::polygon(_picture, {middle, corner(point, size), corner(point - 0.5, size * 0.42)}, of.tone(0.75));
        }
    }

    const Value& _row;
    Materials& _materials;
    int _width, _height;
    // The layers add different small numbers to it, so that grain, rust and stains do not repeat
    // each other's pattern.
    uint32_t _seed;
    // Points at ramps held elsewhere, which must stay in place as long as the fence is being
    // painted.
    std::vector<const Ramp*> _ramps;
    Image _picture;
};

Image paint_fence(const Value& row, Materials& materials) {
    return Fence(row, materials).made();
}

const Brush fence("fence", paint_fence);

}
