// The core's heart: molten plates, and a black pupil that is always turned to the viewer.
uniform sampler2D tiles;  // hard repeated
uniform float power;      // 1

vec4 paint(vec2 at) {
    float facing = dot(normal, -toward);
    vec2 flow = vec2(time * 0.012, sin(time * 0.2) * 0.01), pixel = floor(at * vec2(256.0, 128.0));
    float crust = texture(tiles, at * vec2(4.0, 2.0) + flow).g;
    float heat = noise(at * vec2(22.0, 11.0) + time * 0.25) * 0.6 + noise(at * vec2(50.0, 25.0) - time * 0.4) * 0.4;
    if (power < 0.5) {
        // Dead: a black crust with embers in its cracks.
        float crack = abs(noise(at * vec2(30.0, 15.0)) - 0.5) + abs(noise(at * vec2(70.0, 35.0) + 9.0) - 0.5) * 0.5;
        float ember = smoothstep(0.11, 0.02, crack) * (0.6 + 0.8 * heat);
        vec3 ash = vec3(0.075, 0.066, 0.068) * (0.6 + crust * 1.6) * (0.5 + 0.5 * facing);
        return vec4(ash + vec3(1.0, 0.36, 0.08) * floor(ember * 5.0 + speck(pixel) * 0.6) / 5.0 * power * 3.0, 1.0);
    }
    float glowing = clamp(0.35 + 0.9 * heat - 0.5 * crust, 0.0, 1.0);
    glowing = floor(glowing * 8.0 + speck(pixel) * 0.6) / 8.0;
    vec3 seen = mix(vec3(0.75, 0.12, 0.03), vec3(1.0, 0.72, 0.3), glowing);
    // Iris and pupil, 17 degrees to each side.
    seen = mix(seen, vec3(1.0, 0.9, 0.6), smoothstep(0.86, 0.95, facing) * 0.75);
    seen *= 1.0 + 0.9 * (power - 1.0);
    return vec4(mix(seen, power > 1.5 ? vec3(0.7, 0.04, 0.02) : vec3(0.015, 0.01, 0.012), step(0.9563, facing)), 1.0);
}
