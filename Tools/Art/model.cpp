/*
 * Draws solids as a small shaded picture, looking straight along z, with x to the right, y up and
 * z towards the viewer. Each solid gives its distance from a point, and `Skin` joins them in the
 * order they were added. `Model::seen` follows rays to the surface tile by tile, adds shadows from
 * the depths found, reduces several points to one pixel and has `_toned` pick the colour.
 * `Bounded` spares most of the work by leaving out solids that are too far away to matter.
 */
#include "Tools/Art/model.h"

#include <algorithm>
#include <cmath>

#include "Tools/Art/noise.h"

namespace {

constexpr float RADIANS = 3.14159265f / 180;
// How far in front of and behind the origin a model may reach.
constexpr float REACH = 260;
// The direction towards the light, from the upper left and in front. Its length must be 1, as
// `look` takes its product with the facing for the brightness.
constexpr Spot3 LIGHT = {-0.48f, 0.60f, 0.64f};
// The size of the tables in `reduced`, which are indexed by material unchecked; `Model::of` keeps
// to it.
constexpr size_t MOST_MATERIALS = 32;

float length(Spot3 a) {
    return std::sqrt(a.dot(a));
}

Spot3 away(Spot3 a) {
    return {std::abs(a.x), std::abs(a.y), std::abs(a.z)};
}

// An estimate, exact for a true ball: with radii of 10, a point 20 from the middle has share 2 and
// slope 0.2, so 2 * 1 / 0.2 = 10. At the middle the slope is 0, and the least radius stands in for
// the division.
float ball(Spot3 at, Spot3 radii) {
    const Spot3 near = {at.x / radii.x, at.y / radii.y, at.z / radii.z};
    const Spot3 steep = {near.x / radii.x, near.y / radii.y, near.z / radii.z};
    const float share = length(near), slope = length(steep);
    return slope < 1e-6f ? -std::min({radii.x, radii.y, radii.z}) : share * (share - 1) / slope;
}

// The rounding is first taken off the sides and then given back, so `half` stays the full size:
// with half 10 and round 2, a point 15 along x has 7 - 2 = 5 to go.
float box(Spot3 at, Spot3 half, float round) {
    const Spot3 out = away(at) - half + Spot3{round, round, round};
    const Spot3 beyond = {std::max(out.x, 0.0f), std::max(out.y, 0.0f), std::max(out.z, 0.0f)};
    return length(beyond) + std::min(std::max({out.x, out.y, out.z}), 0.0f) - round;
}

// `share` is how far along the rod the nearest point lies, and the thickness goes evenly from one
// end to the other: from 4 to 2 it is 3 half way. The 1e-6 serves a rod whose ends coincide.
float rod(Spot3 at, Spot3 from, Spot3 to, float thick, float thick_far) {
    const Spot3 way = to - from, own = at - from;
    const float share = std::clamp(own.dot(way) / std::max(way.dot(way), 1e-6f), 0.0f, 1.0f);
    return length(own - way * share) - (thick + (thick_far - thick) * share);
}

// Lies flat around the y axis; `radius` reaches to the middle of the band, not to its outer edge.
float ring(Spot3 at, float radius, float thick) {
    const float out = std::sqrt(at.x * at.x + at.z * at.z) - radius;
    return std::sqrt(out * out + at.y * at.y) - thick;
}

// Stands along the y axis and is rounded in the same way as `box`.
float drum(Spot3 at, float radius, float half, float round) {
    const float side = std::sqrt(at.x * at.x + at.z * at.z) - radius + round, end = std::abs(at.y) - half + round;
    return std::min(std::max(side, end), 0.0f) + std::hypot(std::max(side, 0.0f), std::max(end, 0.0f)) - round;
}

// `size` means something else for each kind: radii or half sides, the far end of a rod, or radius
// and thickness or half height in x and y.
float distance(const Solid& solid, Spot3 point) {
    Spot3 at = solid.stand.inward(point);
    // Folding space at the solid's own x = 0 gives the mirrored twin without a second calculation.
    if (solid.twin)
        at.x = std::abs(at.x);
    switch (solid.kind) {
        case Solid::Kind::ball:
            return ball(at - solid.from, solid.size);
        case Solid::Kind::box:
            return box(at - solid.from, solid.size, solid.thick);
        case Solid::Kind::rod:
            return rod(at, solid.from, solid.size, solid.thick, solid.thick_far);
        case Solid::Kind::ring:
            return ring(at - solid.from, solid.size.x, solid.size.y);
        case Solid::Kind::drum:
            return drum(at - solid.from, solid.size.x, solid.size.y, solid.thick);
    }
    return REACH;
}

}

