// A flame in a stove, in its own few pixels.
uniform float power;       // 1
uniform float pixels;      // 16
uniform float facing_eye;

vec4 paint(vec2 at) {
    vec2 spot = (floor(at * pixels) + 0.5) / pixels;
    float up = 1.0 - spot.y, beat = floor(time * 12.0) / 12.0;
    float lick = noise(vec2(spot.x * 5.0, spot.y * 3.5 + beat * 2.6)) * 0.65 + noise(vec2(spot.x * 11.0, spot.y * 7.0 + beat * 4.1)) * 0.35;
    float off = abs(spot.x - 0.5) * 2.0;
    float body = lick + 0.55 - up * 1.05 - off * off * mix(0.75, 0.95, facing_eye);
    float heat = clamp(floor(body * 5.0) / 4.0, 0.0, 1.0);
    vec3 hue = mix(vec3(0.75, 0.12, 0.02), mix(vec3(1.0, 0.5, 0.08), vec3(1.0, 0.92, 0.6), heat * heat), heat);
    return vec4(hue * power, step(0.05, heat) * (0.35 + 0.65 * heat));
}
