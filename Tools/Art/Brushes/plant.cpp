// Trees, bushes and grass as the 3D places show them: standing on the lower edge, lit from the upper left, without an
// outline, so that many of them grow together.
//   plant    a row of `Models/plants.json`, which several pictures share
//   snow     share of what lies open to the sky that is white;  bare  true: without its leaves
// There:
//   size     [width, height] in pixels; all lengths below are shares of the height
//   kind     "leaves": branches with clumps of leaves · "spruce": sinking boughs · "bush": clumps on stems from the
//   ground
//            "grass": blades · "fern": fronds that bow outward · "umbels": tall stalks with flat heads
//   seed     another one of the same kind
//   bark     materials of the trunk, from its foot to its top; birch: with dark marks across
//   leaf     materials of the leaves, mixed in clumps
//   trunk    [height, thickness, how far it leans]
//   crown    of leaves [from, half its width, its upper end's share of that, branches]; of a spruce [from, half width]
//   clump    [size, how many leaves for its area, how flat, how far twigs hang]; 0 leaves: bare branches
//   fruit    [material, how many] among the leaves
//   stems    of a bush, fern or umbels [count, half the width they reach, thickness]
//   blades   of grass [count, width of the tuft, thickness]; heads: [material, share that bear one, size]
#include <algorithm>
#include <cmath>
#include <numbers>

#include "Platform/Core/format.h"
#include "Platform/Core/random.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/model.h"
#include "Tools/Art/noise.h"

namespace {

// Points from the plant toward the light: left, up and toward the viewer. Its length is almost
// exactly 1, so its dot product with a unit direction runs from about -1 to 1, which the weights
// in the shading sums below count on.
constexpr Spot3 LIGHT = {-0.52f, 0.66f, 0.54f};
constexpr float TURN = 2 * std::numbers::pi_v<float>;

float length(Spot3 a) {
    return std::sqrt(a.dot(a));
}

// The floor under the length keeps a zero vector from dividing by zero; it comes back as zero and
// simply adds no light.
Spot3 direction(Spot3 a) {
    return a * (1 / std::max(length(a), 1e-6f));
}

Spot3 mixed(Spot3 a, Spot3 b, float share) {
    return a + (b - a) * share;
}

// Takes one name or a list of names. The result is never empty, which the callers need, since they
// index with size() - 1. It holds bare pointers to what ramp() refers to, so those ramps have to
// outlive it.
std::vector<const Ramp*> ramps(const Value& names, Materials& materials) {
    std::vector<const Ramp*> all;
    if (names.is_text())
        all.push_back(&ramp(names.text(), materials));
    for (const Value& name : names.items())
        all.push_back(&ramp(name.text(), materials));
    if (all.empty())
        throw Fault("a plant needs materials");
    return all;
}

// Paints one plant into one picture. Each _grow function turns shares of the height into points in
// space and draws them through _dot, where the depth buffer settles what hides what, so wood and
// leaves can be drawn in any convenient order. All chance comes from the one seeded _random, so an
// added or dropped draw changes everything that follows it for the same seed.
class Plant {
public:
    // width() and height() read _row, so _row must stay declared before _picture and _depths.
    // Every depth starts far behind anything drawn, so the first dot on a pixel wins.
    Plant(const Value& row, Materials& materials)
        : _row(row),
          _materials(materials),
          _picture(width(), height()),
          _depths(static_cast<size_t>(width() * height()), -1e9f),
          _random(static_cast<uint64_t>(row["seed"].whole())),
          _snow(number(row["snow"])) {}

    // Meant to be called once per Plant: a second call would draw over the same picture with
    // _random already advanced.
    Image grown() {
        const std::string kind = _row["kind"].text();
        if (kind == "leaves")
            _grow_leaves();
        else if (kind == "spruce")
            _grow_spruce();
        else if (kind == "bush")
            _grow_bush();
        else if (kind == "fern")
            _grow_fern();
        else if (kind == "umbels")
            _grow_umbels();
        else if (kind == "grass")
            _grow_grass();
        else
            throw Fault("nothing is known of the plant \"" + kind + "\"");
        return _picture;
    }

private:
    int width() const { return static_cast<int>(_row["size"][0].whole()); }
    int height() const { return static_cast<int>(_row["size"][1].whole()); }
    static float number(const Value& value, double otherwise = 0) { return static_cast<float>(value.real(otherwise)); }
    // Turns a share of the height into pixels: 0.02 of a picture 100 high is 2. The fallback is a
    // share too, not pixels.
    float part(const Value& share, double otherwise = 0) const {
        return number(share, otherwise) * static_cast<float>(height());
    }
    float any(float from, float to) { return static_cast<float>(_random.real(from, to)); }