// Puts a ball around the solid that surely holds all of it, leaving out its melting. Only a
// pointer is kept, so the solid must stay where it is.
Bounded::Bounded(const Solid& own) : solid(&own) {
    Spot3 middle = own.from;
    float radius = 0;
    switch (own.kind) {
        case Solid::Kind::ball:
            radius = std::max({own.size.x, own.size.y, own.size.z});
            break;
        case Solid::Kind::box:
            // As far as a corner, which the sides alone would leave outside.
            radius = length(own.size);
            break;
        case Solid::Kind::rod:
            middle = (own.from + own.size) * 0.5f;
            radius = length(own.size - own.from) / 2 + std::max(own.thick, own.thick_far);
            break;
        case Solid::Kind::ring:
            radius = own.size.x + own.size.y;
            break;
        case Solid::Kind::drum:
            radius = std::hypot(own.size.x, own.size.y);
            break;
    }
    // The twin's ball is mirrored before it is turned into place. Without a twin both are the
    // same.
    const Spot3 other = {own.twin ? -middle.x : middle.x, middle.y, middle.z};
    spheres = {Sphere{own.stand.outward(middle), radius}, Sphere{own.stand.outward(other), radius}};
}

// Squares are compared to save the root. A negative `far` must be refused first, as its square
// would be positive.
bool Bounded::reaches(Spot3 point, float within) const {
    const float far = spheres[0].radius + within;
    const auto holds = [&](const Bounded::Sphere& sphere) {
        const Spot3 way = point - sphere.middle;
        return way.dot(way) <= far * far;
    };
    return far > 0 && (holds(spheres[0]) || (solid->twin && holds(spheres[1])));
}

// Order matters: a solid that cuts or paints changes only what came before it, and later ones may
// cover it again.
Skin::Skin(const std::vector<Bounded>& solids, Spot3 point) : distance(REACH) {
    for (const Bounded& bound : solids) {
        const Solid& solid = *bound.solid;
        // A solid that paints counts only inside itself. One that is added can't matter beyond the
        // present distance plus its melting: at 5 with melting 2, nothing further than 7 does. One
        // that cuts matters only within its melting less the present distance.
        const bool cuts = solid.does == Solid::Does::cuts, paints = solid.does == Solid::Does::paints;
        // Most solids are too far away to matter here.
        if (!bound.reaches(point, paints ? 0 : solid.melts + (cuts ? -distance : distance)))
            continue;
        const float own = ::distance(solid, point);
        if (paints) {
            if (own < 0)
                material = solid.material;
            continue;
        }
        // Cutting keeps what lies outside the solid, so its distance is turned round and the
        // greater one counts.
        const float other = cuts ? -own : own;
        // Where both are near, they melt together.
        const float share =
            solid.melts > 0 ? std::max(solid.melts - std::abs(distance - other), 0.0f) / solid.melts : 0;
        // Greatest where both are equally near, and nothing once they differ by `melts`: with
        // melting 4 and both 1 away, share is 1 and 4 / 4 = 1 is taken off, so the surface passes
        // right there.
        const float melted = share * share * solid.melts / 4;
        if (cuts) {
            distance = std::max(distance, other) + melted;
        } else {
            // Must be asked before `distance` changes below.
            if (own < distance)
                material = solid.material;
            distance = std::min(distance, own) - melted;
        }
    }
}

namespace {

struct Point3 {
    float depth = -REACH;
    float light = 0;
    int material = Skin::NOTHING;
};

struct View {
    // Points looked at along one side of a pixel.
    int fine = 1;
    int width = 0;
    int height = 0;
    std::vector<Point3> points;

