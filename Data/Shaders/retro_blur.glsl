// What one sees after a blast: double, soft and pale.
uniform float strength;

vec4 paint(vec2 at) {
    vec4 sharp = picture(at);
    vec2 step_size = surface_pixel() * (1.0 + 2.0 * strength);
    vec3 soft = sharp.rgb * 0.36 + 0.16 * (picture(at + vec2(step_size.x, 0.0)).rgb +
                                           picture(at - vec2(step_size.x, 0.0)).rgb +
                                           picture(at + vec2(0.0, step_size.y)).rgb +
                                           picture(at - vec2(0.0, step_size.y)).rgb);
    return vec4(mix(sharp.rgb, soft * vec3(0.96, 0.94, 0.9), strength), 1.0);
}
