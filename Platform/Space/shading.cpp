/*
 * Puts together the text of the shaders from fixed pieces, switched by the #define lines that a
 * Shading turns into. vertex_shader gives the whole text for the corners; prelude gives the head
 * of the pixels' text, to be followed by a body such as PLAIN or, with own set, one that defines
 * paint. Both must get the same Shading, since what the corners hand over and what the pixels take
 * in depend on the same names. Lamps are worked out in one of the two stages, chosen by by_corner,
 * and their functions go into that stage alone.
 */
#include "Platform/Space/shading.h"

#include "Platform/Core/format.h"
#include "Platform/Core/text.h"

using namespace space_parts;

namespace {

// In the corners' shader or in the pixels'.
constexpr std::string_view LAMP_LIGHT = R"(
// Places with 1 / range; colours with how fast they fade; ways with the cosine at the edge of a cone.
uniform vec4 lamp_places[LAMPS];
uniform vec4 lamp_colours[LAMPS];
#ifdef CONES
uniform vec4 lamp_ways[LAMPS];
#endif
vec3 one_light(int lamp, vec3 place, vec3 normal) {
    vec3 way = lamp_places[lamp].xyz - place;
    float square = dot(way, way);
    float near = inversesqrt(square);
    float share = max(1.0 - square * near * lamp_places[lamp].w, 0.0);
    float slant = max(dot(normal, way) * near, 0.0);
#ifdef CONES
    float edge = lamp_ways[lamp].w;
    slant *= smoothstep(edge, mix(edge, 1.0, 0.4), -dot(lamp_ways[lamp].xyz, way) * near);
#endif
    // Above 1 it falls off faster still. A power would take as long as all the rest.
    float fading = lamp_colours[lamp].a;
    share *= mix(1.0, share, min(fading, 1.0)) * mix(1.0, share, max(fading - 1.0, 0.0));
    return lamp_colours[lamp].rgb * (share * slant);
}
vec3 lamp_light(vec3 place, vec3 normal) {
    vec3 light = vec3(0.0);
)";

// Light adds up in linear values; files and the screen have their square roots. What is lit by L shows as its colour
// times the root of L, so that most pixels need no root of their own.
constexpr std::string_view CORNERS = R"(
layout(location = 0) in vec3 corner_place;
layout(location = 1) in vec4 corner_normal;
layout(location = 2) in vec2 corner_spot;
layout(location = 3) in vec4 corner_colour;
layout(location = 4) in uint corner_row;
layout(location = 5) in vec4 corner_copy;
uniform mat4 to_picture;
uniform mat4 to_world;
// The first row of the mesh, and 0 where all of it has that one.
uniform ivec2 rows_from;
uniform highp sampler2D rows;
uniform vec3 eye;
uniform vec3 ambient;
uniform vec3 sun;
uniform vec3 to_sun;

// Where in its picture, and the picture's layer: corners of one triangle have the same. A driver without a card takes
// time for each four reals that go from the corners to the pixels.
out vec3 its_spot;
out vec4 its_tint;
#ifdef GLOWS
flat out vec4 its_glow;
#endif
#ifdef PLACED
out vec3 its_place;
out vec3 its_normal;
out vec3 its_light;
#endif
#ifdef FOG_BY_CORNER
uniform vec4 fog;
out float its_fog;
#endif
#ifdef OWN
out vec4 its_colour;
flat out vec4 its_copy;
flat out vec4 its_part;
#endif

void main() {
    gl_Position = to_picture * vec4(corner_place, 1.0);
    int row = rows_from.x + int(corner_row) * rows_from.y;
    vec4 tint = texelFetch(rows, ivec2(0, row), 0);
    vec4 more = texelFetch(rows, ivec2(1, row), 0);
    its_spot = vec3(corner_spot * more.zw, more.x);
    its_tint = tint;
#ifdef OWN
    its_colour = corner_colour;
    its_copy = corner_copy;
    its_part = texelFetch(rows, ivec2(3, row), 0);
#else
    its_tint *= corner_colour;
#endif
#ifdef GLOWS
    its_glow = vec4(texelFetch(rows, ivec2(2, row), 0).rgb, more.y);
#endif
#if defined(LIT) || defined(PLACED) || defined(FOG_BY_CORNER)
    vec3 place = (to_world * vec4(corner_place, 1.0)).xyz;
#endif
#ifdef FOG_BY_CORNER
    its_fog = 1.0 - exp2(-fog.a * distance(place, eye));
#endif
#if defined(LIT) || defined(PLACED)
    vec3 normal = mat3(to_world) * corner_normal.xyz;
    // Both sides are lit as if they looked at the camera.
    normal *= inversesqrt(max(dot(normal, normal), 1e-12)) * (dot(normal, eye - place) < 0.0 ? -1.0 : 1.0);
    // Leaves have no side of their own: they look up and at the camera.
    if (corner_normal.xyz == vec3(0.0)) {
        vec2 toward = normalize(eye.xz - place.xz);
        normal = vec3(toward.x * 0.8, 0.6, toward.y * 0.8);
    }
#ifdef LIT
    vec3 light = ambient + sun * max(dot(normal, to_sun), 0.0);
#ifdef AT_CORNERS
    light += corner_light(corner_colour);
#endif
#if LAMPS > 0 && defined(BY_CORNER)
    light += lamp_light(place, normal);
#endif
#else
    vec3 light = vec3(1.0);
#endif
#ifdef PLACED
    its_place = place;
    its_normal = normal;
#ifdef LAMPS_BY_PIXEL
    its_light = light;
#else
    its_light = sqrt(light);
#endif
#else
    its_tint.rgb *= sqrt(light);
#endif
#endif
}
)";