    // Unchecked; ask `holds` first where a point may lie outside.
    Point3& at(int x, int y) { return points[static_cast<size_t>(y * width + x)]; }
    const Point3& at(int x, int y) const { return points[static_cast<size_t>(y * width + x)]; }
    bool holds(int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
};

// Goes from `nearest` backwards until it is within 0.04 of a surface. Gives an empty point when it
// passes `farthest` or runs out of steps.
Point3 look(const std::vector<Bounded>& solids, float x, float y, float nearest, float farthest) {
    float depth = nearest;
    for (int step = 0; step < 90 && depth > farthest; step++) {
        const Skin here = Skin(solids, {x, y, depth});
        if (here.distance < 0.04f) {
            // The way the surface faces, from how the distance changes towards four corners of a
            // cube; this takes four looks instead of six along the axes.
            constexpr float E = 0.25f;
            Spot3 facing = {};
            for (const Spot3 way : {Spot3{1, -1, -1}, {-1, -1, 1}, {-1, 1, -1}, {1, 1, 1}})
                facing = facing + way * Skin(solids, Spot3{x, y, depth} + way * E).distance;
            facing = facing * (1 / std::max(length(facing), 1e-6f));
            return {depth, facing.dot(LIGHT), here.material};
        }
        // Nine tenths of the way, as `ball` only estimates its distance and a full step could pass
        // through something thin. The least step keeps a ray that grazes a surface from standing
        // still.
        depth -= std::max(here.distance * 0.9f, 0.04f);
    }
    return {};
}

// What lies behind something nearer to the light gets less of it.
void add_shadows(View& view) {
    const View before = view;
    // Distances count in pixels.
    const auto points = [&view](float pixels) {
        // With three points to a pixel, 1.7 pixels are 5 points, so shadows are equally wide
        // whatever `fine` is.
        return static_cast<int>(std::lround(pixels * static_cast<float>(view.fine)));
    };
    for (int y = 0; y < view.height; y++)
        for (int x = 0; x < view.width; x++) {
            Point3& own = view.at(x, y);
            if (own.material == Skin::NOTHING)
                continue;
            float hidden = 0;
            // Walks up to 10 pixels towards the light and asks how far things there rise above the
            // ray. What rises by 1.5 hides fully, less the further away it is: 3 above at 1.4
            // pixels hides 1 - 1.4 / 13 = 0.89. What stands 14 or more in front casts no shadow,
            // and empty points lie too deep to cast any.
            for (float away = 0.7f; away <= 10; away += 0.7f) {
                const int at_x = x + points(LIGHT.x * away), at_y = y - points(LIGHT.y * away);
                if (!before.holds(at_x, at_y))
                    break;
                const float over = before.at(at_x, at_y).depth - own.depth - LIGHT.z * away;
                if (over > 0 && over < 14)
                    hidden = std::max(hidden, std::min(1.0f, over / 1.5f) * (1 - away / 13));
            }
            // Corners and folds.
            float closed = 0;
            // Eight neighbours each add up to an eighth, reached when they stand 4 or more in
            // front, so `closed` stays between 0 and 1.
            const int side = points(1.7f), corner = points(1);
            for (const auto& [dx, dy] : {std::pair{-side, 0},
                                         {side, 0},
                                         {0, -side},
                                         {0, side},
                                         {-corner, -corner},
                                         {corner, corner},
                                         {-corner, corner},
                                         {corner, -corner}})
                if (before.holds(x + dx, y + dy))
                    closed += std::clamp((before.at(x + dx, y + dy).depth - own.depth) / 4, 0.0f, 1.0f) / 8;
            own.light = own.light * (1 - 0.62f * hidden) - 0.35f * closed;
        }
}

// Where the points of a picture lie among the solids.
struct Canvas {
    int fine = 1;
    double origin_x = 0;
    double origin_y = 0;

