/*
 * Works out how much light from windows, lamps and fires reaches the corners of a room's
 * triangles, and packs it into their colours. A Room first turns the triangles into a grid of
 * small cubes through which rays are walked, and gathers the faces in it into patches. The patches
 * get their direct light, then pass light among themselves for a few rounds, and only after that
 * can the light at a place be asked for. The triangles are then cut smaller, each distinct corner
 * is lit once, and a coarse grid of light in the air is added. The room keeps a reference to the
 * sources, so these must outlive it.
 */
#include "Systems/Retro/Rooms/retro_room_rays.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <unordered_map>

using namespace retro_room_rays;

namespace {

struct Vec {
    float x = 0, y = 0, z = 0;

    Vec() = default;
    Vec(float its_x, float its_y, float its_z) : x(its_x), y(its_y), z(its_z) {}
    explicit Vec(Point3 p) : x(static_cast<float>(p.x)), y(static_cast<float>(p.y)), z(static_cast<float>(p.z)) {}
    Vec operator+(Vec o) const { return {x + o.x, y + o.y, z + o.z}; }
    Vec operator-(Vec o) const { return {x - o.x, y - o.y, z - o.z}; }
    Vec operator*(float f) const { return {x * f, y * f, z * f}; }
    float dot(Vec o) const { return x * o.x + y * o.y + z * o.z; }
    Vec cross(Vec o) const { return {y * o.z - z * o.y, z * o.x - x * o.z, x * o.y - y * o.x}; }
    float length() const { return std::sqrt(dot(*this)); }
    // A vector without length stays zero, so nothing is divided by zero.
    Vec direction() const {
        const float size = length();
        return size > 0 ? *this * (1 / size) : Vec{};
    }
};

Vec place_of(const Vertex3& corner) {
    return {corner.x, corner.y, corner.z};
}
Vec normal_of(const Vertex3& corner) {
    return {corner.nx, corner.ny, corner.nz};
}
// Which side is the front comes from the corners' normals, not from the order of the corners.
// Normals that cancel out give a zero vector.
Vec facing(const Vertex3* corners) {
    return (normal_of(corners[0]) + normal_of(corners[1]) + normal_of(corners[2])).direction();
}
// Half the cross product of two sides: sides of 3 and 4 at a right angle give 6.
float area(const Vertex3* corners) {
    const Vec a = place_of(corners[0]);
    return (place_of(corners[1]) - a).cross(place_of(corners[2]) - a).length() / 2;
}

// What walls give back.
constexpr float RETURNED = 0.73f;
// Rounds after the first throw. Direct light thrown once is there before them, so with two rounds
// light can leave up to three walls before it reaches a place.
constexpr int BOUNCES = 2;
constexpr float PI = 3.14159265f;

// Ways over a half sphere around +y, as many toward each part of it as light counts there.
template <size_t COUNT>
std::array<Vec, COUNT> half_sphere() {
    std::array<Vec, COUNT> ways;
    for (size_t i = 0; i < COUNT; i++) {
        // The root spreads the points evenly over a disc, and lifting them onto the half sphere
        // crowds them toward +y. Of ten ways, the first has a share of 0.05 and goes 0.22 out and
        // 0.97 up. As the crowding already holds the weight of the slant, the rays can be averaged
        // plainly.
        const float share = (static_cast<float>(i) + 0.5f) / COUNT, out = std::sqrt(share);
        // A turn of about 137.5 degrees from one way to the next makes a spiral, where a simple
        // fraction of a circle would line them up in spokes.
        const float turn = static_cast<float>(i) * 2.39996f;
        ways[i] = {out * std::cos(turn), std::sqrt(1 - share), out * std::sin(turn)};
    }
    return ways;
}

// The room as small cubes that are full or empty; groups of them know the light that their faces throw back.
class Cubes {
public:
    explicit Cubes(const std::vector<Triangles>& parts) {
        Box3 box;
        for (const Triangles& part : parts)
            for (const Vertex3& corner : part)
                box.take_in(corner.place());
        // Without corners the grid keeps no cubes, and follow() then finds every start outside it
        // and meets nothing.
        if (box.empty())
            return;
        constexpr double FINEST = 0.1, MOST_CUBES = 1.2e6;
        const Point3 size = box.size();
        // The cubes grow with the room so that their number stays bounded. A room of 10 by 3 by 20
        // would get 0.08 and so keeps 0.1; one of 40 by 5 by 40 gets about 0.19.
        _side = static_cast<float>(std::max(FINEST, std::cbrt(size.x * size.y * size.z / MOST_CUBES)));
        // Two empty cubes of margin on the low sides, so that no face lies in the outermost layer.
        _least = Vec(box.least) - Vec{2, 2, 2} * _side;
        const auto count = [this](double length) {
            // Leaves a margin at the high end too and rounds to a multiple of GROUP, without which
            // the groups wouldn't divide the grid evenly. A length of 30 cubes gives 36.
            return (static_cast<int>(length / _side) + 5 + GROUP) / GROUP * GROUP;
        };
        _count = {count(size.x), count(size.y), count(size.z)};
        _full.resize(static_cast<size_t>(_count[0]) * static_cast<size_t>(_count[1]) * static_cast<size_t>(_count[2]));
        // Six places for each group, one for each way a face can look; -1 means that there is no
        // patch.
        _faces.resize(_full.size() / (GROUP * GROUP * GROUP) * 6, -1);
        for (const Triangles& part : parts)
            for (size_t i = 0; i + 2 < part.size(); i += 3)
                _fill(&part[i]);
        // The outermost layer is marked last, over whatever was filled. Each ray ends there at the
        // latest, which is why follow() needs no bounds check at each step.
        for (int x = 0; x < _count[0]; x++)
            for (int y = 0; y < _count[1]; y++)
                for (int z = 0; z < _count[2]; z++)
                    if (x == 0 || y == 0 || z == 0 || x == _count[0] - 1 || y == _count[1] - 1 || z == _count[2] - 1)
                        _full[_index({x, y, z})] = OUTSIDE;
        // Until here, place and normal are sums over the samples. A patch is only made together
        // with its first sample, so its weight is at least 1.
        for (Patch& patch : _patches) {
            patch.place = patch.place * (1 / patch.weight);
            patch.normal = patch.normal.direction();
        }
    }

