// The glass of the device's screen, over all that it shows: hardly there at rest. It comes on from a bright line in the
// middle, and a change of page sweeps across it.
uniform vec2 screen;    // 1568 818
uniform float reveal;   // 1
uniform float wipe;     // -1

vec4 paint(vec2 at) {
    // Corners are a little darker, and a pale gleam falls from the upper left.
    vec2 far = abs(at - 0.5) * 2.0;
    float shade = 0.10 * smoothstep(0.72, 1.0, max(far.x * 0.97, far.y)) * smoothstep(0.4, 1.6, far.x + far.y);
    float slope = at.x * screen.x / screen.y + at.y;
    float gleam = 0.018 * smoothstep(0.34, 0.36, slope) * (1.0 - smoothstep(0.56, 0.58, slope));

    if (wipe >= 0.0) {
        float behind = wipe * 1.25 - at.x;
        gleam += 0.22 * smoothstep(0.0, 0.02, behind) * (1.0 - smoothstep(0.02, 0.25, behind));
    }
    if (reveal < 1.0) {
        float open = reveal * reveal * 1.1, edge = abs(at.y - 0.5) * 2.0;
        shade = max(shade, smoothstep(open, open + 0.06, edge));
        gleam = max(gleam, (1.0 - reveal) * (1.0 - smoothstep(0.0, 0.05, abs(edge - open))));
    }
    float covers = max(shade, gleam);
    return vec4(vec3(0.86, 0.95, 0.9) * gleam / max(covers, 0.0001), covers);
}
