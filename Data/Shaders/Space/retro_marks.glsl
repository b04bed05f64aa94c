// A mark on a wall or on the ground: each copy brings its cell of the sheet, and how much of it is still there.
uniform vec2 grid;  // 1 1

vec4 paint(vec2 at) {
    vec2 cell = vec2(mod(copy.x, grid.x), floor(copy.x / grid.x));
    vec4 seen = picture((cell + clamp(at, 0.02, 0.98)) / grid);
    return vec4(seen.rgb * tint.rgb, seen.a * copy.y);
}