    float side() const { return _side; }

    struct Patch {
        Vec place, normal;
        float weight = 0;
        Light direct, thrown;
    };
    // Room writes the light into these. Their order and number must stay, since _faces holds
    // indices into them.
    std::vector<Patch>& patches() { return _patches; }

    // The patch that a ray meets within its reach, null for none; `meets` tells whether it met anything.
    const Patch* follow(Vec from, Vec way, float reach, bool& meets) const {
        meets = false;
        // From here on lengths are counted in cubes. The way must have length 1, or the distances
        // compared with the reach would be wrong.
        const Vec start = (from - _least) * (1 / _side);
        const std::array<float, 3> at = {start.x, start.y, start.z}, to = {way.x, way.y, way.z};
        std::array<int, 3> cube{};
        std::array<float, 3> next{}, each{};
        // How far to move in the array for one cube along x, y and z. It must agree with _index,
        // where x runs fastest, then z, then y.
        std::array<std::ptrdiff_t, 3> step = {1, static_cast<std::ptrdiff_t>(_count[0]) * _count[2], _count[0]};
        for (size_t i = 0; i < 3; i++) {
            cube[i] = static_cast<int>(at[i]);
            // The place is tested for below zero itself, since the cast cuts toward zero and would
            // turn -0.5 into cube 0.
            if (at[i] < 0 || cube[i] >= _count[i])
                return nullptr;
            // The distance along the ray from one cube border to the next on this axis. A ray that
            // hardly moves on it gets a huge value, so this border is not the next one.
            each[i] = std::abs(to[i]) > 1e-6f ? 1 / std::abs(to[i]) : 1e9f;
            // The distance to the first border. From 2.25 with a slope of 0.5, borders are 2 apart
            // and the first comes after 2 * 0.75 = 1.5; with -0.5 it comes after 2 * 0.25 = 0.5.
            next[i] =
                each[i] * (to[i] < 0 ? at[i] - static_cast<float>(cube[i]) : static_cast<float>(cube[i] + 1) - at[i]);
            if (to[i] < 0)
                step[i] = -step[i];
        }
        // The face it starts from, and what touches it, doesn't count.
        constexpr float SKIPPED = 1.4f;
        const uint8_t* here = &_full[_index(cube)];
        const float end = reach / _side;
        for (float gone = 0; gone < end;) {
            if (*here != EMPTY) {
                // Leaving the room is not a hit, so `meets` stays false.
                if (*here == OUTSIDE)
                    return nullptr;
                if (gone > SKIPPED) {
                    meets = true;
                    // The patch can be null even though `meets` is true, when no face there looks
                    // toward the ray. Ask `meets` about blocking and the pointer about light.
                    return _thrower(static_cast<size_t>(here - _full.data()), to);
                }
            }
            // The axis whose border comes first; the ray enters the next cube through it.
            const size_t axis = next[0] < next[1] ? (next[0] < next[2] ? 0 : 2) : (next[1] < next[2] ? 1 : 2);
            gone = next[axis];
            next[axis] += each[axis];
            here += step[axis];
        }
        return nullptr;
    }
    bool free(Vec from, Vec to) const {
        const Vec way = to - from;
        const float length = way.length();
        bool meets = false;
        // Stops one and a half cubes before the target, so that the wall or lamp it sits in
        // doesn't block it. When the two are nearer than that, the reach is negative and the way
        // counts as free.
        follow(from, way * (1 / std::max(length, 1e-6f)), length - 1.5f * _side, meets);
        return !meets;
    }

private:
    // Cubes in a group, each way.
    static constexpr int GROUP = 2;
    // Of a cube; the outermost ones end every ray.
    static constexpr uint8_t EMPTY = 0, FULL = 1, OUTSIDE = 2;