    // y points up from the ground, z to the viewer.
    void _dot(int x, int up, float depth, Pixel pixel) {
        // x counts from the middle column and may be negative: in a picture 40 wide, x = -5 is
        // column 15. What falls outside is dropped, so callers need not clip.
        const int column = width() / 2 + x, line = height() - 1 - up;
        if (column < 0 || line < 0 || column >= width() || line >= height())
            return;
        float& before = _depths[static_cast<size_t>(line * width() + column)];
        // On equal depth the later dot wins, so drawing order still matters between dots at the
        // same depth.
        if (before > depth)
            return;
        before = depth;
        _picture.set(column, line, pixel);
    }
    // Rounds down also below zero. A plain cast would send both -0.5 and 0.5 to 0 and make the
    // middle column twice as wide.
    static int whole(float value) { return static_cast<int>(std::floor(value)); }

    struct Bark {
        std::vector<const Ramp*> ramps;
        bool birch = false;
    };

    // A round piece of wood from one place to another.
    void _rod(const Bark& bark, Spot3 from, Spot3 to, float thick, float thick_far) {
        // One and a half steps for each pixel of length leave no gaps along the rod. The minimum
        // of 1 keeps the division by steps valid when both ends coincide.
        const float steps = std::max(1.0f, length(to - from) * 1.5f);
        for (float step = 0; step <= steps; step++) {
            // A radius of 0.5 still covers one pixel, so callers may pass thicknesses that taper
            // to nothing or even below zero.
            const float share = step / steps, radius = std::max(0.5f, thick + (thick_far - thick) * share);
            const Spot3 at = mixed(from, to, share);
            const float high = at.y / static_cast<float>(height());
            const auto last = static_cast<float>(bark.ramps.size() - 1);
            // Picks the material by height above the ground, with noise to fray the borders. With
            // three materials, half way up gives 0.65 * 2 + 0.5 = 1.8, so the second one; the last
            // is reached at about 77% of the picture's height. The clamp keeps the index within
            // the list.
            const Ramp& own = *bark.ramps[static_cast<size_t>(
                std::clamp(high * 1.3f + (static_cast<float>(speck(whole(at.x), whole(at.y), 9)) - 0.5f) * 0.3f, 0.0f,
                           1.0f) *
                    last +
                0.5f)];
            const int left = whole(at.x - radius + 0.5f), right = std::max(left, whole(at.x + radius - 0.5f));
            for (int x = left; x <= right; x++) {
                // Runs from -1 at the left edge to 1 at the right, so light falls from 0.84 to
                // 0.16 before the noise. Rods about a pixel wide have no room for that and stay
                // even.
                const float across = radius > 0.8f ? (static_cast<float>(x) + 0.5f - at.x) / radius : 0;
                float light = 0.5f - 0.34f * across + (static_cast<float>(speck(x, whole(at.y) / 2, 5)) - 0.5f) * 0.22f;
                // The divisions make each mark three pixels wide and two high. The threshold is
                // 0.48 at the ground and climbs to 0.78 at a fifth of the picture's height, so the
                // foot is darkest.
                if (bark.birch && speck(x / 3 + 40, whole(at.y) / 2, 3) > 0.78 - 0.3 * (1 - std::min(1.0f, high * 5)))
                    light -= 0.55f;
                // Only thin rods that run sideways enough carry snow, laid one pixel above the
                // wood; the steep trunk stays free of it.
                if (_snow > 0 && std::abs(to.x - from.x) > std::abs(to.y - from.y) * 0.7f && radius < 3)
                    _dot(x, whole(at.y) + 1, at.z + 0.5f, _white().tone(0.8));
                // The depth bulges toward the viewer in the middle of the rod, so crossing rods
                // hide each other as round bodies would.
                _dot(x, whole(at.y), at.z + radius * (1 - across * across), own.tone(light));
            }
        }
    }