// One triangle over the whole picture, as far away as can be.
constexpr std::string_view SKY_CORNERS = R"(
// From the picture's corners to the ways that are seen there.
uniform mat4 to_world;
uniform vec3 eye;
uniform vec4 sky_tint;
out vec3 its_spot;
out vec4 its_tint;
out vec3 its_place;
out vec3 its_normal;
out vec3 its_light;
out vec4 its_colour;
flat out vec4 its_copy;
flat out vec4 its_part;

void main() {
    vec2 corner = vec2(float((gl_VertexID & 1) * 4 - 1), float((gl_VertexID >> 1) * 4 - 1));
    gl_Position = vec4(corner, 1.0, 1.0);
    its_spot = vec3(corner * 0.5 + 0.5, 0.0);
    its_tint = sky_tint;
    its_place = eye + mat3(to_world) * vec3(corner, 1.0);
    its_normal = vec3(0.0, 1.0, 0.0);
    its_light = vec3(1.0);
    its_colour = its_copy = vec4(1.0);
    its_part = vec4(0.0, 0.0, 1.0, 1.0);
}
)";

// What the pixels receive, under the same conditions as in CORNERS, and the helpers for fog,
// contrast and light. The fog's share is 1 - 2^(-a * distance): with a = 0.01 it is half at 100
// metres. By pixel, the distance is the depth stretched by the slant of the pixel's way. In
// graded, the square term brings black back to exactly 0: with contrast 1.5 and middle 0.4, a
// value of 0 gives -0.6 + 0.4 + 0.2, and 0.2 gives 0.15 where a straight line would give 0.1. The
// middle is a divisor and must not be 0.
constexpr std::string_view INPUTS = R"(
uniform sampler2DArray skins;
in vec3 its_spot;
in vec4 its_tint;
#ifdef GLOWS
flat in vec4 its_glow;
#endif
#ifdef PLACED
in vec3 its_place;
in vec3 its_normal;
in vec3 its_light;
#endif
layout(location = 0) out vec4 drawn;

#ifdef FOGGED
// Its colour, and how much of it there is: the share that a metre adds.
uniform vec4 fog;
// The contrast, its middle, and how much of the colours' warmth goes with it.
uniform vec3 grading;
vec3 graded(vec3 seen) {
    // Below its middle the contrast bends toward black instead of breaking off: shadows keep what lies in them.
    vec3 above = seen - grading.y, below = min(above, 0.0);
    vec3 strong = max(above * grading.x + grading.y + below * below * ((grading.x - 1.0) / grading.y), 0.0);
    float bright = min(dot(strong, vec3(0.6)), 1.0);
    return strong * mix(vec3(1.0), mix(vec3(0.9, 0.97, 1.08), vec3(1.06, 1.02, 0.94), bright), grading.z);
}
#ifdef FOG_BY_CORNER
in float its_fog;
float fog_here() { return its_fog; }
#else
// From a pixel to its way through the picture, 1 long in depth.
uniform vec4 pixel_way;
float fog_here() {
    vec2 way = gl_FragCoord.xy * pixel_way.xy + pixel_way.zw;
    return 1.0 - exp2(-fog.a * sqrt(1.0 + dot(way, way)) / gl_FragCoord.w);
}
#endif
#endif

// The root of it.
#if defined(LAMPS_BY_PIXEL)
vec3 all_light() { return sqrt(its_light + lamp_light(its_place, its_normal)); }
#elif defined(PLACED)
vec3 all_light() { return its_light; }
#endif
)";

