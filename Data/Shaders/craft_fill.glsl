// What is being made grows in its icon: the ground fills from below, with a bright edge that breathes.
uniform float progress;  // 0
uniform float cells;     // 48
uniform vec3 begun;      // 0.42 0.29 0.2
uniform vec3 done;       // 0.36 0.46 0.27

vec4 paint(vec2 at) {
    vec2 cell = floor(at * cells);
    float wave = 0.5 + 0.5 * sin(cell.x * 0.55 + time * 2.2);
    float height = (1.0 - (cell.y + 0.5) / cells) * cells;
    float level = progress * (cells + 2.0) - wave;
    if (progress <= 0.0 || height > level)
        return vec4(0.0);
    // Every other cell is a little darker, as on a coarse screen.
    float checked = mod(cell.x + cell.y, 2.0) * 0.06;
    float edge = progress < 1.0 ? 1.0 - step(1.5, level - height) : 0.0;
    return vec4(mix(begun, done, progress) * (1.0 - checked) + 0.35 * edge, 0.55 + 0.3 * edge);
}