    size_t _index(const std::array<int, 3>& cube) const {
        return (static_cast<size_t>(cube[1]) * static_cast<size_t>(_count[2]) + static_cast<size_t>(cube[2])) *
                   static_cast<size_t>(_count[0]) +
               static_cast<size_t>(cube[0]);
    }
    // Gives the first of the group's six places in _faces; the way is added to it.
    size_t _group(const std::array<int, 3>& cube) const {
        return ((static_cast<size_t>(cube[1] / GROUP) * static_cast<size_t>(_count[2] / GROUP) +
                 static_cast<size_t>(cube[2] / GROUP)) *
                    static_cast<size_t>(_count[0] / GROUP) +
                static_cast<size_t>(cube[0] / GROUP)) *
               6;
    }
    // Which of six ways comes closest.
    static size_t _way(const std::array<float, 3>& normal) {
        size_t axis = 0;
        for (size_t i = 1; i < 3; i++)
            if (std::abs(normal[i]) > std::abs(normal[axis]))
                axis = i;
        // Two numbers for each axis, the odd one for the negative way: a normal straight down
        // gives 1 * 2 + 1 = 3.
        return axis * 2 + (normal[axis] < 0);
    }

    const Patch* _thrower(size_t index, const std::array<float, 3>& way) const {
        // Takes the index apart again in the reverse order of _index.
        const auto across = static_cast<size_t>(_count[0]), deep = static_cast<size_t>(_count[2]);
        const size_t group = _group({static_cast<int>(index % across), static_cast<int>(index / across / deep),
                                     static_cast<int>(index / across % deep)});
        // The faces that look toward the ray, the straightest first.
        std::array<size_t, 3> axes = {0, 1, 2};
        std::ranges::sort(axes, [&](size_t a, size_t b) { return std::abs(way[a]) > std::abs(way[b]); });
        // A ray can only see faces that look against it, so the sign is turned round: one that
        // goes toward +x asks for the face that looks toward -x. If none of the three exists, as
        // when it comes from behind a wall, there is no light to give.
        for (const size_t axis : axes)
            if (const int patch = _faces[group + axis * 2 + (way[axis] > 0)]; patch >= 0)
                return &_patches[static_cast<size_t>(patch)];
        return nullptr;
    }