// The main for bodies with a paint of their own. It fills the globals first, so paint can read
// them; glow is set to 0 before the call, and paint may add to it. heading.x is 0.5 toward -z, and
// heading.y runs from 0 at the horizon to 1 straight up. When MAPPED, both come from the pixel
// instead, and the lowest row lies just below the horizon. Fog is mixed in after the contrast, so
// its own colour stays ungraded. In speck, adding 0.0 turns -0.0 into 0.0: they are equal but
// differ in their bits, and would give different numbers.
constexpr std::string_view OWN = R"(
in vec4 its_colour;
flat in vec4 its_copy;
flat in vec4 its_part;
uniform vec3 eye;
// Seconds.
uniform float time;
#ifdef SKY
// Its energy, and how much fog lies over it.
uniform vec2 sky;
uniform vec3 sky_fog;
#endif

vec4 tint, colour, copy;
vec3 place, normal, toward, glow;
vec2 heading;
float away;

vec4 picture(vec2 at) {
#ifdef SKY
    return vec4(1.0);
#else
    // A sprite's cell has neighbours.
    vec2 inside = its_part.z < 1.0 || its_part.w < 1.0 ? clamp(at, 0.001, 0.999) : at;
    return texture(skins, vec3(its_part.xy + inside * its_part.zw, its_spot.z));
#endif
}
float grey(vec3 colour) { return (colour.r + colour.g + colour.b) / 3.0; }
// Any number from 0 to 1 for a place, and a soft field of them. The usual sine takes a tenth of the frame.
float speck(vec2 at) {
    uvec2 bits = floatBitsToUint(at + 0.0) * uvec2(0x9e3779b1u, 0x85ebca77u);
    uint mixed = (bits.x >> 15) ^ bits.x ^ (bits.y >> 13) ^ bits.y;
    mixed *= 0xc2b2ae3du;
    return float((mixed ^ (mixed >> 16)) >> 8) / 16777216.0;
}
float noise(vec2 at) {
    vec2 cell = floor(at), share = at - cell;
    share *= share * (3.0 - 2.0 * share);
    return mix(mix(speck(cell), speck(cell + vec2(1.0, 0.0)), share.x),
               mix(speck(cell + vec2(0.0, 1.0)), speck(cell + vec2(1.0, 1.0)), share.x), share.y);
}

vec4 paint(vec2 at);

void main() {
    tint = its_tint;
    colour = its_colour;
    copy = its_copy;
    place = its_place;
    normal = normalize(its_normal);
    away = distance(its_place, eye);
    toward = (its_place - eye) / max(away, 1e-6);
#ifdef MAPPED
    heading = vec2(gl_FragCoord.x / SKY_AROUND, max((gl_FragCoord.y - 1.0) / (SKY_UP - 1.0), -0.01));
    float around = (heading.x - 0.5) * 6.2831853, up = heading.y * 1.5707963;
    toward = vec3(sin(around) * cos(up), sin(up), -cos(around) * cos(up));
#else
    heading = vec2(atan(toward.x, -toward.z) / 6.2831853 + 0.5, asin(clamp(toward.y, -1.0, 1.0)) / 1.5707963);
#endif
    glow = vec3(0.0);
    vec4 seen = paint(its_spot.xy);
#ifdef CUT
    if (seen.a < 0.5)
        discard;
    seen.a = 1.0;
#endif
#ifdef LIT
    seen.rgb *= all_light();
#endif
#ifdef GLOWS
    glow += its_glow.rgb;
#endif
#if defined(GLOWS) || defined(SETS_GLOW)
    seen.rgb = sqrt(seen.rgb * seen.rgb + glow);
#endif
#ifdef SKY
    seen.rgb = mix(seen.rgb * sky.x, sky_fog, sky.y);
#endif
#ifdef FOGGED
    seen.rgb = mix(graded(seen.rgb), fog.rgb, fog_here());
#endif
    drawn = seen;
}
)";

}

