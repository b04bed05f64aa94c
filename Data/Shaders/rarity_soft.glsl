// The glow behind an item's picture: the drawn mask in a few flat steps, as a coarse screen would show it. The tint is
// the colour of the item's rarity.
uniform float cells;  // 48
uniform float steps;  // 7

vec4 paint(vec2 at) {
    vec2 cell = floor(at * cells);
    float light = picture((cell + 0.5) / cells).a;
    // Every other cell rounds the other way, so that the steps run into each other.
    float checked = mod(cell.x + cell.y, 2.0) * 0.5;
    return vec4(1.0, 1.0, 1.0, floor(light * steps + 0.25 + checked) / steps);
}