    const Ramp& _white() { return ramp("snow", _materials); }

    // An ellipsoid of leaves with its own radius along each axis. The leaf ramp is borrowed, not
    // owned.
    struct Clump {
        Spot3 middle;
        Spot3 radii;
        const Ramp* leaf;
    };

    // way is measured in the clump's radii, not in pixels, and need not have length 1: hanging
    // twigs pass values well below -1 for y.
    void _leaf(const Clump& clump, Spot3 way, Spot3 crown, float crown_half) {
        const Spot3 at = clump.middle + Spot3{way.x * clump.radii.x, way.y * clump.radii.y, way.z * clump.radii.z};
        const Spot3 out = direction(at - crown);
        // Two scales of light are mixed: the leaf's side of its own clump, and the clump's side of
        // the whole crown, so that the crown reads as one body and not as a heap of equal balls.
        const float whole_crown = out.dot(LIGHT), own = direction(way).dot(LIGHT);
        // Deep inside it is dark.
        const float inside = std::clamp(1 - length(at - crown) / std::max(1.0f, crown_half), 0.0f, 1.0f);
        // inside is 1 at the crown's middle and 0 from crown_half outward, so it takes away at
        // most 0.25.
        float light = 0.42f + 0.3f * own + 0.16f * whole_crown - 0.25f * inside + any(-0.12f, 0.12f);
        // The more snow, the less a leaf must face upward: the limit is about 0.45 at half snow
        // and 0.15 at full snow. Without snow the test ends early and draws no random number, so
        // from the first leaf on a snowy plant follows another sequence than a green one.
        const bool is_white = _snow > 0 && way.y > 0.75f - _snow * 0.6f + any(-0.2f, 0.2f);
        const Pixel pixel = (is_white ? _white() : *clump.leaf).tone(is_white ? light + 0.35f : light);
        const int x = whole(at.x), y = whole(at.y);
        _dot(x, y, at.z, pixel);
        // Each leaf is one to three pixels, growing to the right and downward, which breaks up the
        // regular grain of single dots.
        if (_random.chance(0.7))
            _dot(x + 1, y, at.z, pixel);
        if (_random.chance(0.35))
            _dot(x, y - 1, at.z, pixel);
    }