// A complete main for meshes without a paint; it relies on the names that prelude declares.
// its_spot.z is the layer of the picture and its_glow.a the layer of its glow, both from the
// second texel of the mesh's row. Without PLACED the light is already in its_tint. Glow adds up in
// linear values, hence the squares and the root: a colour of 0.6 with a glow of 0.64 gives the
// root of 0.36 + 0.64, which is 1.
const std::string space_parts::PLAIN = R"(
void main() {
    vec4 seen = texture(skins, its_spot) * its_tint;
#ifdef CUT
    if (seen.a < 0.5)
        discard;
    seen.a = 1.0;
#endif
#ifdef PLACED
    seen.rgb *= all_light();
#endif
#ifdef GLOWS
    vec3 bright = texture(skins, vec3(its_spot.xy, its_glow.a)).rgb;
    seen.rgb = sqrt(seen.rgb * seen.rgb + its_glow.rgb * bright * bright);
#endif
#ifdef FOGGED
    seen.rgb = mix(graded(seen.rgb), fog.rgb, fog_here());
#endif
    drawn = seen;
}
)";

namespace {

std::string defines(const Shading& shading) {
    // LAMPS is written even when it is 0, because the shaders compare it with #if. The \".0\"
    // makes the sky's sizes reals, as GLSL does not let a real be divided by an int everywhere.
    std::string lines =
        worded("#define LAMPS %d\n#define SKY_AROUND %d.0\n#define SKY_UP %d.0\n", shading.lamps, SKY_AROUND, SKY_UP);
    // A name that is off is left out rather than set to 0: the shaders ask with #ifdef, which
    // would take a 0 as on.
    const auto define = [&](bool on, std::string_view name) {
        if (on)
            lines += "#define " + std::string(name) + "\n";
    };
    define(shading.lit, "LIT");
    define(shading.fogged, "FOGGED");
    define(shading.cut, "CUT");
    define(shading.glows, "GLOWS");
    define(shading.own, "OWN");
    define(shading.sky, "SKY");
    define(shading.mapped, "MAPPED");
    define(shading.cones, "CONES");
    define(shading.by_corner, "BY_CORNER");
    define(shading.by_corner && shading.fogged, "FOG_BY_CORNER");
    // Four lamps without by_corner give LAMPS_BY_PIXEL and PLACED, and the root of the light is
    // taken in each pixel. With by_corner and no own, neither is set, and the lit colour travels
    // in its_tint.
    const bool by_pixel = shading.lamps > 0 && !shading.by_corner;
    define(by_pixel, "LAMPS_BY_PIXEL");
    define(shading.own || by_pixel, "PLACED");
    return lines;
}

// One line for each lamp: loops are slow.
std::string lamp_light(const Shading& shading) {
    // The piece ends inside an open function, which the lines below fill and close. It needs at
    // least one lamp, since GLSL has no arrays of length 0. In one_light, a lamp of range 10 has a
    // share of 0.5 at distance 5; a fading of 0 leaves that, 1 makes it 0.25 and 2 makes it 0.125.
    // At the end, light up to 1.5 passes unchanged, while 3.5 is divided by 1.7 and comes to about
    // 2.06.
    std::string text(LAMP_LIGHT);
    for (int lamp = 0; lamp < shading.lamps; lamp++)
        text += worded("    light += one_light(%d, place, normal);\n", lamp);
    // What stands close to a lamp keeps its colours: the brighter, the less is added.
    return text +
           "    float most = max(light.r, max(light.g, light.b));\n"
           "    return light / (1.0 + 0.35 * max(most - 1.5, 0.0));\n}\n";
}

}

std::string space_parts::vertex_shader(const Shading& shading, const std::string& body) {
    const bool has_lamps = shading.lamps > 0 && shading.by_corner;
    // The whole body goes in, so all of it has to compile for the corners too; AT_CORNERS stands
    // before it so that it can leave parts out. It also comes before the inputs and uniforms of
    // CORNERS, so corner_light can use its argument but not those.
    const std::string own_light = text::holds(body, "corner_light") ? "#define AT_CORNERS\n" + body : "";
    // The sky's corners come from gl_VertexID alone: 0, 1 and 2 give (-1, -1), (3, -1) and (-1,
    // 3), which covers the picture.
    return defines(shading) + own_light + (has_lamps ? lamp_light(shading) : "") +
           std::string(shading.sky ? SKY_CORNERS : CORNERS);
}

std::string space_parts::prelude(const Shading& shading) {
    // The counterpart of the test in vertex_shader and the same as by_pixel in defines, so
    // lamp_light is there exactly when all_light calls it.
    const bool has_lamps = shading.lamps > 0 && !shading.by_corner;
    // The order matters, as GLSL wants a function declared before its use: the lamps come before
    // all_light in INPUTS, and OWN comes last because it uses both. OWN only declares paint, so
    // the body that follows must define it.
    return defines(shading) + (has_lamps ? lamp_light(shading) : "") + std::string(INPUTS) +
           std::string(shading.own ? OWN : "");
}
