// A flame: licking tongues from a broad bed of embers, white within, red at the rims.
uniform float fire_time;  // 0

vec4 paint(vec2 at) {
    float side = 2.0 * (at.x - 0.5), height = 1.0 - at.y;
    float sway = noise(vec2(3.0 * side, 2.6 * height - 2.4 * fire_time)) - 0.5;
    float tongue = 0.75 + 0.5 * noise(vec2(4.0 * side + 7.0, 1.7 * fire_time));
    float rim = abs(side + 0.9 * sway * height) / max(0.02, 0.72 * (1.0 - height / tongue));
    float body = height < tongue ? 1.0 - smoothstep(0.55, 1.0, rim) : 0.0;
    float heat = body * (1.15 - 0.75 * height);
    vec3 light = mix(vec3(0.85, 0.16, 0.02), vec3(1.0, 0.62, 0.16), smoothstep(0.2, 0.65, heat));
    return vec4(mix(light, vec3(1.0, 0.93, 0.7), smoothstep(0.7, 1.05, heat)), smoothstep(0.02, 0.35, body) * 0.95);
}
