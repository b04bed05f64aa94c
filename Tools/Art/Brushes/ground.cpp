// Soil, paving and whatever lies on them, seen from above and repeated without a seam.
//   side     in pixels (128)
//   skin     as in surface.h
//   things   [[kind, count, materials, size …], …], the later over the earlier:
//              blades  of grass, so long    tufts   of them, so wide, so long
//              leaves  and needles, so long stones  of that radius, lit from the upper left
//              stains  of that radius, and how strongly they colour
//              cracks  of that length       twigs   of that length
#include <algorithm>
#include <cmath>
#include <numbers>

#include "Platform/Core/random.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/palette.h"
#include "Tools/Art/pencil.h"
#include "Tools/Art/surface.h"

namespace {

// Lays a skin on a square tile and scatters things over it. strew rolls a place, a ramp and mostly
// a size for each piece and hands them to the painter of its kind. The painters reach the picture
// through _wrapped, so what runs over one edge comes in at the opposite one. They share one
// generator, so a changed roll shifts whatever is strewn later.
constexpr double TURN = 2 * std::numbers::pi;

class Ground {
public:
    // The things take their seed from the skin's row, so a new seed there moves them too.
    Ground(const Value& row, Materials& materials)
        : _materials(materials),
          _side(static_cast<int>(row["side"].whole(128))),
          _picture(surface(row["skin"], _side, _side)),
          _random(static_cast<uint64_t>(row["skin"]["seed"].whole(1))) {}

    void strew(const Value& thing) {
        const std::string kind = thing[0].text();
        std::vector<const Ramp*> ramps;
        for (const Value& name : thing[2].items())
            ramps.push_back(&ramp(name.text(), _materials));
        // Checked before the loop, because the pick below needs at least one ramp.
        if (ramps.empty())
            throw Fault("what lies on the ground needs materials");
        // What `more` means depends on the kind: the length of the blades in tufts, the strength
        // of stains. The others ignore it.
        const double size = thing[3].real(2), more = thing[4].real(1);
        for (int64_t i = 0; i < thing[1].whole(); i++) {
            const Point at{_random.real(0, _side), _random.real(0, _side)};
            const Ramp& own = *ramps[static_cast<size_t>(_random.whole(0, static_cast<int64_t>(ramps.size()) - 1))];
            if (kind == "blades")
                _blade(at, own, size * _random.real(0.6, 1.2), _random.real(-0.5, 0.5));
            else if (kind == "tufts")
                _tuft(at, own, size, more);
            else if (kind == "leaves")
                _line(at, _random.real(0, TURN), size * _random.real(0.6, 1.2), own, _random.real(0.35, 0.8));
            else if (kind == "stones")
                _stone(at, own, size * _random.real(0.5, 1.2));
            else if (kind == "stains")
                _stain(at, own, size * _random.real(0.6, 1.3), more);
            else if (kind == "cracks" || kind == "twigs")
                _crack(at, own, size * _random.real(0.5, 1.3), kind == "cracks");
            else
                throw Fault("nothing is known of \"" + kind + "\" on the ground");
        }
    }

    const Image& picture() const { return _picture; }

private:
    // floor comes before the cast so that -0.5 becomes -1 and not 0. % keeps the sign, hence the
    // correction: on a side of 128, -3 ends at 125.
    int _wrapped(double place) const {
        const int whole = static_cast<int>(std::floor(place)) % _side;
        return whole < 0 ? whole + _side : whole;
    }
    void _dot(double x, double y, const Pixel& pixel) { _picture.set(_wrapped(x), _wrapped(y), pixel); }
    void _darken(double x, double y, double share) {
        pencil::mix(_picture, _wrapped(x), _wrapped(y), rgb(0x14161c), share);
    }