    void _fill(const Vertex3* corners) {
        // A hair behind the face.
        constexpr float BEHIND = 0.02f;
        const Vec a = place_of(corners[0]), b = place_of(corners[1]) - a, c = place_of(corners[2]) - a;
        const Vec normal = facing(corners);
        const float longest = std::max({b.length(), c.length(), (c - b).length()});
        // Samples lie at most 0.55 of a cube apart along the longest side, so that the filled
        // cubes leave no holes. A side of 1 with cubes of 0.1 is cut into 19 steps.
        const int steps = std::max(1, static_cast<int>(std::ceil(longest / (_side * 0.55f))));
        for (int i = 0; i < steps; i++)
            for (int j = 0; i + j < steps; j++) {
                // The shift of 0.33 keeps each sample inside the triangle, because u + v stays
                // below 1.
                const float u = (static_cast<float>(i) + 0.33f) / static_cast<float>(steps),
                            v = (static_cast<float>(j) + 0.33f) / static_cast<float>(steps);
                const Vec place = a + b * u + c * v;
                // A wall that lies right on a border between cubes would otherwise fill cubes on
                // the room's side by rounding.
                const Vec at = (place - normal * BEHIND - _least) * (1 / _side);
                const std::array<int, 3> cube = {static_cast<int>(at.x), static_cast<int>(at.y),
                                                 static_cast<int>(at.z)};
                bool within = true;
                for (size_t k = 0; k < 3; k++)
                    within = within && cube[k] >= 0 && cube[k] < _count[k];
                if (!within)
                    continue;
                _full[_index(cube)] = FULL;
                int& face = _faces[_group(cube) + _way({normal.x, normal.y, normal.z})];
                if (face < 0) {
                    // An index and not a pointer, since the patches move in memory as their vector
                    // grows.
                    face = static_cast<int>(_patches.size());
                    _patches.emplace_back();
                }
                Patch& patch = _patches[static_cast<size_t>(face)];
                patch.place = patch.place + place;
                patch.normal = patch.normal + normal;
                patch.weight++;
            }
    }

    // This value stays when there are no corners, so side() is never zero.
    float _side = 0.1f;
    Vec _least;
    std::array<int, 3> _count{};
    std::vector<uint8_t> _full;
    // Of each group, the patch that looks each of six ways.
    std::vector<int> _faces;
    std::vector<Patch> _patches;
};

class Room {
public:
    Room(const std::vector<Triangles>& parts, const Sources& sources) : _sources(sources), _cubes(parts) {
        constexpr size_t MANY_WINDOWS = 16;
        for (const Window& window : sources.windows) {
            // Wide windows become several panes, so that light near them falls off softly. A half
            // width of 0.9 gives three across and two down. With more than 16 windows each is a
            // single pane, which keeps the number of rays down.
            const int across = sources.windows.size() > MANY_WINDOWS
                                   ? 1
                                   : std::clamp(static_cast<int>(std::lround(window.half / 0.3)), 1, 4),
                      down = sources.windows.size() > MANY_WINDOWS ? 1 : 2;
            const double width = 2 * window.half / across, height = 2 * window.tall / down;
            for (int i = 0; i < across; i++)
                for (int j = 0; j < down; j++) {
                    // The middle of the pane, moved 0.05 into the room and so off the wall. For
                    // three across and a half width of 0.9, the middles lie at -0.6, 0 and 0.6.
                    const Point3 at = window.middle + window.along * ((i + 0.5) * width - window.half) +
                                      window.up * ((j + 0.5) * height - window.tall) + window.into * 0.05;
                    // The strength goes by the pane's own area, so the panes of a window add up to
                    // the same however it is split.
                    _panes.push_back(
                        {Vec(at), Vec(window.into), static_cast<float>(16 * window.strength * width * height / M_PI)});
                }
        }
        // Has to be done for all patches before the rounds below, which read `thrown` from one
        // another. Places start 0.05 in front of the face.
        for (Cubes::Patch& patch : _cubes.patches()) {
            patch.direct = _direct(patch.place + patch.normal * 0.05f, patch.normal);
            patch.thrown = patch.direct * RETURNED;
        }
        static const auto FEW = half_sphere<10>();
        for (int bounce = 0; bounce < BOUNCES; bounce++) {
            // The new light is collected apart and written back after the round, so that no patch
            // reads light of the same round. It replaces the old light, which is why the direct
            // part is added in again each time.
            std::vector<Light> next;
            next.reserve(_cubes.patches().size());
            for (const Cubes::Patch& patch : _cubes.patches())
                next.push_back((patch.direct + _returned(patch.place + patch.normal * 0.05f, patch.normal, FEW)) *
                               RETURNED);
            for (size_t i = 0; i < next.size(); i++)
                _cubes.patches()[i].thrown = next[i];
        }
    }

