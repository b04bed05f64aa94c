// Whatever stands in the laboratory. Its corners know how much light of neon, of screens and of cold lamps reaches them;
// when the core is dead, only these three change.
uniform float alive;  // 1
// The floor is laid of six-sided slabs, each a little askew: some mirror more of what shines above them.
uniform float slabs;
// What hangs over them and shines: its place, and how strongly.
uniform vec4 core;

// From the edge of the slab: 0 there, 1 in its middle; and the slab's own number.
vec2 slab(vec2 at) {
    const vec2 STEP = vec2(1.0, 1.7320508);
    vec2 a = mod(at, STEP) - STEP * 0.5, b = mod(at - STEP * 0.5, STEP) - STEP * 0.5;
    vec2 near = dot(a, a) < dot(b, b) ? a : b;
    vec2 side = abs(near);
    return vec2(1.0 - max(dot(side, vec2(0.5, 0.8660254)), side.x) * 2.0, speck(floor((at - near) * 8.0 + 0.5)));
}

vec4 paint(vec2 at) {
    vec4 seen = picture(at) * tint;
    vec2 here = vec2(0.0);
    if (slabs > 0.0) {
        here = slab(floor(place.xz * 32.0) / 32.0 / slabs);
        seen.rgb *= (here.x < 0.045 ? 0.45 : 0.88 + 0.2 * here.y);
        // Along the floor it mirrors more than from above.
        float along = 1.0 - clamp(-toward.y, 0.0, 1.0);
        seen.a = 1.0 - (here.x < 0.045 ? 0.0 : (0.12 + 0.5 * along * along) * (0.55 + 0.45 * here.y));
    }
    vec3 shares = colour.rgb * colour.rgb * 4.0;
    vec3 light = vec3(1.0, 0.17, 0.1) * shares.r * mix(0.16, 1.0, alive) + vec3(1.0, 0.45, 0.22) * shares.g * alive +
                 vec3(0.55, 0.78, 1.0) * shares.b * mix(1.5, 0.8, alive) + vec3(0.05, 0.045, 0.05) * colour.a;
    light *= 1.25 / (1.0 + light * 0.25);
    glow = seen.rgb * seen.rgb * light;
    if (core.a > 0.0) {
        // Its mirror image, drawn out toward the viewer.
        vec2 to_core = core.xz - place.xz, way = normalize(toward.xz);
        float along = dot(to_core, way), aside = to_core.x * way.y - to_core.y * way.x + (here.y - 0.5) * 1.6;
        float above = place.y - toward.y / max(length(toward.xz), 0.05) * along - core.y;
        float image = exp(-aside * aside / 9.0 - above * above / 260.0) * step(0.0, along) * step(0.045, here.x);
        float grazing = 1.0 - clamp(-toward.y, 0.0, 1.0);
        glow += vec3(1.0, 0.42, 0.17) * image * core.a * mix(0.2, 1.0, alive) * (0.1 + 0.5 * grazing * grazing) * (0.6 + 0.4 * here.y);
    }
    return vec4(seen.rgb * mix(0.7, 0.35, alive), seen.a);
}
