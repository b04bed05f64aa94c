// Neon tubes. Each corner tells the tube's own number, how bright its side is, and where on a cable from the core it lies.
uniform float power;        // 1
uniform float charge_runs;  // 1

vec4 paint(vec2 at) {
    float seed = colour.r, side = colour.g, along = colour.b;
    // An old tube now and then goes out for a moment.
    float old = step(0.82, fract(seed * 7.31)), beat = speck(vec2(floor(time * 11.0), seed * 50.0));
    float burns = mix(1.0, 0.25 + 0.75 * step(0.12, beat), old * step(0.9, noise(vec2(time * 0.35, seed * 90.0)) + 0.25));
    // Charges run from the core to the walls.
    float wave = fract(along * 1.5 + time * 0.35), charge = along > 0.0 ? smoothstep(0.72, 1.0, wave) * charge_runs : 0.0;
    vec3 hue = mix(vec3(1.0, 0.2, 0.12), vec3(1.0, 0.82, 0.7), side * side * 0.95);
    return vec4(hue * (0.45 + 0.75 * side) * burns * mix(0.06, 1.0, power * power) + vec3(1.0, 0.7, 0.45) * charge * 0.6, 1.0);
}
