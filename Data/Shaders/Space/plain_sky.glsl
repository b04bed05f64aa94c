// A sky without pictures: from one colour at the horizon to another overhead, with drifting clouds.
uniform vec4 low;      // 0.55 0.6 0.62 1
uniform vec4 high;     // 0.25 0.33 0.42 1
uniform vec4 clouds;   // 0.7 0.72 0.72 0.5
uniform vec2 wind;     // 0.01 0.004

vec4 paint(vec2 at) {
    float height = max(toward.y, 0.0);
    vec3 sky = mix(low.rgb, high.rgb, sqrt(height));
    vec2 above = toward.xz / (height + 0.15) + wind * time;
    float cover = smoothstep(0.45, 0.8, noise(above * 2.0) * 0.7 + noise(above * 7.0) * 0.3);
    return vec4(mix(sky, clouds.rgb, cover * clouds.a * smoothstep(0.0, 0.2, height)), 1.0);
}
