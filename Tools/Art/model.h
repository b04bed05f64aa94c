// model.h
// Bodies put together from simple solids that melt into each other, seen from any side: people, beasts, machines,
// plants. Lit from the upper left like everything else and reduced to pixels of few tones.
//
// x points to the viewer's right, y up, z toward the viewer; one unit is one pixel of the picture.
#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Picture/image.h"
#include "Tools/Art/materials.h"
#include "Tools/Art/palette.h"

struct Spot3 {
    float x = 0;
    float y = 0;
    float z = 0;

    constexpr Spot3 operator+(Spot3 o) const { return {x + o.x, y + o.y, z + o.z}; }
    constexpr Spot3 operator-(Spot3 o) const { return {x - o.x, y - o.y, z - o.z}; }
    constexpr Spot3 operator*(float f) const { return {x * f, y * f, z * f}; }
    constexpr float dot(Spot3 o) const { return x * o.x + y * o.y + z * o.z; }
};

// A place to build in: turned and moved against the whole.
struct Stand {
    Spot3 place;
    // Its own axes, seen from the whole.
    std::array<Spot3, 3> axes = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};

    // Degrees: to the viewer's right, up, and toward the right shoulder.
    Stand turned(float right, float up = 0, float tilt = 0) const;
    Stand moved(Spot3 by) const;
    Spot3 inward(Spot3 point) const;
    Spot3 outward(Spot3 point) const;
};

struct Solid {
    enum class Kind : uint8_t { ball, box, rod, ring, drum };
    enum class Does : uint8_t { joins, cuts, paints };

    Kind kind = Kind::ball;
    Does does = Does::joins;
    // Stands on both sides of x = 0.
    bool twin = false;
    Spot3 from;
    // Radii of a ball, half sides of a box, far end of a rod, [radius, thickness] of a ring that lies flat, [radius,
    // half height] of a drum that stands.
    Spot3 size;
    // Of a rod: at both ends. Of a box or drum: how round its edges are.
    float thick = 0;
    float thick_far = 0;
    // How far it melts into what was there.
    float melts = 0;
    uint8_t material = 0;
    Stand stand;
};

// A solid and spheres that hold it and its twin.
struct Bounded {
    struct Sphere {
        Spot3 middle;
        float radius;
    };

    const Solid* solid;
    std::array<Sphere, 2> spheres;

    explicit Bounded(const Solid& own);
    // Whether some of the solid may be nearer to a point than this.
    bool reaches(Spot3 point, float within) const;
};

// What all of them make together: how far a point lies outside of it, below 0 within, and the nearest material.
struct Skin {
    static constexpr int NOTHING = -1;

    float distance;
    int material = NOTHING;

    Skin(const std::vector<Bounded>& solids, Spot3 point);
};

class Model {
public:
    explicit Model(Materials& materials) : _materials(materials) {}

    // What follows stands here, and is of this.
    void stand(const Stand& stand) { _stand = stand; }
    const Stand& stand() const { return _stand; }
    void of(std::string_view material);

    // Each gives what it added, for those who want to change more of it.
    Solid& ball(Spot3 middle, Spot3 radii, float melts = 0);
    Solid& box(Spot3 middle, Spot3 half, float round = 1, float melts = 0);
    Solid& rod(Spot3 from, Spot3 to, float thick, float thick_far, float melts = 0);
    Solid& ring(Spot3 middle, float radius, float thick, float melts = 0);
    Solid& drum(Spot3 middle, float radius, float half, float round = 0.5f, float melts = 0);

    // The whole, its origin at a pixel of a picture so large. Without an outline it joins what stands around it.
    Image seen(int width, int height, double origin_x, double origin_y, bool outlined = true) const;

    const std::vector<Solid>& solids() const { return _solids; }
    // By the numbers that solids name.
    const std::vector<std::string>& materials() const { return _names; }

private:
    Solid& _add(Solid::Kind kind, Spot3 from, Spot3 size, float melts);
    Pixel _toned(int material, double lit, bool is_behind, int x, int y, int width, int height) const;

    Materials& _materials;
    Stand _stand;
    uint8_t _material = 0;
    std::vector<const Ramp*> _ramps;
    std::vector<std::string> _names;
    std::vector<Solid> _solids;
};

inline Solid& twin(Solid& solid) {
    solid.twin = true;
    return solid;
}
inline Solid& cut(Solid& solid) {
    solid.does = Solid::Does::cuts;
    return solid;
}
// Colours the skin that it touches, and adds nothing.
inline Solid& painted(Solid& solid) {
    solid.does = Solid::Does::paints;
    return solid;
}
