// The flat picture of a tree that has a body near by: it comes in over the last metres before the body goes, pixel by
// pixel.
uniform float near;   // 55
uniform float mixed;  // 8

vec4 paint(vec2 at) {
    vec4 seen = picture(at) * tint;
    if (away < near && speck(floor(at * 64.0)) > (away - near) / mixed + 1.0)
        seen.a = 0.0;
    return seen;
}
