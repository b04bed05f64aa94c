// An item's picture; grey, dark and cracked once the item is destroyed.
uniform bool destroyed;
uniform float cells;  // 48

vec4 paint(vec2 at) {
    vec4 colour = here();
    if (!destroyed)
        return colour;
    vec2 cell = floor(at * cells) / cells;
    float crack = abs(noise(cell * 5.0) - 0.5) + 0.6 * abs(noise(cell * 11.0 + 7.0) - 0.5);
    vec3 dull = mix(vec3(grey(colour.rgb)), colour.rgb, 0.12) * 0.55;
    return vec4(dull * (crack < 0.09 ? 0.25 : 1.0), colour.a);
}
