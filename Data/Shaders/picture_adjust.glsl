// The player's own picture settings, over everything that was drawn.
uniform float brightness;  // 1
uniform float contrast;    // 1
uniform float saturation;  // 1

vec4 paint(vec2 at) {
    vec3 colour = (here().rgb * brightness - 0.5) * contrast + 0.5;
    float luma = dot(colour, vec3(0.299, 0.587, 0.114));
    return vec4(luma + (colour - luma) * saturation, 1.0);
}
