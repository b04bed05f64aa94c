// Whatever stands in a room into which no sun shines. Its corners know how much light of windows, lamps and fire reaches
// them; here these get the colours of the hour.
uniform vec4 window_colour;      // 1.3 1.4 1.5 1
uniform vec4 lamp_colour;        // 0.4 0.3 0.15 1
uniform vec4 fire_colour;         // 1.3 0.7 0.3 1

#ifdef AT_CORNERS
vec3 corner_light(vec4 colour) {
    vec3 shares = colour.rgb * colour.rgb * 4.0;
    vec3 light = window_colour.rgb * shares.r + lamp_colour.rgb * shares.g + fire_colour.rgb * shares.b;
    return light * 1.25 / (1.0 + light * 0.25);
}
#else
vec4 paint(vec2 at) { return picture(at) * tint; }
#endif
