// retro_room_rays.h
// How light spreads in a room: rays through a grid of small cubes, from what shines to every corner of its faces and
// back from the walls. Plain numbers, so that it can be worked out beside the frames.
#pragma once
#include <vector>

#include "Platform/Core/space.h"
#include "Platform/Space/mesh.h"

namespace retro_room_rays {

// How much of each kind of light there is: windows, lamps, fire.
struct Light {
    float windows = 0, lamps = 0, fire = 0;

    Light operator+(Light o) const { return {windows + o.windows, lamps + o.lamps, fire + o.fire}; }
    Light operator*(float f) const { return {windows * f, lamps * f, fire * f}; }
};
// What a corner's colour can hold.
constexpr float MOST = 4;

// A hole in a wall or in the roof.
struct Window {
    // Along it to both sides, and into the room: all of length 1.
    Point3 middle = {}, along = {}, up{0, 1, 0}, into = {};
    // Half its width and its height.
    double half = 0, tall = 0, strength = 1;
};
struct Lamp {
    Point3 at = {};
    double strength = 1;
    // A shade keeps most of it from the ceiling.
    bool shaded = false;
};
struct Sources {
    std::vector<Window> windows = {};
    std::vector<Lamp> lamps = {}, fires = {};
    // Where the sun shines to; nowhere for a room without it.
    Point3 sun = {};
};

// At the height of a chest, every half metre; in large halls less often.
struct Air {
    static constexpr double HIGH = 1.25;
    double apart = 0.5;
    Point from = {};
    int across = 0, down = 0;
    std::vector<Light> lights = {};

    Light at(Point place) const;
};

using Triangles = std::vector<Vertex3>;
struct Lit {
    // Three corners each, as they came, large ones cut. Colours hold the root of each kind's share of `MOST`, and
    // whether something stands between the corner and the sun's windows.
    std::vector<Triangles> parts = {};
    Air air = {};
};
Lit light(std::vector<Triangles> parts, const Sources& sources);

}
