// The core's heart: molten plates, and a black pupil that is always turned to the viewer.
uniform sampler2D tiles;  // hard repeated
uniform float power;      // 1

vec4 paint(vec2 at) {
    float facing = dot(normal, -toward);
    vec2 flow = vec2(time * 0.012, sin(time * 0.2) * 0.01);
    float crust = texture(tiles, at * vec2(4.0, 2.0) + flow).g;
    float heat = noise(at * vec2(22.0, 11.0) + time * 0.25) * 0.6 + noise(at * vec2(50.0, 25.0) - time * 0.4) * 0.4;
    float glowing = clamp(0.35 + 0.9 * heat - 0.5 * crust, 0.0, 1.0);
    glowing = floor(glowing * 8.0 + speck(floor(at * vec2(256.0, 128.0))) * 0.6) / 8.0;
    vec3 seen = mix(vec3(0.75, 0.12, 0.03), vec3(1.0, 0.72, 0.3), glowing);
    // Iris and pupil, 17 degrees to each side.
    float ring = smoothstep(0.86, 0.95, facing);
    seen = mix(seen, vec3(1.0, 0.9, 0.6), ring * 0.75);
    float pupil = step(0.9563, facing);
    seen *= 1.0 + 0.9 * (power - 1.0);
    seen = mix(seen, power > 1.5 ? vec3(0.7, 0.04, 0.02) : vec3(0.015, 0.01, 0.012), pupil * step(0.5, power));
    return vec4(seen * mix(0.75, 1.0, power), 1.0);
}
