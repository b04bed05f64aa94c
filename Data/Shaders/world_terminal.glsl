// A sector of the world map between day and night.
uniform float night_blend;        // 0
uniform sampler2D night_texture;
uniform vec4 night_part;          // 0 0 1 1

vec4 paint(vec2 at) {
    vec4 day = here();
    return vec4(mix(day.rgb, texture(night_texture, night_part.xy + at * night_part.zw).rgb, night_blend), day.a);
}