    // Darker at its foot, light at its tip.
    void _blade(Point foot, const Ramp& own, double length, double lean) {
        // Steps shorter than a pixel leave no holes. The shift grows with the square of the
        // height: with length 10 and lean 0.5 it is 1.25 halfway up and nearly 5 at the tip.
        for (double up = 0; up < length; up += 0.7) {
            const double share = up / length;
            _dot(foot.x + lean * up * share, foot.y - up, own.tone(0.2 + 0.55 * share));
        }
    }
    void _tuft(Point middle, const Ramp& own, double wide, double length) {
        // The shadow goes first, so that the blades stand over it.
        for (double x = -wide; x <= wide; x += 0.8)
            _darken(middle.x + x, middle.y + 1, 0.3);
        // A tuft with wide 4 gets 10 blades. Toward the sides they become shorter, by a factor of
        // 1.1 in the middle and 0.6 at the rim, and lean further outward.
        for (int i = 0; i < static_cast<int>(wide * 2.5); i++) {
            const double side = _random.real(-1, 1);
            _blade(middle + Point{side * wide, _random.real(-1.5, 1.5)}, own,
                   length * _random.real(0.5, 1) * (1.1 - side * side * 0.5), side * 0.6);
        }
    }
    void _line(Point at, double angle, double length, const Ramp& own, double light) {
        for (double along = 0; along < length; along += 0.7)
            _dot(at.x + std::cos(angle) * along, at.y + std::sin(angle) * along, own.tone(light));
    }
    void _stone(Point middle, const Ramp& own, double radius) {
        const double flat = _random.real(0.6, 0.9);
        // The box goes one pixel beyond the radius, which bounds how far the shadow can reach.
        for (double y = -radius - 1; y <= radius + 1; y++)
            for (double x = -radius - 1; x <= radius + 1; x++) {
                const Point off{x / radius, y / (radius * flat)};
                // With off at (-0.7, -0.7) the tone is 0.885, at (0.7, 0.7) it is 0.115. The
                // shadow is tried only outside the stone, so a stone never darkens itself.
                if (off.square() <= 1)
                    _dot(middle.x + x, middle.y + y, own.tone(0.5 - 0.25 * off.x - 0.3 * off.y));
                else if ((off - Point{0.35, 0.45}).square() <= 1)
                    _darken(middle.x + x, middle.y + y, 0.35);
            }
    }
    void _stain(Point middle, const Ramp& own, double radius, double share) {
        // One seed for the whole stain: a new one for each pixel would tear its outline apart.
        const auto seed = _random.next();
        for (double y = -radius; y <= radius; y++)
            for (double x = -radius; x <= radius; x++) {
                // The offset keeps the coordinates of the noise positive for radii below 160.
                const double bend = Patches{5, 5, 64, 64, seed}.at(x + 160, y + 160) - 0.5;
                // Falls from 1 in the middle to 0 at the radius, and the noise bends it. Without
                // bend, a stain of radius 10 has its full share within 6 pixels and half of it out
                // to 8.5.
                const double inside = 1 - Point{x, y}.length() / radius + bend * 0.9;
                if (inside > 0.15)
                    pencil::mix(_picture, _wrapped(middle.x + x), _wrapped(middle.y + y), colour(own.tone(0.45)),
                                share * (inside > 0.4 ? 1 : 0.5));
            }
    }
    void _crack(Point at, const Ramp& own, double length, bool is_deep) {
        double angle = _random.real(0, TURN);
        for (double along = 0; along < length; along += 0.8) {
            // Cracks turn by up to 0.5 radians a step, twigs by 0.15 at most, which keeps them
            // straighter.
            angle += _random.real(-0.5, 0.5) * (is_deep ? 1 : 0.3);
            // The same 0.8 as in the loop, so `length` is measured along the bends.
            at += Point{std::cos(angle), std::sin(angle)} * 0.8;
            _dot(at.x, at.y, own.tone(is_deep ? 0.22 : 0.5));
            // A light pixel at the lower right makes the line look sunken, a dark one makes it
            // look raised.
            if (is_deep)
                pencil::mix(_picture, _wrapped(at.x + 1), _wrapped(at.y + 1), colour(own.tone(0.9)), 0.25);
            else
                _darken(at.x + 1, at.y + 1, 0.4);
            // Branches end because each has 0.4 of the length and only those longer than 6 divide:
            // 40, 16, 6.4, 2.56. `at` is passed by value, so the parent goes on from its own
            // place.
            if (_random.chance(0.04) && length > 6)
                _crack(at, own, length * 0.4, is_deep);
        }
    }

    Materials& _materials;
    // Must stay declared before _picture, whose initialiser reads it: members are initialised in
    // order of declaration.
    int _side;
    Image _picture;
    Random _random;
};

Image paint_ground(const Value& row, Materials& materials) {
    Ground ground(row, materials);
    for (const Value& thing : row["things"].items())
        ground.strew(thing);
    // Copied out, since the reference would not outlive the local Ground.
    return ground.picture();
}

const Brush ground("ground", paint_ground);

}
