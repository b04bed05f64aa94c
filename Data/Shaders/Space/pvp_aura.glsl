// Over the picture of someone in a gear set of the arena: its accents glow in the set's colour, and so does the rim.
uniform vec4 glow_source;  // 1 1 1 1
uniform vec4 glow_target;  // 1 1 1 1

float opaque(vec2 at) {
    vec2 inside = step(vec2(0.0), at) * step(at, vec2(1.0));
    return step(0.5, picture(at).a) * inside.x * inside.y;
}

vec4 paint(vec2 at) {
    vec4 seen = picture(at);
    float beat = 0.75 + 0.25 * sin(time * 3.0);
    // How near a pixel's hue is to the one that the accents were drawn in.
    vec3 hue = normalize(seen.rgb + 0.001), wanted = normalize(glow_source.rgb + 0.001);
    float accent = smoothstep(0.985, 0.997, dot(hue, wanted)) * step(0.25, grey(seen.rgb)) * seen.a;
    float around = opaque(at + vec2(0.03, 0.0)) + opaque(at - vec2(0.03, 0.0)) + opaque(at + vec2(0.0, 0.015)) +
                   opaque(at - vec2(0.0, 0.015));
    float rim = seen.a < 0.5 ? min(around, 1.0) * 0.55 : 0.0;
    return vec4(glow_target.rgb * (0.7 + 0.3 * grey(seen.rgb)), max(accent * 0.85, rim) * beat);
}
