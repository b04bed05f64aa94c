// Trees. A flat picture of one that has a body near by comes in over the last metres before the body goes, pixel by pixel.
// The body is several pictures that cross: whichever is seen from its edge would be a smear, and goes. They fill a forest:
// squares are compared, for roots take long.
uniform float near;   // 55
uniform float mixed;  // 8

vec4 paint(vec2 at) {
    vec4 seen = picture(at) * tint;
    float some = speck(floor(at * 64.0));
    vec3 way = place - eye, across = cross(dFdx(place), dFdy(place));
    float far = dot(way, way), gone = max(near - (1.0 - some) * mixed, 0.0);
    float open = dot(across, way), least = (some + 1.0) / 8.0;
    if (far < gone * gone || open * open < least * least * dot(across, across) * far)
        seen.a = 0.0;
    return seen;
}