    // The middle of a point, not its edge: with `fine` 2 and the origin at 16, point 32 lies at
    // 16.25 - 16 = 0.25.
    float x(int at) const { return static_cast<float>((at + 0.5) / fine - origin_x); }
    float y(int at) const { return static_cast<float>(origin_y - (at + 0.5) / fine); }
};

// Small tiles look only at the solids that lie behind them.
constexpr int TILE = 8;

void look_at_tile(View& view, const Canvas& canvas, const std::vector<Bounded>& all, int left, int top) {
    const int tile = TILE * canvas.fine;
    const float middle_x = canvas.x(left + tile / 2), middle_y = canvas.y(top + tile / 2);
    // A little more than from the middle of a tile to its corner, 5.8 against 5.66, so that the
    // whole tile is covered.
    constexpr float HALF = TILE / 2.0f * 1.45f;
    std::vector<Bounded> near;
    // These start the wrong way round; each solid near the tile widens them. When none is near,
    // the loops below do nothing and the points stay empty.
    float nearest = -REACH, farthest = REACH;
    for (const Bounded& one : all) {
        bool is_near = false;
        for (const Bounded::Sphere& sphere : one.spheres) {
            // Melting can swell the surface beyond the solids themselves.
            const float radius = sphere.radius + one.solid->melts + 1;
            if (std::hypot(sphere.middle.x - middle_x, sphere.middle.y - middle_y) >= radius + HALF)
                continue;
            is_near = true;
            nearest = std::max(nearest, sphere.middle.z + radius);
            farthest = std::min(farthest, sphere.middle.z - radius);
        }
        if (is_near)
            near.push_back(one);
    }
    // All rays of the tile go together until something comes as near as the tile is wide.
    while (nearest > farthest) {
        // What is free around the middle ray, less the half width of the tile, is free for all its
        // rays: a distance of 20 gives 17 - 5.8 = 11.2.
        const float free = Skin(near, {middle_x, middle_y, nearest}).distance * 0.85f - HALF;
        if (free < 0.5f)
            break;
        nearest -= free;
    }
    for (int y = top; y < std::min(top + tile, view.height) && !near.empty(); y++)
        for (int x = left; x < std::min(left + tile, view.width); x++)
            view.at(x, y) = look(near, canvas.x(x), canvas.y(y), nearest, farthest);
}

// What most points of a pixel show.
struct Seen {
    int material = Skin::NOTHING;
    double light = 0;
    float depth = -REACH;
};

// A pixel shows something only if more than half of its points do, that is 5 of 9 or 3 of 4. Light
// and depth are averaged over the commonest material alone, so materials don't mix at an edge; on
// a tie the one used first wins.
Seen reduced(const View& view, int x, int y) {
    std::array<int, MOST_MATERIALS> counts = {};
    std::array<double, MOST_MATERIALS> sums = {};
    std::array<float, MOST_MATERIALS> near = {};
    int covered = 0;
    for (int i = 0; i < view.fine * view.fine; i++) {
        const Point3& point = view.at(x * view.fine + i % view.fine, y * view.fine + i / view.fine);
        if (point.material == Skin::NOTHING)
            continue;
        const auto material = static_cast<size_t>(point.material);
        covered++;
        counts[material]++;
        sums[material] += point.light;
        near[material] += point.depth;
    }
    if (covered * 2 <= view.fine * view.fine)
        return {};
    const auto most = static_cast<size_t>(std::max_element(counts.begin(), counts.end()) - counts.begin());
    return {static_cast<int>(most), sums[most] / counts[most], near[most] / static_cast<float>(counts[most])};
}

}

// `by` is measured along the stand's own axes, so after a turn it goes the turned way.
Stand Stand::moved(Spot3 by) const {
    Stand made = *this;
    made.place = outward(by);
    return made;
}

// Turns about the stand's own axes, one after the other, so the order counts. Turned right by 90
// degrees, its front points where its x axis did.
Stand Stand::turned(float right, float up, float tilt) const {
    const auto turn = [](Spot3& a, Spot3& b, float degrees) {
        const float c = std::cos(degrees * RADIANS), s = std::sin(degrees * RADIANS);
        // `b` needs the old `a`, which the next line overwrites.
        const Spot3 old = a;
        a = a * c + b * s;
        b = b * c - old * s;
    };
    Stand made = *this;
    turn(made.axes[2], made.axes[0], right);
    turn(made.axes[2], made.axes[1], up);
    turn(made.axes[1], made.axes[0], tilt);
    return made;
}

// Undoes `outward` without an inverse. This holds only while the axes have length 1 and stand at
// right angles, which turning preserves.
Spot3 Stand::inward(Spot3 point) const {
    const Spot3 own = point - place;
    return {own.dot(axes[0]), own.dot(axes[1]), own.dot(axes[2])};
}

Spot3 Stand::outward(Spot3 point) const {
    return place + axes[0] * point.x + axes[1] * point.y + axes[2] * point.z;
}

// Sets the material for the solids added from here on. Ramps are told apart by address, and their
// place in `_ramps` is the number that solids carry.
void Model::of(std::string_view material) {
    const Ramp* own = &ramp(material, _materials);
    const auto found = std::find(_ramps.begin(), _ramps.end(), own);
    // For a new ramp this is the old size, just the place it gets below. It must be worked out
    // before `push_back` makes `found` invalid.
    _material = static_cast<uint8_t>(found - _ramps.begin());
    if (found == _ramps.end()) {
        _ramps.push_back(own);
        _names.emplace_back(material);
    }
    if (_ramps.size() > MOST_MATERIALS)
        throw Fault("a model has too many materials");
}

Solid& Model::_add(Solid::Kind kind, Spot3 from, Spot3 size, float melts) {
    Solid& solid = _solids.emplace_back();
    solid.kind = kind;
    solid.from = from;
    solid.size = size;
    solid.melts = melts;
    solid.material = _material;
    solid.stand = _stand;
    return solid;
}

Solid& Model::ball(Spot3 middle, Spot3 radii, float melts) {
    return _add(Solid::Kind::ball, middle, radii, melts);
}

Solid& Model::box(Spot3 middle, Spot3 half, float round, float melts) {
    Solid& solid = _add(Solid::Kind::box, middle, half, melts);
    solid.thick = round;
    return solid;
}

Solid& Model::rod(Spot3 from, Spot3 to, float thick, float thick_far, float melts) {
    Solid& solid = _add(Solid::Kind::rod, from, to, melts);
    solid.thick = thick;
    solid.thick_far = thick_far;
    return solid;
}

Solid& Model::ring(Spot3 middle, float radius, float thick, float melts) {
    return _add(Solid::Kind::ring, middle, {radius, thick, 0}, melts);
}

Solid& Model::drum(Spot3 middle, float radius, float half, float round, float melts) {
    Solid& solid = _add(Solid::Kind::drum, middle, {radius, half, 0}, melts);
    solid.thick = round;
    return solid;
}

Image Model::seen(int width, int height, double origin_x, double origin_y, bool outlined) const {
    // Small pictures get nine points for each pixel, larger ones four.
    const int fine = std::max(width, height) > 64 ? 2 : 3;
    View view{fine, width * fine, height * fine,
              std::vector<Point3>(static_cast<size_t>(width * height * fine * fine))};
    const std::vector<Bounded> all(_solids.begin(), _solids.end());
    for (int top = 0; top < view.height; top += TILE * fine)
        for (int left = 0; left < view.width; left += TILE * fine)
            look_at_tile(view, {fine, origin_x, origin_y}, all, left, top);
    // Must come before the reduction, as it needs the depth of each single point.
    add_shadows(view);

    std::vector<Seen> pixels(static_cast<size_t>(width * height));
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            pixels[static_cast<size_t>(y * width + x)] = reduced(view, x, y);
    // Outside the picture counts as empty, so the edge needs no case of its own.
    const auto depth_at = [&](int x, int y) {
        return x < 0 || y < 0 || x >= width || y >= height ? -REACH : pixels[static_cast<size_t>(y * width + x)].depth;
    };
    Image picture(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const Seen& own = pixels[static_cast<size_t>(y * width + x)];
            // The depth of whichever of the four neighbours stands furthest in front. A pixel more
            // than 5 behind it gets a darker line, and an empty one beside anything solid gets the
            // outline, which therefore lies around the shape and not on it.
            const float before =
                std::max({depth_at(x - 1, y), depth_at(x + 1, y), depth_at(x, y - 1), depth_at(x, y + 1)});
            if (own.material != Skin::NOTHING)
                picture.set(x, y, _toned(own.material, own.light, before - own.depth > 5, x, y, width, height));
            else if (outlined && before > -REACH)
                picture.set(x, y, OUTLINE);
        }
    return picture;
}

Pixel Model::_toned(int material, double lit, bool is_behind, int x, int y, int width, int height) const {
    const Ramp& own = *_ramps[static_cast<size_t>(material)];
    // What lies lower and further right gets a little less.
    const double place = 0.08 - 0.2 * (static_cast<double>(x) / width + 1.6 * y / height) / 2.6;
    // The high power keeps the gloss to where the light falls almost straight: 0.9 leaves 0.23,
    // 0.5 next to nothing. Without the `max`, a side turned away would shine too, since an even
    // power makes it positive.
    double light = 0.14 + place + 0.66 * lit + own.shine * std::pow(std::max(0.0, lit), 14) * 0.7;
    light += (speck(x, y) - 0.5) * own.grain * 0.6;
    // A line where something stands clearly before something else.
    return own.tone(is_behind ? light - 0.22 : light);
}