    void _grow_leaves() {
        const Value &trunk = _row["trunk"], &crown = _row["crown"], &clump = _row["clump"];
        const Bark bark{ramps(_row["bark"], _materials), _row["birch"].boolean()};
        // The leaf materials are looked up only when needed, so a row with 0 leaves may do without
        // them, although ramps() throws on an empty list.
        const bool has_leaves = clump[1].real() > 0 && !_row["bare"].boolean();
        const std::vector<const Ramp*> leaf = has_leaves ? ramps(_row["leaf"], _materials) : std::vector<const Ramp*>();
        const float high = part(trunk[0], 0.9), thick = part(trunk[1], 0.02), lean = part(trunk[2]);
        const float bare = part(crown[0], 0.3), half = part(crown[1], 0.2), upper = number(crown[2], 0.6);
        // Serves only as the centre for shading. 0.7 of the lean is where the curve below passes
        // at about 84% of the trunk's height.
        const Spot3 middle = {lean * 0.7f, (bare + high) / 2, 0};
        const float bend = any(-0.02f, 0.02f) * high;
        // The lean grows with the square of the height: half way up it has reached a quarter, so
        // the trunk leaves the ground upright. The sine adds a slight sway that is zero at the
        // foot.
        const auto along = [&](float y) {
            const float share = y / high;
            return Spot3{lean * share * share + bend * std::sin(share * 5), y, 0};
        };
        // About 1.6 times thick at the ground and 0.1 times at the top. The flare at the roots
        // fades within some 18 pixels.
        const auto thickness = [&](float y) { return thick * (1.1f - y / high) + thick * 0.5f * std::exp(-y / 6); };
        // The last piece is cut at high, but its thickness may be asked for beyond it and come out
        // negative; _rod raises it to its minimum.
        for (float y = 0; y < high; y += 4)
            _rod(bark, along(y), along(std::min(high, y + 4)), thickness(y), thickness(y + 4));

        std::vector<Clump> clumps;
        const int64_t branches = crown[3].whole(18);
        float around = any(0, TURN);
        for (int64_t i = 0; i < branches; i++) {
            // 2.4 radians is close to the golden angle, so successive branches spread around the
            // trunk without standing above one another.
            around += 2.4f + any(-0.4f, 0.4f);
            // Each branch stays in its own slice of the crown: number 9 of 18 lies between 0.51
            // and 0.54. So share stays between 0 and 1 and rises from branch to branch.
            const float share = (static_cast<float>(i) + any(0.2f, 0.8f)) / static_cast<float>(branches);
            // Widest a little above the crown's foot.
            const float wide = std::sin(std::pow(share, 0.75f) * 2.7f + 0.35f) * (1 - share * (1 - upper));
            // The sine nearly vanishes at the crown's top; the floor of 0.15 keeps short branches
            // there.
            const float reach = half * std::max(0.15f, wide) * any(0.75f, 1.15f);
            const Spot3 from = along(bare * 0.85f + (high - bare * 0.85f) * share * 0.92f);
            const Spot3 way = {std::cos(around), any(0.25f, 0.75f), std::sin(around)};
            const Spot3 to = from + Spot3{way.x * reach, way.y * reach * 0.8f, way.z * reach};
            // The knee hangs 8% of the reach below the straight line, so the branch leaves flat
            // and then turns up.
            const Spot3 knee = mixed(from, to, 0.5f) + Spot3{0, -reach * 0.08f, 0};
            const float own = std::max(0.5f, thickness(from.y) * 0.42f);
            _rod(bark, from, knee, own, own * 0.7f);
            _rod(bark, knee, to, own * 0.7f, 0.5f);
            _add_twigs(bark, knee, to, reach);
            const float size = part(clump[0], 0.06);
            // Clumps sit at the tip and further in. The innermost is left out on short branches,
            // where it would crowd the trunk.
            for (const float place : {1.0f, 0.62f, 0.3f}) {
                if (place < 0.5f && reach < half * 0.6f)
                    continue;
                const float own_size = size * any(0.75f, 1.2f) * (place < 0.9f ? 0.85f : 1);
                if (!leaf.empty())
                    clumps.push_back(
                        {mixed(from, to, place) + Spot3{any(-2, 2), any(0, 3), any(-2, 2)},
                         {own_size * 1.15f, own_size * number(clump[2], 0.7), own_size * 1.1f},
                         leaf[static_cast<size_t>(_random.whole(0, static_cast<int64_t>(leaf.size()) - 1))]});
            }
        }
        // Depths already decide what is hidden. The order settles ties in _dot and which clump
        // receives which random numbers.
        std::sort(clumps.begin(), clumps.end(), [](const Clump& a, const Clump& b) { return a.middle.z < b.middle.z; });
        for (const Clump& one : clumps)
            _cover(one, middle, half, number(clump[1]), part(clump[3]));
        _add_fruit(clumps);
    }

    // Needs the finished clumps, since each fruit hangs on one chosen by chance; a plant without
    // leaves therefore bears none.
    void _add_fruit(const std::vector<Clump>& clumps) {
        const Value& fruit = _row["fruit"];
        if (!fruit.is_list() || clumps.empty())
            return;
        const Ramp& own = ramp(fruit[0].text(), _materials);
        for (int64_t i = 0; i < fruit[1].whole(); i++) {
            const Clump& clump = clumps[static_cast<size_t>(_random.whole(0, static_cast<int64_t>(clumps.size()) - 1))];
            // Fruit keeps to the lower part of its clump, and its depth is the clump's front, so
            // mostly only clumps nearer to the viewer cover it.
            const float x = clump.middle.x + any(-1, 1) * clump.radii.x,
                        y = clump.middle.y + any(-1, 0.4f) * clump.radii.y;
            // Four dots form a square of two by two: upper left, upper right, lower left, lower
            // right, with tones falling from 0.75 to 0.27.
            for (int dot = 0; dot < 4; dot++)
                _dot(whole(x) + dot % 2, whole(y) - dot / 2, clump.middle.z + clump.radii.z,
                     own.tone(0.75 - 0.16 * dot));
        }
    }

