// The picture of a gear set of the arena: its accents take the set's colour and glow.
uniform vec4 accent;      // 1 1 1 1
// What the accents were drawn in.
uniform vec4 source;      // 1 1 1 1
uniform float strength;   // 0.75

vec4 paint(vec2 at) {
    vec4 seen = picture(at);
    vec3 hue = normalize(seen.rgb + 0.001), wanted = normalize(source.rgb + 0.001);
    float near = smoothstep(0.985, 0.997, dot(hue, wanted)) * step(0.25, grey(seen.rgb));
    float beat = 0.8 + 0.2 * sin(time * 3.0);
    vec3 shining = accent.rgb * (0.6 + 0.8 * grey(seen.rgb));
    return vec4(mix(seen.rgb, shining, near * strength * beat), seen.a);
}
