// The soft shadow on which an item seems to stand, in a rectangle as large as the item's icon.
uniform vec4 oval;       // 0.5 0.87 0.38 0.085
uniform float darkness;  // 0.6
uniform float cells;     // 48

vec4 paint(vec2 at) {
    vec2 cell = (floor(at * cells) + 0.5) / cells;
    float away = length((cell - oval.xy) / oval.zw);
    return vec4(0.0, 0.0, 0.0, darkness * floor((1.0 - smoothstep(0.35, 1.0, away)) * 6.0 + 0.5) / 6.0);
}