    void _add_twigs(const Bark& bark, Spot3 from, Spot3 to, float reach) {
        const float hang = part(_row["clump"][3]);
        // Leaves hide most of them.
        const int count = _row["bare"].boolean() || _row["clump"][1].real() <= 0 ? 14 : 5;
        for (int i = 0; i < count; i++) {
            const Spot3 start = mixed(from, to, any(0.1f, 1));
            // The sideways spread scales with the branch, while hang pulls every end down by 30%
            // to 100% of its length, whatever the branch's size.
            const Spot3 end = start + Spot3{any(-0.35f, 0.35f) * reach, any(-0.05f, 0.4f) * reach - hang * any(0.3f, 1),
                                            any(-0.3f, 0.3f) * reach};
            _rod(bark, start, end, 0.5f, 0.5f);
        }
    }

    void _cover(const Clump& clump, Spot3 crown, float crown_half, float dense, float hang) {
        // The count follows the clump's area: radii of 6 and 4 with a density of 1.5 give 36
        // leaves.
        const int count = static_cast<int>(clump.radii.x * clump.radii.y * dense);
        for (int i = 0; i < count; i++) {
            // An even choice of height with the matching ring radius spreads points evenly over a
            // sphere; choosing two angles would crowd the poles. deep puts them in a shell, since
            // leaves further in would hardly show.
            const float up = any(-1, 1), around = any(0, TURN), side = std::sqrt(1 - up * up), deep = any(0.6f, 1.05f);
            _leaf(clump, Spot3{std::cos(around) * side, up, std::sin(around) * side} * deep, crown, crown_half);
        }
        // One hanging strand for each pixel of the clump's half width. Pixels are divided by the
        // radius because _leaf multiplies by it again: with a radius of 5, down = 8 gives -0.4 -
        // 1.6 = -2, which is 10 pixels below the middle.
        for (int i = 0; hang > 0 && i < static_cast<int>(clump.radii.x); i++) {
            const float x = any(-1, 1), z = any(-1, 1), deep = any(0.2f, 1) * hang;
            for (float down = 0; down < deep; down += 1.6f)
                if (_random.chance(0.75))
                    _leaf(clump, {x, -0.4f - down / std::max(1.0f, clump.radii.y), z}, crown, crown_half);
        }
    }

    void _grow_spruce() {
        const Value &trunk = _row["trunk"], &crown = _row["crown"];
        const Bark bark{ramps(_row["bark"], _materials)};
        const std::vector<const Ramp*> leaf = ramps(_row["leaf"], _materials);
        const float high = part(trunk[0], 0.98), thick = part(trunk[1], 0.018), lean = part(trunk[2]);
        const float bare = part(crown[0], 0.08), half = part(crown[1], 0.2);
        const auto along = [&](float y) { return Spot3{lean * y / high, y, 0}; };
        _rod(bark, {0, 0, 0}, along(high), thick, 0.5f);
        float around = any(0, TURN), y = bare;
        // Stopping short of the top keeps share below 1, so the power in the reach never gets a
        // negative base.
        while (y < high - 2) {
            const float share = (y - bare) / (high - bare);
            const float reach = (half * std::pow(1 - share, 0.9f) + 1.5f) * any(0.7f, 1.12f);
            around += 2.4f + any(-0.5f, 0.5f);
            _bough(along(y), around, reach, share,
                   *leaf[static_cast<size_t>(_random.whole(0, static_cast<int64_t>(leaf.size()) - 1))]);
            // Boughs crowd together toward the top: in a crown of 100 pixels the step shrinks from
            // about 0.94 to 0.43. It must stay positive for the loop to end, so the trunk has to
            // reach above the crown's foot.
            y += (high - bare) * 0.0085f * (1.1f - share * 0.6f);
        }
        // Draws the bare leading shoot over the last pixels; depth 9 sets it in front of the short
        // boughs around it.
        for (float top = high - 7; top <= high; top++)
            _dot(whole(along(top).x), whole(top), 9, leaf[0]->tone(0.5));
    }

