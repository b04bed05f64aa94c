// A sector of the world map that is joined to its neighbours: along its western and southern border lies what the
// neighbour's weather does to it. By night that strip takes its colours from the neighbour itself.
uniform float night_blend;        // 0
uniform sampler2D night_texture;
uniform vec4 night_part;          // 0 0 1 1
uniform sampler2D west_edge;
uniform sampler2D south_edge;
uniform float join_west;          // 0
uniform float join_south;         // 0
uniform sampler2D night_west;
uniform sampler2D night_south;
uniform vec4 west_region;         // 0 0 1 1
uniform vec4 south_region;        // 0 0 1 1

// How far a strip reaches into the sector.
const float REACH = 0.08;

void join(inout vec3 day, inout vec3 night, vec4 strip, vec3 beyond) {
    day = mix(day, strip.rgb, strip.a);
    night = mix(night, beyond, strip.a);
}

vec4 paint(vec2 at) {
    vec3 day = here().rgb, night = texture(night_texture, night_part.xy + at * night_part.zw).rgb;
    if (join_west > 0.0 && at.x < REACH)
        join(day, night, texture(west_edge, vec2(at.x / REACH, at.y)),
             texture(night_west, west_region.xy + vec2(1.0 - at.x, at.y) * west_region.zw).rgb);
    if (join_south > 0.0 && at.y > 1.0 - REACH)
        join(day, night, texture(south_edge, vec2(at.x, (at.y - 1.0 + REACH) / REACH)),
             texture(night_south, south_region.xy + vec2(at.x, 1.0 - at.y) * south_region.zw).rgb);
    return vec4(mix(day, night, night_blend), 1.0);
}
