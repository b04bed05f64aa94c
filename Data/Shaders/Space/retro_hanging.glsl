// Trees that grow down from the sky: pale at their crowns, and lost toward their roots.
uniform float roots;  // 25

vec4 paint(vec2 at) {
    vec4 seen = picture(at) * tint;
    float gone = clamp((place.y - roots + 11.0) / 10.0, 0.0, 1.0);
    seen.rgb *= mix(1.15, 0.55, gone);
    if (speck(floor(at * 48.0)) < gone)
        seen.a = 0.0;
    return seen;
}
