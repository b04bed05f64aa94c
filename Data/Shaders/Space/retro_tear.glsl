// A tear in the air, 1.9 m wide and 3.1 m high with all its glow. Behind it lies the pale day of another place, upside
// down: it stands far away, so it slides as one walks.
uniform vec4 accent;  // 0.5 0.89 0.42 1

// Metres from the tear's edge, below 0 within it; the edge goes in steps of 5 cm.
float edge(vec2 metres) {
    float step_up = floor(metres.y * 20.0 + 0.5) / 20.0, share = step_up / 1.35;
    float half_wide = 0.35 * sqrt(max(1.0 - share * share, 0.0));
    half_wide += (noise(vec2(step_up * 7.0, floor(time * 6.0))) - 0.5) * 0.12 * step(0.01, half_wide);
    float bend = 0.09 * sin(step_up * 3.1 + time * 0.7);
    float aside = abs(floor((metres.x - bend) * 20.0 + 0.5) / 20.0) - half_wide;
    return max(aside, abs(step_up) - 1.35);
}

// How high a forest stands: firs side by side on hills.
float forest(float around, float seed) {
    float trunk = floor(around), beside = abs(fract(around) - 0.5);
    return 0.5 * noise(vec2(around * 0.13, seed)) + max(0.0, 0.3 + 0.5 * noise(vec2(trunk * 3.7, seed)) - 1.3 * beside);
}

vec3 beyond() {
    // Land above, sky below.
    float up = floor(-toward.y * 150.0) / 150.0, around = floor(atan(toward.x, -toward.z) * 150.0) / 150.0;
    vec3 seen = mix(vec3(0.95, 0.93, 0.82), vec3(0.62, 0.8, 0.9), clamp(up * 2.6, 0.0, 1.0));
    float cloud = noise(vec2(around * 5.0 + time * 0.05, up * 22.0)) + 0.5 * noise(vec2(around * 13.0, up * 50.0));
    seen = mix(seen, vec3(1.0, 0.99, 0.95), 0.8 * smoothstep(0.75, 0.95, cloud));
    if (up < 0.06 + 0.1 * forest(around * 30.0, 3.0))
        seen = vec3(0.6, 0.7, 0.68);
    if (up < 0.01 + 0.12 * forest(around * 17.0, 8.0))
        seen = vec3(0.36, 0.48, 0.42);
    if (up < -0.03)
        seen = mix(vec3(0.5, 0.58, 0.36), vec3(0.34, 0.42, 0.26), clamp(-up * 3.0, 0.0, 1.0));
    return seen;
}

vec4 paint(vec2 at) {
    vec2 metres = (at - 0.5) * vec2(1.9, 3.1);
    float away = edge(metres);
    if (away < 0.0)
        return vec4(mix(beyond(), vec3(1.0), smoothstep(-0.06, 0.0, away)), 1.0);
    float flicker = 0.85 + 0.15 * noise(vec2(time * 5.0, metres.y * 4.0));
    float glow = exp(-7.0 * away) * flicker;
    // Nothing of it may end at the edge of its room.
    vec2 inside = smoothstep(vec2(0.95, 1.55), vec2(0.6, 1.2), abs(metres));
    return vec4(mix(accent.rgb, vec3(1.0), smoothstep(0.55, 1.0, glow)), glow * inside.x * inside.y);
}
