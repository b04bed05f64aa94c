// What nobody has seen of a sector yet: an old grey survey, whose edge wanders. The picture is the mask of its cells.
uniform sampler2D survey;
uniform sampler2D reveal_mask;
uniform float region_count;   // 0
uniform vec3 regions[64];
uniform float grid_size;      // 64
uniform float opacity;        // 0.92
uniform vec2 origin;          // 0 0

vec4 paint(vec2 at) {
    vec2 world = (at + origin) * grid_size;
    vec2 wander = vec2(noise(world * 0.7), noise(world * 0.7 + 31.0)) - 0.5 +
                  0.5 * (vec2(noise(world * 2.1), noise(world * 2.1 + 17.0)) - 0.5);
    vec2 place = at + wander * 1.6 / grid_size;
    float cover = picture(clamp(place, vec2(0.0), vec2(1.0))).a;
    for (int i = 0; i < int(region_count); i++) {
        vec2 away = (place - regions[i].xy) / (regions[i].z + 1.0 / grid_size);
        cover = min(cover, 1.0 - smoothstep(0.02, 0.3, texture(reveal_mask, clamp(away * 0.5 + 0.5, 0.0, 1.0)).a));
    }
    vec3 old = texture(survey, at).rgb;
    old = mix(vec3(grey(old)), old, 0.24) * vec3(0.42, 0.52, 0.68);
    // The rim is darker than both sides.
    float rim = smoothstep(0.1, 0.45, cover) * (1.0 - smoothstep(0.45, 0.95, cover));
    float covers = max(smoothstep(0.25, 0.6, cover), 0.75 * rim) * opacity;
    return vec4(old * (1.0 - 0.55 * rim), covers);
}
