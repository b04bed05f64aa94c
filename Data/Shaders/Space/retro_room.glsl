// Whatever stands in a room. Its corners know how much light of windows, lamps and fire reaches them, and whether
// something keeps the sun away; here these get the colours of the hour. The sun is followed back through the panes.
uniform vec4 window_colour;      // 1.3 1.4 1.5 1
uniform vec4 lamp_colour;        // 0.4 0.3 0.15 1
uniform vec4 fire_colour;         // 1.3 0.7 0.3 1
uniform vec4 sun_colour;          // 0 0 0 0
uniform vec4 sun_way;      // 0 -1 0 0
// The wall's way into the room and its distance; how it runs; its panes from their lower left to their upper right.
uniform vec4 sun_wall;
uniform vec2 sun_along;
uniform vec4 pane_0;
uniform vec4 pane_1;
uniform vec4 pane_2;
uniform vec4 pane_3;

// In the pane, and not behind its bars.
float through(vec4 pane, vec2 at) {
    vec2 share = (at - pane.xy) / max(pane.zw - pane.xy, vec2(0.01));
    vec2 inside = step(vec2(0.04), share) * step(share, vec2(0.96));
    return inside.x * inside.y * step(0.03, abs(share.x - 0.5)) * step(0.03, abs(share.y - 0.68));
}

vec4 paint(vec2 at) {
    vec4 seen = picture(at) * tint;
    vec3 shares = colour.rgb * colour.rgb * 4.0;
    vec3 light = window_colour.rgb * shares.r + lamp_colour.rgb * shares.g + fire_colour.rgb * shares.b;
    float slant = -dot(normal, sun_way.xyz);
    if (sun_colour.r > 0.01 && slant > 0.05 && colour.a > 0.4) {
        // In steps, as everything here has hard pixels.
        vec3 spot = floor(place * 40.0 + 0.5) / 40.0;
        float back = (dot(spot.xz, sun_wall.xy) - sun_wall.z) / dot(sun_way.xz, sun_wall.xy);
        vec3 on = spot - sun_way.xyz * back;
        vec2 wall = vec2(dot(on.xz, sun_along), on.y);
        float open = through(pane_0, wall) + through(pane_1, wall) + through(pane_2, wall) + through(pane_3, wall);
        light += sun_colour.rgb * min(open, 1.0) * slant * step(0.0, back);
    }
    light *= 1.25 / (1.0 + light * 0.25);
    glow = seen.rgb * seen.rgb * light;
    return seen;
}
