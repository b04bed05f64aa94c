// retro_lab_light.h
// The light of a laboratory room, worked out once: how much of neon, of screens and of cold lamps reaches each corner.
// Plain numbers, so that it can be done beside the frames.
#pragma once
#include <vector>

#include "Platform/Core/space.h"
#include "Platform/Space/mesh.h"

namespace retro_lab_light {

enum Kind { NEON, SCREENS, COLD };

// A spot that shines; to one side only, if it has a way.
struct Source {
    Kind kind = NEON;
    Point3 at = {};
    double strength = 1;
    Point3 way = {};
};
struct Sources {
    std::vector<Source> all = {};
    // Corners of the room are darker.
    Box3 room = {};

    // A line of light, in spots of a metre.
    void add_line(Kind kind, Point3 from, Point3 to, double strength, Point3 way = {});
};

using Triangles = std::vector<Vertex3>;
// The same triangles, large ones cut, with the roots of a quarter of each light as colours.
std::vector<Triangles> light(std::vector<Triangles> parts, const Sources& sources, double longest);

}