    // The normal must have length 1. It uses more ways than the rounds do, because noise here
    // would show on the walls.
    Light at(Vec place, Vec normal) const {
        static const auto MANY = half_sphere<32>();
        return _direct(place, normal) + _returned(place, normal, MANY);
    }
    // Whether nothing stands between a place and the wall through which the sun comes.
    bool sunny(Vec place) const {
        const Vec toward = Vec(-_sources.sun);
        float reach = 0;
        // For each window that looks enough against the sun's way, the distance to its plane
        // divided by how fast the ray nears it: 3 away at 0.6 gives a reach of 5. The farthest
        // counts.
        for (const Window& window : _sources.windows)
            if (const float nearer = -toward.dot(Vec(window.into)); nearer > 0.2f)
                reach = std::max(reach, (place - Vec(window.middle)).dot(Vec(window.into)) / nearer);
        bool meets = false;
        // Ends two cubes early so that the window's own wall isn't met. Without a suitable window
        // the reach is 0, no ray is sent and the answer is true.
        if (reach > 0)
            _cubes.follow(place, toward, reach - 2 * _cubes.side(), meets);
        return !meets;
    }

private:
    struct Pane {
        Vec at, into;
        float strength = 1;
    };

    Light _direct(Vec place, Vec normal) const {
        Light light;
        for (const Pane& pane : _panes) {
            const Vec way = pane.at - place;
            // The lower bound keeps places close to a pane from becoming endlessly bright, and
            // avoids a division by zero.
            const float square = std::max(way.dot(way), 0.12f), near = 1 / std::sqrt(square);
            // The first is how squarely the face looks at the pane, the second how squarely the
            // pane looks at the place. If either isn't positive, one is behind the other.
            const float slant = normal.dot(way) * near, out = -pane.into.dot(way) * near;
            if (slant <= 0 || out <= 0)
                continue;
            // From below one sees the sky, from above the ground.
            const float sky = 0.85f + 0.75f * std::clamp(way.y * near, -0.5f, 0.6f);
            // At equal height the sky factor is 0.85; it goes up to 1.3 for a place well below the
            // pane and down to 0.475 for one above.
            const float strength = pane.strength * slant * out * sky / square;
            // The ray is the costly part, so it is only sent for light strong enough to count.
            if (strength > 0.002f && _cubes.free(place, pane.at))
                light.windows += strength;
        }
        light.lamps = _from(_sources.lamps, place, normal);
        light.fire = _from(_sources.fires, place, normal);
        return light;
    }

    float _from(const std::vector<Lamp>& lamps, Vec place, Vec normal) const {
        constexpr float ENERGY = 1.7f, OVER_SHADE = 0.18f;
        float light = 0;
        for (const Lamp& lamp : lamps) {
            const Vec way = Vec(lamp.at) - place;
            const float square = std::max(way.dot(way), 0.1f), slant = normal.dot(way) / std::sqrt(square);
            if (slant <= 0)
                continue;
            // A negative height means that the lamp is below the place, where its shade lets
            // through only 0.18 of the light.
            const float shade = lamp.shaded && way.y < 0 ? OVER_SHADE : 1;
            const float strength = ENERGY * static_cast<float>(lamp.strength) * shade * slant / square;
            if (strength > 0.002f && _cubes.free(place, Vec(lamp.at)))
                light += strength;
        }
        return light;
    }

