// The picture of an item that is destroyed: grey, dark and cracked.
uniform float cells;  // 48

vec4 paint(vec2 at) {
    vec2 cell = floor(at * cells) / cells;
    vec4 colour = picture(cell + 0.5 / cells);
    float crack = abs(noise(cell * 5.0) - 0.5) + 0.6 * abs(noise(cell * 11.0 + 7.0) - 0.5);
    vec3 dull = mix(vec3(grey(colour.rgb)), colour.rgb, 0.12) * 0.55;
    return vec4(dull * (crack < 0.09 ? 0.25 : 1.0), colour.a);
}
