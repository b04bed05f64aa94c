// The glow in the air around something that shines.
uniform float power;  // 0.4

vec4 paint(vec2 at) {
    float away = length(at - 0.5) * 2.0, share = clamp(1.0 - away, 0.0, 1.0);
    float dots = speck(floor(gl_FragCoord.xy)) / 24.0;
    return vec4(tint.rgb, clamp(power * share * share + dots * share - 0.02, 0.0, 1.0));
}
