// Head and shoulders before a dusky ground, at any size. Of whom there is no signal, one sees a faded picture with
// lines running through it.
uniform float disconnected;  // 0

vec4 even_square(vec2 at) {
    vec2 spot = at / picture_pixel(), wide = surface_pixel() / picture_pixel();
    vec2 seam = floor(spot + 0.5);
    return picture((seam + clamp((spot - seam) / wide, -0.5, 0.5)) * picture_pixel());
}

vec4 paint(vec2 at) {
    vec4 seen = even_square(at);
    vec3 ground = mix(vec3(0.20, 0.20, 0.30), vec3(0.56, 0.40, 0.36), smoothstep(0.0, 1.0, at.y));
    vec3 colour = mix(ground, seen.rgb, seen.a);
    float line = step(0.5, fract(at.y * 9.0)) * 0.22;
    vec3 faded = mix(vec3(grey(colour)), colour, 0.15) * (0.62 - line);
    return vec4(mix(colour, faded, disconnected), 1.0);
}
