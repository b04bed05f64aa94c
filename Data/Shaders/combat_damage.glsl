// What a starving or hurt character sees: the edges of the picture close in, red and dark, in coarse steps.
uniform float critical;  // 1

vec4 paint(vec2 at) {
    vec2 far = (at - 0.5) * 2.0;
    float away = length(far * vec2(0.82, 0.94)) + 0.10 * (noise(floor(at * vec2(160.0, 90.0)) * 0.09) - 0.5);
    float covers = floor(smoothstep(0.72, 1.25, away) * 9.0) / 9.0;
    return vec4(mix(vec3(0.36, 0.05, 0.03), vec3(0.07, 0.01, 0.01), covers), 0.72 * covers * critical);
}