    // Reaches out, sinks, and lifts its tip; needles hang from it.
    void _bough(Spot3 from, float around, float reach, float high, const Ramp& leaf) {
        const Spot3 way = {std::cos(around), 0, std::sin(around)};
        // Low boughs sink steeply, by 0.85 per pixel outward, those at the top by only 0.1, which
        // gives the spruce its outline.
        const float sink = 0.85f - 0.75f * high, facing = direction(way + Spot3{0, 0.4f, 0}).dot(LIGHT);
        for (float out = reach * 0.12f; out <= reach; out += 0.7f) {
            const float share = out / reach;
            // The sinking slows with the square of the share. Beyond about 94% of the reach the
            // slope turns positive, and that is the lifted tip.
            const Spot3 at = from + way * out + Spot3{0, -sink * out * (1 - 0.38f * share * share), 0};
            // Narrow at both ends, and comb-like.
            const float wide = std::sin(std::min(1.0f, share * 0.9f + 0.12f) * 3) * reach * 0.2f + 0.5f;
            // The cap at 1 keeps the sine's argument at 3 or less, just under pi, so neither width
            // nor needle length can turn negative.
            const float down = std::sin(std::min(1.0f, share * 0.85f + 0.2f) * 3) * (reach * 0.16f + 1.5f) + 0.8f;
            for (float side = -wide; side <= wide; side += 0.9f) {
                // (-way.z, way.x) is at right angles to the bough in the ground plane; the twigs
                // droop the further they lie from its middle.
                const Spot3 spot = at + Spot3{-way.z * side, -std::abs(side) * 0.35f, way.x * side};
                const float own = down * any(0.25f, 1) * (1 - std::abs(side) / (wide + 0.5f) * 0.5f);
                for (float fall = 0; fall <= own; fall++) {
                    float light = 0.2f + 0.24f * facing + 0.34f * share - 0.3f * fall / (down + 1) + any(-0.07f, 0.07f);
                    // Snow lies on the upper needles: the top three pixels at full snow, two at
                    // half. The first fifth of the bough, near the trunk, stays free, and speck
                    // leaves gaps.
                    const bool is_white = _snow > 0 && fall < 1 + _snow * 1.6f && share > 0.2f &&
                                          speck(whole(spot.x) / 2, whole(spot.y), 7) < 0.35 + _snow * 0.6;
                    if (is_white)
                        light = 0.55f + 0.3f * facing;
                    // Lower needles lie a little further back, so the top of the bough beneath can
                    // show in front of them.
                    _dot(whole(spot.x), whole(spot.y - fall), spot.z - fall * 0.2f,
                         (is_white ? _white() : leaf).tone(light));
                }
            }
        }
    }

    const Ramp& _one_of(const std::vector<const Ramp*>& ramps) {
        return *ramps[static_cast<size_t>(_random.whole(0, static_cast<int64_t>(ramps.size()) - 1))];
    }

    // Where a stem from the ground ends: the outer ones are lower and lean more.
    Spot3 _tip(float half, float least) {
        // The square root spreads the stems evenly over the circle; without it they would crowd in
        // the middle.
        const float around = any(0, TURN), out = std::sqrt(any(0, 1));
        // Before the random factor a stem in the middle reaches 94% of the picture's height and
        // one at the rim 52%.
        return Spot3{std::cos(around) * out * half, part(Value(1.0)) * (0.94f - 0.42f * out * out) * any(least, 1),
                     std::sin(around) * out * half};
    }

    void _grow_bush() {
        const Value &stems = _row["stems"], &clump = _row["clump"];
        const Bark bark{ramps(_row["bark"], _materials)};
        const std::vector<const Ramp*> leaf = ramps(_row["leaf"], _materials);
        const float half = part(stems[1], 0.5), thick = number(stems[2], 0.8), size = part(clump[0], 0.12);
        std::vector<Clump> clumps;
        for (int64_t i = 0; i < stems[0].whole(12); i++) {
            // The clump's size is taken off the width, and half of it off the height, because the
            // clump at the tip reaches beyond the stem.
            Spot3 to = _tip(half - size, 0.55f);
            to.y -= size * 0.5f;
            // All stems start close together, at 15% of their final spread, and the knee is pushed
            // outward so that they arch.
            const Spot3 foot = {to.x * 0.15f, 0, to.z * 0.15f},
                        knee = mixed(foot, to, 0.5f) + Spot3{to.x * 0.12f, 0, 0};
            _rod(bark, foot, knee, thick, thick * 0.8f);
            _rod(bark, knee, to, thick * 0.8f, 0.5f);
            for (const Spot3 at : {to, mixed(knee, to, any(0, 0.5f))})
                clumps.push_back({at, {size * any(0.8f, 1.3f), size * number(clump[2], 0.8), size}, &_one_of(leaf)});
        }
        std::sort(clumps.begin(), clumps.end(), [](const Clump& a, const Clump& b) { return a.middle.z < b.middle.z; });
        const Spot3 middle = {0, part(Value(0.4)), 0};
        // Clumps are chosen even for a bare bush. That uses up the same random numbers, so its
        // stems match those of the leafy one with the same seed.
        for (const Clump& one : clumps)
            if (!_row["bare"].boolean())
                _cover(one, middle, half, number(clump[1]), part(clump[3]));
    }

