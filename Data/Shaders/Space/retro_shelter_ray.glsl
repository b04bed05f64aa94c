// Daylight that falls through dusty air.
uniform float power;  // 0.1

vec4 paint(vec2 at) {
    float beside = 1.0 - abs(at.x - 0.5) * 2.0;
    float fall = smoothstep(0.0, 0.35, beside) * smoothstep(0.0, 0.12, at.y) * pow(1.0 - at.y, 0.8);
    float drift = 0.7 + 0.5 * noise(vec2(at.x * 6.0 + time * 0.05, at.y * 1.5 - time * 0.03));
    return vec4(tint.rgb, clamp(power * 3.0 * fall * drift, 0.0, 1.0));
}
