// The glow of a neon tube on the wall behind it.
uniform float power;  // 1

vec4 paint(vec2 at) {
    float away = abs(at.y - 0.5) * 2.0, ends = min(at.x, 1.0 - at.x);
    float light = exp(-3.6 * away) - 0.027;
    float dots = speck(floor(gl_FragCoord.xy)) / 40.0;
    return vec4(1.0, 0.2, 0.12, clamp((light + dots * light) * 0.62 * power * smoothstep(0.0, 0.02, ends), 0.0, 1.0));
}