    template <size_t COUNT>
    Light _returned(Vec place, Vec normal, const std::array<Vec, COUNT>& ways) const {
        // Two directions along the face that carry the half sphere from +y over to the normal. For
        // floors and ceilings another helper axis is needed, since the cross product of two
        // parallel vectors is zero.
        const Vec side = (std::abs(normal.y) < 0.9f ? Vec{0, 1, 0} : Vec{1, 0, 0}).cross(normal).direction(),
                  other = normal.cross(side);
        Light light;
        bool meets = false;
        for (const Vec& way : ways)
            if (const Cubes::Patch* patch =
                    _cubes.follow(place, side * way.x + normal * way.y + other * way.z, 60, meets))
                light = light + patch->thrown;
        // Divides by all the ways, so rays that found no patch count as dark.
        return light * (1.0f / COUNT);
    }

    const Sources& _sources;
    Cubes _cubes;
    std::vector<Pane> _panes;
};

// Only place and texture position are mixed. The rest, the normal among it, comes from the first
// corner.
Vertex3 halfway(const Vertex3& a, const Vertex3& b) {
    Vertex3 c = a;
    const auto mixed = [](float x, float y) { return (x + y) / 2; };
    c.x = mixed(a.x, b.x);
    c.y = mixed(a.y, b.y);
    c.z = mixed(a.z, b.z);
    c.u = mixed(a.u, b.u);
    c.v = mixed(a.v, b.v);
    return c;
}

// Always at the longest side: so neighbours are cut alike.
void cut(Triangles& to, const Vertex3& a, const Vertex3& b, const Vertex3& c, float most) {
    const float ab = (place_of(a) - place_of(b)).length(), bc = (place_of(b) - place_of(c)).length(),
                ca = (place_of(c) - place_of(a)).length();
    const float longest = std::max({ab, bc, ca});
    if (longest <= most) {
        to.insert(to.end(), {a, b, c});
        return;
    }
    // The exact comparison works because `longest` is a copy of one of the three. Each branch
    // keeps the corners in their turning order, so the halves face the same way as the whole.
    // Sides of 3, 4 and 5 with a limit of 2.5 end up as four triangles.
    if (longest == ab) {
        const Vertex3 middle = halfway(a, b);
        cut(to, a, middle, c, most);
        cut(to, middle, b, c, most);
    } else if (longest == bc) {
        const Vertex3 middle = halfway(b, c);
        cut(to, b, middle, a, most);
        cut(to, middle, c, a, most);
    } else {
        const Vertex3 middle = halfway(c, a);
        cut(to, c, middle, b, most);
        cut(to, middle, a, b, most);
    }
}

// Corners at the same place with the same normal share a key and so one colour, while two walls
// that meet keep their own. Places are rounded to 1/200 and kept in 16 bits, so they repeat after
// about 327. A normal's part becomes 1 to 15, which fits four bits.
uint64_t key_of(const Vertex3& corner) {
    const auto grid = [](float value) { return static_cast<uint64_t>(std::lround(value * 200)) & 0xffff; };
    const auto way = [](float value) { return static_cast<uint64_t>(std::lround(value * 7) + 8) & 0xf; };
    return grid(corner.x) | grid(corner.y) << 16 | grid(corner.z) << 32 | way(corner.nx) << 48 | way(corner.ny) << 52 |
           way(corner.nz) << 56;
}

uint32_t held(const Light& light, bool sunny) {
    const auto byte = [](float share) {
        // The root gives dark shades more of the 256 steps: a quarter of MOST becomes 128. Whoever
        // reads the colour must square the value again.
        return static_cast<uint32_t>(std::lround(255 * std::sqrt(std::clamp(share / MOST, 0.0f, 1.0f))));
    };
    return byte(light.windows) | byte(light.lamps) << 8 | byte(light.fire) << 16 | (sunny ? 0xff000000u : 0);
}

Air air_of(const Room& room, const std::vector<Triangles>& parts) {
    Box3 box;
    for (const Triangles& part : parts)
        for (const Vertex3& corner : part)
            box.take_in(corner.place());
    Air air;
    if (box.empty())
        return air;
    constexpr double MOST_SPOTS = 400;
    air.from = box.least.ground();
    // Spots move further apart in large rooms, to keep to about 400: a floor of 20 by 30 needs at
    // least 1.22 between them.
    air.apart = std::max(air.apart, std::sqrt(box.size().x * box.size().z / MOST_SPOTS));
    air.across = static_cast<int>(box.size().x / air.apart) + 1;
    air.down = static_cast<int>(box.size().z / air.apart) + 1;
    for (int row = 0; row < air.down; row++)
        for (int column = 0; column < air.across; column++) {
            const Point at = air.from + Point{column + 0.5, row + 0.5} * air.apart;
            Light all;
            // Adds up the light on five faces, four to the sides and one upward; nothing looks
            // down.
            for (const Vec& way : {Vec{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}, {0, 1, 0}})
                all = all + room.at(Vec(raised(at, Air::HIGH)), way) * 0.85f;
            // Stored row by row, which is the order that Air::at counts in.
            air.lights.push_back(all);
        }
    return air;
}

}

