// The picture of an achievement: grey and dark until it is earned.
uniform float earned;  // 0

vec4 paint(vec2 at) {
    vec4 colour = picture(at);
    vec3 waiting = mix(vec3(grey(colour.rgb)), colour.rgb, 0.15) * 0.6;
    return vec4(mix(waiting, colour.rgb, earned), colour.a);
}
