// Daylight that falls through dusty air.
uniform float power;  // 0.1

vec4 paint(vec2 at) {
    float beside = 1.0 - abs(at.x - 0.5) * 2.0;
    float fall = min(beside * 2.5, 1.0) * min(at.y * 8.0, 1.0) * (1.0 - at.y);
    float drift = 0.95 + 0.2 * sin(at.x * 19.0 + time * 0.3) * sin(at.x * 7.0 + at.y * 3.0 - time * 0.2);
    return vec4(tint.rgb, clamp(power * 3.0 * fall * drift, 0.0, 1.0));
}
