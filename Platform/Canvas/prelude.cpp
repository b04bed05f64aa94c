#include "Platform/Canvas/prelude.h"

const std::string_view canvas_parts::CORNERS = R"(
layout(location = 0) in vec2 corner_place;
layout(location = 1) in vec2 corner_spot;
layout(location = 2) in vec4 corner_tint;
layout(location = 3) in vec4 corner_part;
layout(location = 4) in vec4 corner_clip;
layout(location = 5) in vec4 corner_kind;
uniform vec2 surface;
uniform float upward;
out vec2 its_place;
out vec2 its_spot;
out vec4 its_tint;
flat out vec4 its_part;
flat out vec4 its_clip;
flat out vec4 its_kind;
flat out vec2 its_saturation;

void main() {
    its_place = corner_place;
    its_spot = corner_spot;
    its_tint = corner_tint / 4096.0;
    its_part = corner_part;
    its_clip = corner_clip;
    int flags = int(corner_kind.y);
    its_kind = vec4(corner_kind.x, float(flags & 1), float(1 - (flags >> 1 & 1)), float(flags >> 2 & 1));
    its_saturation = corner_kind.zw / 4096.0;
    vec2 share = corner_place / surface * 2.0 - 1.0;
    gl_Position = vec4(share.x, share.y * upward, 0.0, 1.0);
}
)";

const std::string_view canvas_parts::PLAIN = "vec4 paint(vec2 at) { return here(); }\n";

namespace {

constexpr std::string_view PAGES = R"(
uniform sampler2DArray pages;
vec2 whole_size() { return vec2(textureSize(pages, 0).xy); }
#define READ(PLACE, ACROSS, DOWN) textureLod(pages, vec3(PLACE, its_kind.x), 0.0)
#define READ_PIXEL(SPOT) texelFetch(pages, ivec3(SPOT, its_kind.x), 0)
)";

constexpr std::string_view OWN = R"(
uniform sampler2D own;
vec2 whole_size() { return vec2(textureSize(own, 0)); }
#define READ(PLACE, ACROSS, DOWN) textureGrad(own, PLACE, ACROSS, DOWN)
#define READ_PIXEL(SPOT) texelFetch(own, ivec2(SPOT), 0)
)";

constexpr std::string_view INPUTS = R"(
in vec2 its_place;
in vec2 its_spot;
in vec4 its_tint;
flat in vec4 its_part;
flat in vec4 its_clip;
// Its page, and 1 or 0 for: drawn hard, covers what lies beneath, colours stand multiplied by alpha.
flat in vec4 its_kind;
flat in vec2 its_saturation;
layout(location = 0) out vec4 drawn;
// Seconds. A shader that reads it moves by itself.
uniform float time;
)";

constexpr std::string_view FUNCTIONS = R"(
// The texture at a place in its pixels, kept inside the part that is drawn.
#ifdef HARD
vec4 read_spot(vec2 wanted, vec2 across, vec2 down) {
    return READ_PIXEL(clamp(wanted, its_part.xy, its_part.zw - 1.0));
}
#else
vec4 read_spot(vec2 wanted, vec2 across, vec2 down) {
    vec2 size = whole_size();
    vec2 inside = clamp(mix(wanted, floor(wanted) + 0.5, its_kind.y), its_part.xy + 0.5, its_part.zw - 0.5) / size;
    vec2 step_size = (1.0 - its_kind.y) / size;
    vec4 colour = READ(inside, across * step_size, down * step_size);
    colour.rgb /= mix(1.0, max(colour.a, 0.001), its_kind.w);
    return colour;
}
#endif
// The picture at this very place.
vec4 here() { return read_spot(its_spot, dFdx(its_spot), dFdy(its_spot)); }
// The picture at any place. Beyond its edges they go on; or nothing is there.
vec4 picture(vec2 at) {
    vec2 size = its_part.zw - its_part.xy;
    return read_spot(its_part.xy + at * size, dFdx(at) * size, dFdy(at) * size);
}
vec4 picture_alone(vec2 at) {
    vec2 inside = step(vec2(0.0), at) * step(at, vec2(1.0));
    return picture(at) * vec4(1.0, 1.0, 1.0, inside.x * inside.y);
}
// One pixel of the picture, and one of the surface, as a way in `at`.
vec2 picture_pixel() { return 1.0 / (its_part.zw - its_part.xy); }
vec2 surface_pixel() { return fwidth(its_spot) / (its_part.zw - its_part.xy); }

float grey(vec3 colour) { return (colour.r + colour.g + colour.b) / 3.0; }
// Any number from 0 to 1 for a place, and a soft field of them.
float speck(vec2 at) { return fract(sin(dot(at, vec2(12.9898, 78.233))) * 43758.5453); }
float noise(vec2 at) {
    vec2 cell = floor(at), share = smoothstep(0.0, 1.0, fract(at));
    return mix(mix(speck(cell), speck(cell + vec2(1.0, 0.0)), share.x),
               mix(speck(cell + vec2(0.0, 1.0)), speck(cell + vec2(1.0, 1.0)), share.x), share.y);
}

vec4 paint(vec2 at);

void main() {
    vec4 colour = paint((its_spot - its_part.xy) / (its_part.zw - its_part.xy));
#ifdef GREYED
    colour.rgb = mix(vec3(grey(colour.rgb)), colour.rgb, its_saturation.x) * its_tint.rgb;
    colour = vec4(mix(vec3(grey(colour.rgb)), colour.rgb, its_saturation.y), colour.a * its_tint.a);
#else
    colour *= its_tint;
#endif
    colour = clamp(colour, 0.0, 1.0);
    if (its_place.x < its_clip.x || its_place.y < its_clip.y || its_place.x >= its_clip.z || its_place.y >= its_clip.w)
        discard;
    drawn = vec4(colour.rgb * colour.a, colour.a * its_kind.z);
}
)";

}

std::string canvas_parts::prelude(const Wants& wants) {
    std::string prelude;
    prelude += wants.smooth ? "" : "#define HARD\n";
    prelude += wants.saturation ? "#define GREYED\n" : "";
    for (const std::string_view piece : {INPUTS, wants.own ? OWN : PAGES, FUNCTIONS})
        prelude += piece;
    return prelude;
}
