// A tear in the air, 1.9 m wide and 3.1 m high with all its glow. Behind it lies the fair day of another place, upside
// down: it stands far away, so it slides as one walks.
uniform vec4 accent;        // 0.5 0.89 0.42 1
uniform sampler2D day_sky;  // hard repeated
uniform sampler2D horizon;  // hard repeated
uniform sampler2D soil;     // hard repeated

// Metres from the tear's edge, below 0 within it; the edge goes in steps of 5 cm.
float edge(vec2 metres) {
    float step_up = floor(metres.y * 20.0 + 0.5) / 20.0, share = step_up / 1.35;
    float half_wide = 0.35 * sqrt(max(1.0 - share * share, 0.0));
    half_wide += (noise(vec2(step_up * 7.0, floor(time * 6.0))) - 0.5) * 0.12 * step(0.01, half_wide);
    float bend = 0.09 * sin(step_up * 3.1 + time * 0.7);
    float aside = abs(floor((metres.x - bend) * 20.0 + 0.5) / 20.0) - half_wide;
    return max(aside, abs(step_up) - 1.35);
}

const vec3 HAZE = vec3(0.78, 0.84, 0.82);

// Land above, sky below, both in the pixels of their pictures.
vec3 beyond() {
    vec3 way = vec3(toward.x, -toward.y, toward.z);
    vec2 pixels = vec2(1024.0, 256.0);
    vec2 spot = vec2(atan(way.x, -way.z) / 6.2831853 + 0.5, asin(clamp(way.y, -1.0, 1.0)) / 1.5707963);
    spot = (floor(spot * pixels) + 0.5) / pixels;
    if (way.y <= 0.0) {
        vec2 ground = way.xz / min(way.y, -0.01) * 1.7 + 40.0;
        vec3 grass = textureLod(soil, floor(ground * 24.0) / 24.0 / 3.0, 0.0).rgb * vec3(1.25, 1.3, 1.0);
        return mix(HAZE * 0.9, grass, exp(way.y < -0.01 ? 0.07 / way.y : -7.0));
    }
    vec3 seen = textureLod(day_sky, vec2(spot.x + time * 0.002, 1.0 - spot.y), 0.0).rgb * 1.12;
    seen = mix(seen, HAZE, exp(-spot.y * 9.0));
    // It stands on the lowest eighth.
    if (spot.y < 0.125) {
        vec4 strip = textureLod(horizon, vec2(spot.x, 1.0 - spot.y / 0.125), 0.0);
        seen = mix(seen, mix(vec3(0.2, 0.28, 0.22), HAZE, min(strip.r, 0.85)), strip.a);
    }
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
