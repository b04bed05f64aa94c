// Trees. A flat picture of one that has a body near by comes in over the last metres before the body goes, pixel by pixel.
// The body is several pictures that cross: whichever is seen from its edge would be a smear, and goes.
uniform float near;   // 55
uniform float mixed;  // 8

vec4 paint(vec2 at) {
    vec4 seen = picture(at) * tint;
    float some = speck(floor(at * 64.0));
    if (away < near && some > (away - near) / mixed + 1.0)
        seen.a = 0.0;
    vec3 across = cross(dFdx(place), dFdy(place));
    float open = abs(dot(across, toward)) * inversesqrt(max(dot(across, across), 1e-20));
    if (some > open * 8.0 - 1.0)
        seen.a = 0.0;
    return seen;
}
