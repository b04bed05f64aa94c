// solids.h
// Things and bodies in real sizes, put together from solids: look.h shows them from anywhere, lit, in hard pixels.
//
// All lengths are centimetres; x points to the viewer's right, y up, z toward the viewer. A brush does this:
//
//   Solids all(materials);
//   all.of("pale_wood");                                 // or "#8a5a3c", or a Stuff of its own
//   all.box({0, 74, 0}, {60, 2, 35});                    // a table, as half sides
//   all.of("steel").rod({-50, 0, 30}, {-50, 72, 30}, 2); // its leg
//   const Sight sight = seen_from({40, 150, 260}, {0, 60, 0}, 320, 180, 40);  // 40° wide
//   Light light;                                         // daylight from the upper left; or lamps:
//   light.lamps.push_back({{-40, 180, 30}, {1, 0.7f, 0.4f}, 20});
//   return picture(all, sight, light, {.tones = 13});
//
// Rows do the same without code: see Brushes/scene.cpp.
#pragma once
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/colour.h"
#include "Platform/Core/plane.h"
#include "Tools/Art/Solids/spots.h"
#include "Tools/Art/materials.h"

// What one sees at a spot of a surface, before light falls on it.
struct Touch {
    Colour colour;
    // Lighter or darker than the rest of it.
    float light = 0;
    float shine = 0;
};
// Changes it by the place on the thing: boards, bricks, checks. prints.h has the usual ones.
using Print = std::function<void(Spot3 own, Touch& touch)>;

struct Stuff {
    Colour colour;
    float shine = 0;
    // How much it varies from pixel to pixel, in tones.
    float grain = 0;
    Print print = nullptr;
    // Shows even where it fills but a quarter of a pixel: eyes, wires.
    bool wins = false;
    // Shines by itself, 1 and more.
    float glows = 0;
    // Skin and hair: how much softer shadows and corners are on them.
    float tender = 0;
};

// One of the rings that a tube is drawn around: how far it reaches to both sides, and forward and back.
struct Ring {
    Spot3 at;
    float wide = 1;
    float deep = 0;
};

// How cloth lies: ridges by this share of the radius, so far apart, across the tube or along it.
struct Folds {
    float high = 0;
    float apart = 6;
    bool along = false;
    // Centimetres by which the end is torn.
    float torn = 0;
};

class Solids {
public:
    struct Triangle {
        uint32_t corners[3];
        uint16_t stuff;
    };

    explicit Solids(Materials& materials) : _materials(materials) {}

    // What follows is of this, or stands here.
    Solids& of(std::string_view material);
    Solids& of(Stuff stuff);
    // One of `stuffs`, again.
    Solids& of_known(uint16_t stuff) {
        _stuff = stuff;
        return *this;
    }
    // A known material, to be changed a little.
    Stuff stuff(std::string_view material) const;
    Solids& stand(const Stand& stand);
    const Stand& stand() const { return _stand; }

    void ball(Spot3 middle, Spot3 radii, int fine = 12);
    void box(Spot3 middle, Spot3 half, float bevel = 0.3f);
    // Round, with a thickness at each end; a thickness is a radius here and everywhere.
    void rod(Spot3 from, Spot3 to, float thick, float thick_far = -1, int around = 10);
    // A smooth tube through all rings, closed at both ends. `wide` lies along the stand's x as far as its way allows.
    void tube(std::span<const Ring> rings, const Folds& folds = {}, int around = 16, float step = 2);
    // Turned on a lathe: points of (how far along, radius), from a place in a direction. Ends are closed, but for
    // rings, whose outline ends where it began.
    void turned(Spot3 from, Spot3 way, std::span<const Point> outline, int around = 20);
    // A board: its outline in x and y cut out, so thick to both sides of z = 0 of the stand, with bevelled edges.
    void board(std::vector<Point> outline, float thick, float bevel = 0.2f);
    // Hair, fur, grass: a flat strip along these points, narrowing to its end, lit as if it faced `facing`.
    void strip(std::span<const Spot3> points, float wide, Spot3 facing, float narrow = 0.2f);
    // Four corners, counter-clockwise as seen from before: walls, paper, panes.
    void sheet(Spot3 a, Spot3 b, Spot3 c, Spot3 d);
    // Soft solids that melt into each other, cut so finely.
    void melted(const Model& model, float fine);

    // All of other ones, as they stand there.
    void put(const Solids& others);

    // What was added since there were so many corners, moved by a function; its light follows.
    void bend(size_t since, const std::function<Spot3(Spot3)>& moved);
    // Cuts away the triangles since so many whose middle is of this kind.
    void carve(size_t since, const std::function<bool(Spot3)>& is_away);

    std::vector<Spot3> at;
    std::vector<Spot3> facing;
    // Places on the thing itself, for prints.
    std::vector<Spot3> own;
    std::vector<Triangle> triangles;
    std::vector<Stuff> stuffs;

private:
    uint32_t _corner(Spot3 place, Spot3 faces, Spot3 print);
    uint32_t _corner(Spot3 place, Spot3 faces) { return _corner(place, faces, place); }
    void _triangle(uint32_t a, uint32_t b, uint32_t c);
    void _smooth(size_t first_corner, size_t first_triangle);

    Materials& _materials;
    Stand _stand;
    uint16_t _stuff = 0;
    // Materials of the table by name, once for each.
    std::vector<std::pair<std::string, uint16_t>> _named;
};