Light Air::at(Point place) const {
    if (lights.empty())
        return {};
    const Point cell = (place - from) / apart;
    // A place outside the grid takes the light of the nearest cell at its edge.
    const int column = std::clamp(static_cast<int>(cell.x), 0, across - 1),
              row = std::clamp(static_cast<int>(cell.y), 0, down - 1);
    return lights[static_cast<size_t>(row * across + column)];
}

Lit retro_room_rays::light(std::vector<Triangles> parts, const Sources& sources) {
    // The triangle count is an aim and not a strict limit. A total area of 600 gives a longest
    // side of about 0.89, while 200 would give 0.52 and so gets 0.55.
    constexpr float FINEST = 0.55f, MOST_TRIANGLES = 4500;
    const Room room(parts, sources);
    float all = 0;
    for (const Triangles& part : parts)
        for (size_t i = 0; i + 2 < part.size(); i += 3)
            all += area(&part[i]);
    // A cut triangle covers about a sixth of its longest side's square.
    const float most = std::max(FINEST, std::sqrt(all * 6 / MOST_TRIANGLES));
    Lit lit;
    struct Corner {
        Vec place, normal, inward;
        float count = 0;
    };
    std::unordered_map<uint64_t, Corner> corners;
    for (const Triangles& part : parts) {
        // One part out for each part in, in the same order, even if it is empty.
        Triangles& cut_part = lit.parts.emplace_back();
        for (size_t i = 0; i + 2 < part.size(); i += 3)
            cut(cut_part, part[i], part[i + 1], part[i + 2], most);
        for (size_t i = 0; i < cut_part.size(); i++) {
            const size_t first = i - i % 3;
            const Vec middle =
                (place_of(cut_part[first]) + place_of(cut_part[first + 1]) + place_of(cut_part[first + 2])) *
                (1 / 3.0f);
            Corner& corner = corners[key_of(cut_part[i])];
            corner.place = place_of(cut_part[i]);
            corner.normal = normal_of(cut_part[i]);
            // Sums the middles of all triangles that touch this corner; their mean tells which way
            // the face lies from it.
            corner.inward = corner.inward + middle;
            corner.count++;
        }
    }
    // In a corner of the room it would stand in the next wall.
    constexpr float INWARD = 0.08f, OUT = 0.05f;
    std::unordered_map<uint64_t, uint32_t> colours;
    for (const auto& [key, corner] : corners) {
        const Vec inward = corner.inward * (1 / corner.count) - corner.place;
        // Moves the place 0.08 along its face, but at most half the way to that mean. At a
        // distance of 0.4 the factor is 0.2, and at 0.1 it is held at 0.5, which moves it 0.05.
        // Then it is lifted off the face.
        const Vec at =
            corner.place + inward * std::min(0.5f, INWARD / std::max(inward.length(), 1e-3f)) + corner.normal * OUT;
        colours[key] = held(room.at(at, corner.normal), room.sunny(at));
    }
    for (Triangles& part : lit.parts)
        for (Vertex3& corner : part)
            corner.colour = colours[key_of(corner)];
    lit.air = air_of(room, parts);
    return lit;
}
