// The flat picture of a tree that has a body near by: it comes in over the last metres before the body goes, pixel by
// pixel.
uniform float near;   // 55
uniform float mixed;  // 8

vec4 paint(vec2 at) {
    vec4 seen = picture(at) * tint;
    // Squares, for roots take long.
    vec3 way = place - eye;
    float gone = max(near - (1.0 - speck(floor(at * 64.0))) * mixed, 0.0);
    if (dot(way, way) < gone * gone)
        seen.a = 0.0;
    return seen;
}
