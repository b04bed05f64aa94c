// Ponds, rivers and the sea: two layers of waves that drift across each other, and the sky along the surface.
uniform sampler2D water_texture;  // hard repeated

vec4 paint(vec2 at) {
    // Whole steps, as everything here moves in pixels.
    float beat = floor(time * 6.0) / 6.0;
    vec2 wave = vec2(sin(place.z * 1.7 + beat * 1.1), sin(place.x * 1.3 - beat * 0.9)) * 0.02;
    vec3 near = texture(water_texture, at + wave + vec2(0.012, 0.007) * beat).rgb;
    vec3 far = texture(water_texture, at.yx * 0.61 + vec2(-0.009, 0.013) * beat).rgb;
    vec3 water = mix(near, far, 0.45);
    float along = 1.0 - clamp(-toward.y, 0.0, 1.0);
    water = mix(water, vec3(0.56, 0.6, 0.62), 0.55 * along * along * along);
    // Glints.
    float glint = step(0.93, noise(place.xz * vec2(1.6, 5.0) + vec2(beat * 0.4, beat * 0.7)));
    return vec4(water + glint * 0.16 * along, 1.0) * tint;
}
