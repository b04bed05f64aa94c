// A flame: tongues that lick upward from a broad bed of embers, bright within, red at the rims.
uniform float fire_time;  // 0

vec4 paint(vec2 at) {
    // In coarse steps, like all fire in this world.
    vec2 cell = (floor(at * vec2(28.0, 34.0)) + 0.5) / vec2(28.0, 34.0);
    float side = 2.0 * (cell.x - 0.5), height = 1.0 - cell.y;
    float curl = noise(vec2(2.5 * side, 3.5 * height - 3.0 * fire_time)) - 0.5;
    float x = side + 0.8 * curl * height;
    // Three tongues, each of its own height at its own time.
    float reach = 0.0;
    for (int i = -1; i <= 1; i++) {
        float tall = (i == 0 ? 0.95 : 0.62) * (0.75 + 0.45 * noise(vec2(5.0 * float(i) + 9.0, 2.2 * fire_time)));
        float away = abs(x - 0.36 * float(i)) / (i == 0 ? 0.5 : 0.36);
        reach = max(reach, tall * (1.0 - away * away));
    }
    float body = reach - height;
    if (body <= 0.0)
        return vec4(0.0);
    float heat = body / max(reach, 0.05) * (1.1 - 0.5 * abs(x));
    vec3 light = heat > 0.72 ? vec3(1.0, 0.93, 0.68) : heat > 0.45 ? vec3(1.0, 0.72, 0.24)
               : heat > 0.2 ? vec3(0.97, 0.45, 0.1) : vec3(0.78, 0.2, 0.04);
    return vec4(light, heat > 0.08 ? 0.95 : 0.6);
}
