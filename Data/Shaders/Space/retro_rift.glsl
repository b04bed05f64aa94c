// The way out of an anomaly: a tear of light that flows upward between two posts.
vec4 paint(vec2 at) {
    vec2 spot = floor(at * vec2(44.0, 68.0)) / vec2(44.0, 68.0);
    float waver = noise(vec2(spot.x * 5.0, spot.y * 3.0 + time * 0.7)) - 0.5;
    float off = abs(spot.x - 0.5 + waver * 0.24) * 2.0;
    // Narrow at both ends.
    float reach = sin(clamp(spot.y, 0.0, 1.0) * 3.14159) * 0.85;
    float inside = clamp((reach - off) * 3.0, 0.0, 1.0);
    float flow = noise(vec2(spot.x * 9.0, spot.y * 14.0 + time * 2.3));
    float bright = floor((inside * 0.7 + flow * 0.5 * inside) * 6.0) / 6.0;
    glow = tint.rgb * bright * bright * 0.6;
    return vec4(tint.rgb * (0.35 + 0.65 * bright), floor(inside * 5.0) / 5.0 * 0.9);
}
