// Screens of the laboratory: most of them scroll code, some show a curve, and some an eye that follows whoever walks by.
uniform sampler2D code;  // hard repeated
uniform float blackout;

vec4 paint(vec2 at) {
    if (at.x < 0.0 || at.y < 0.0 || at.x > 1.0 || at.y > 1.0)
        return vec4(vec3(0.055, 0.05, 0.055), 1.0);
    float seed = colour.r, kind = colour.g;
    vec2 pixel = floor(at * vec2(72.0, 48.0)), spot = (pixel + 0.5) / vec2(72.0, 48.0);
    vec3 seen = vec3(0.1, 0.02, 0.015);
    vec3 bright = vec3(1.0, 0.42, 0.2);
    if (kind < 0.3) {
        float row = floor(time * (1.0 + 3.0 * seed)) / 48.0;
        seen += bright * texture(code, vec2(spot.x * 0.5 + floor(seed * 2.0) * 0.5, spot.y * 0.5 + row + seed)).r;
    } else if (kind < 0.7) {
        float wave = 0.5 + 0.22 * sin(spot.x * 17.0 + time * 2.0 + seed * 30.0) * sin(spot.x * 5.0 - time * 0.7);
        seen += bright * step(abs(spot.y - wave), 0.03) + 0.06 * bright * step(0.92, fract(spot.x * 8.0));
    } else {
        // Its pupil goes where the viewer stands, along the screen and up.
        vec3 right = normalize(cross(vec3(0.0, 1.0, 0.0), normal));
        vec2 look = clamp(vec2(dot(-toward, right), -toward.y) * 0.16, -0.13, 0.13);
        vec2 off = (spot - 0.5) * vec2(1.5, 1.0);
        float lid = 0.3 * (1.0 - pow(abs(off.x) / 0.62, 2.0)) * (step(0.06, fract(time * 0.13 + seed)) * 0.9 + 0.1);
        float inside = step(abs(off.y), lid), iris = length(off - look);
        seen += bright * inside * (iris < 0.09 ? 0.0 : iris < 0.2 ? 0.95 : 0.28);
        seen += bright * 0.7 * step(abs(abs(off.y) - max(lid, 0.0)), 0.018) * step(abs(off.x), 0.62);
    }
    // Lines of the tube.
    seen *= 0.82 + 0.18 * mod(pixel.y, 2.0);
    return vec4(mix(seen, vec3(0.03, 0.03, 0.035), blackout), 1.0);
}