    void _grow_fern() {
        const Value& stems = _row["stems"];
        const std::vector<const Ramp*> leaf = ramps(_row["leaf"], _materials);
        const float half = part(stems[1], 0.9), high = part(Value(0.95));
        for (int64_t i = 0; i < stems[0].whole(9); i++) {
            const float around = any(0, TURN), reach = half * any(0.7f, 1), tall = high * any(0.65f, 1);
            const Ramp& own = _one_of(leaf);
            const float tone = 0.36f + 0.2f * Spot3{std::cos(around), 0, std::sin(around)}.dot(LIGHT);
            // The step shrinks with the frond's size, to 0.01 for reach and height of 80 together,
            // so long fronds get no holes. The minimum of 8 caps it at 0.1.
            for (float share = 0; share <= 1; share += 0.8f / std::max(8.0f, reach + tall)) {
                // The sine peaks at about 68% of the way out and ends at about 75% of the full
                // height, so the tip bows down again. The divisor is practically 1.
                const Spot3 at = {std::cos(around) * reach * share,
                                  tall * std::sin(share * 2.3f) / std::sin(2.3f / 1.45f),
                                  std::sin(around) * reach * share};
                const float wide = std::sin(std::min(1.0f, share + 0.08f) * 3.1f) * reach * 0.2f;
                for (float side = -wide; side <= wide; side += 0.8f) {
                    // Leaflets like the teeth of a comb.
                    if (std::abs(side) > 0.8f && whole(share * (reach + tall) * 0.9f) % 2 == 0)
                        continue;
                    // The shift by the sine moves the leaflet at right angles to the frond; one
                    // half is darker, which shows the fold along the midrib.
                    _dot(whole(at.x - std::sin(around) * side), whole(at.y - std::abs(side) * 0.35f),
                         at.z + side * 0.1f, own.tone(tone + 0.25f * share - (side > 0 ? 0.14f : 0)));
                }
            }
        }
    }

    // Flat heads of small flowers, like umbrellas without cloth.
    void _grow_umbels() {
        const Value &stems = _row["stems"], &heads = _row["heads"];
        const Bark bark{ramps(_row["bark"], _materials)};
        const Ramp& flower = ramp(heads[0].text("dry_grass"), _materials);
        const float half = part(stems[1], 0.3), thick = number(stems[2], 1), size = part(heads[2], 0.1);
        for (int64_t i = 0; i < stems[0].whole(4); i++) {
            // Stems gather at the ground to 30% of their spread. thick is in pixels, unlike the
            // lengths taken through part().
            const Spot3 to = _tip(half, 0.6f), foot = {to.x * 0.3f, 0, to.z * 0.3f};
            _rod(bark, foot, to, thick, thick * 0.6f);
            // The first head crowns the stem; the two others are smaller and branch off between
            // 55% and 85% of its height.
            for (int head = 0; head < 3; head++) {
                const Spot3 from = mixed(foot, to, head == 0 ? 1 : any(0.55f, 0.85f));
                const float own = size * (head == 0 ? 1.0f : 0.6f);
                const Spot3 middle = from + Spot3{head == 0 ? 0 : any(-1.6f, 1.6f) * size, own * 0.8f, 0};
                _rod(bark, from, middle, 0.5f, 0.5f);
                // Fourteen spokes go around. They rise slightly and reach only half as far in
                // depth, which gives a flat bowl seen from the side.
                for (float spoke = 0; spoke < TURN; spoke += 0.45f) {
                    const Spot3 end = middle + Spot3{std::cos(spoke) * own, own * 0.35f, std::sin(spoke) * own * 0.5f};
                    _rod(bark, middle, end, 0.5f, 0.5f);
                    for (int dot = 0; dot < 5; dot++)
                        _dot(whole(end.x + any(-1.5f, 1.5f)), whole(end.y + any(-0.5f, 1)), end.z + 1,
                             flower.tone(0.55f + any(-0.15f, 0.2f) - std::cos(spoke) * 0.12f));
                }
            }
        }
    }

