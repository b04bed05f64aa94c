// shading.h
// Shaders of the 3D world: `Data/Shaders/Space/<name>.glsl` holds parameters as 2D shaders do (see "shader.h") and one
// function over a common prelude, the colour at a place of the surface, as files have colours:
//
//     uniform sampler2D mask;   // smooth
//     uniform float wet_amount; // 0.6
//     vec4 paint(vec2 at) { return picture(at) * vec4(vec3(1.0 - 0.3 * wet_amount), 1.0); }
//
// Light, glow, fog, cover and the final encoding follow by themselves, as the finish says. Beside its parameters a
// shader may use:
//
//     vec4 picture(vec2 at)   the finish's picture, hard and repeated; white without one. `at` runs from (0, 0) upper
//                             left to (1, 1) lower right, and on beyond; of a sprite it shows the part that is drawn
//     vec4 tint               the finish's tint; the result is not multiplied by it
//     vec4 colour             the vertex colour, or numbers of the maker's choice
//     vec4 copy               the four reals of a copy
//     vec3 place, normal      in the world, in metres; the normal looks to the camera's side
//     vec3 eye                where the camera is
//     vec3 toward             from the camera to this place, length 1
//     vec2 heading            of a sky: around, 0 to 1, and up, from 0 at the horizon to 1
//     float away              how far that is
//     float time              seconds; kept small
//     vec3 glow               set it for light that comes on top, whatever shines on the surface
//     float speck(vec2), noise(vec2), grey(vec3)   as in 2D
//
// Drivers without a card go through all branches of a shader in every pixel. So a sky is compiled twice, and leaves out
// between `#ifndef MAPPED` and `#endif` what only a lively one shows (see "environment.h"). And light that the vertex
// colours know is reckoned at the corners, by a second function; `paint` then stands behind an `#else`:
//
//     #ifdef AT_CORNERS
//     vec3 corner_light(vec4 colour) { return lamp_colour.rgb * colour.r; }
//     #else
#pragma once
#include <compare>
#include <string>

namespace space_parts {

// What a program of the 3D view must be able to do; each combination is compiled when it is first needed.
struct Shading {
    bool lit = true;
    bool fogged = true;
    bool cut = false;
    bool glows = false;
    // A shader of its own, and the sky's.
    bool own = false;
    bool sky = false;
    // All of the sky at once, as a map: around and up.
    bool mapped = false;
    // Room for lamps, and whether any of them shines in a cone.
    int lamps = 0;
    bool cones = false;
    // What is small takes light and fog at its corners: that costs much less, and nobody sees it.
    bool by_corner = false;

    auto operator<=>(const Shading&) const = default;
};

// Pixels of the sky's map: around, and from the horizon up, with one row for all below.
constexpr int SKY_AROUND = 1024, SKY_UP = 257;

constexpr int MOST_LAMPS = 8;
// Few sizes: every program takes time to compile. Corners are few and bear some dark lamps more than pixels do.
constexpr int room_for(int lamps, bool by_corner) {
    int room = by_corner ? MOST_LAMPS / 2 : 1;
    while (room < lamps)
        room *= 2;
    return lamps == 0 ? 0 : room;
}

// Of what stands in `body` it takes the light at the corners.
std::string vertex_shader(const Shading& shading, const std::string& body);
std::string prelude(const Shading& shading);
// What follows where there is no shader of its own.
extern const std::string PLAIN;

}
