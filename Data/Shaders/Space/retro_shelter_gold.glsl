// The piece that could stand here: a body of golden light, with a line that runs up it.
uniform float power;  // 0.2

vec4 paint(vec2 at) {
    float rim = 1.0 - abs(dot(normal, toward));
    float line = smoothstep(0.9, 1.0, fract(place.y * 0.9 - time * 0.45));
    float drawn = grey(picture(at).rgb);
    return vec4(vec3(1.0, 0.8, 0.3), clamp(power * (0.12 + 0.7 * drawn + 0.5 * rim + 0.8 * line), 0.0, 1.0));
}