    void _grow_grass() {
        const Value &blades = _row["blades"], &heads = _row["heads"];
        const std::vector<const Ramp*> leaf = ramps(_row["leaf"], _materials);
        const Ramp* head = heads.is_list() ? &ramp(heads[0].text(), _materials) : nullptr;
        // The tuft's width is a share of half the picture's width, not of its height like most
        // lengths here; the thickness is in pixels.
        const float wide = number(blades[1], 0.9) * static_cast<float>(width()) / 2, thick = number(blades[2], 1);
        const int64_t count = blades[0].whole(60);
        for (int64_t i = 0; i < count; i++) {
            // The farther ones first: they are darker and longer.
            const float near = static_cast<float>(i) / static_cast<float>(count);
            // near goes from 0 to almost 1 and doubles as the depth. side draws the feet slightly
            // toward the middle: 0.5 becomes 0.425.
            const float foot = any(-1, 1), side = foot * std::abs(foot) * 0.3f + foot * 0.7f;
            // Blades at the rim are half as tall as those in the middle, and the nearest lose up
            // to 40%, so the farther ones show above them.
            const float tall = static_cast<float>(height()) * (1 - 0.5f * std::pow(std::abs(foot), 3.0f)) *
                               any(0.25f, 0.98f) * (1 - 0.4f * near);
            const float lean = side * wide * 0.3f + any(-0.22f, 0.22f) * tall;
            const Ramp& own = *leaf[static_cast<size_t>(_random.whole(0, static_cast<int64_t>(leaf.size()) - 1))];
            const float tone = any(-0.1f, 0.1f) + 0.16f * near - 0.12f * foot;
            float x = side * wide * 0.8f;
            for (float y = 0; y < tall; y += 0.5f) {
                const float share = y / tall;
                // Bends with the square of the height, so the foot stands upright. x lives outside
                // the loop because the head below sits where the blade ended.
                x = side * wide * 0.8f + lean * share * share;
                const Pixel pixel = own.tone(0.02f + 0.5f * share + tone);
                const bool is_white = _snow > 0 && share > 1 - _snow * 0.5f;
                // Blades taper: a thickness of 2 gives two pixels at the foot and one at the tip,
                // never none.
                for (int more = 0; more < std::max(1, whole(thick * (1.4f - share))); more++)
                    _dot(whole(x) + more, whole(y), near, is_white ? _white().tone(0.8) : pixel);
            }
            if (head && _random.chance(heads[1].real(0.3))) {
                const float size = number(heads[2], 2);
                // An ellipse half as wide as high, centred one size below the tip so that it does
                // not stick out above the blade. Adding 0.01 sets it before its own blade, yet
                // with 60 blades the next, 0.017 nearer, can still cover it.
                for (float dy = -size; dy <= size; dy++)
                    for (float dx = -size * 0.5f; dx <= size * 0.5f; dx++)
                        if (dx * dx * 4 + dy * dy <= size * size + 0.5f)
                            _dot(whole(x + dx), whole(tall + dy - size), near + 0.01f,
                                 head->tone(0.55f - dx * 0.12f + dy * 0.08f));
            }
        }
    }

    // Only referred to, so the row must outlive the Plant; paint_plant keeps it in a local until
    // grown() has returned.
    const Value& _row;
    Materials& _materials;
    Image _picture;
    // One depth for each pixel, line by line as in _dot; larger is nearer to the viewer.
    std::vector<float> _depths;
    Random _random;
    float _snow;
};

Image paint_plant(const Value& row, Materials& materials) {
    const std::string name = row["plant"].text();
    Value look = materials.part("Tools/Art/Models/plants.json", name);
    if (look.is_null())
        throw Fault(worded("there is no plant \"%s\"", name));
    // Snow and bareness come from the row that asks for the picture and replace what the shared
    // row says, so one plant can serve several seasons. Both must be set before Plant is built,
    // since its constructor already reads the snow.
    look.set("snow", row["snow"]);
    look.set("bare", row["bare"]);
    return Plant(look, materials).grown();
}

const Brush plant("plant", paint_plant);

}
