// A tree that has a body: that is seen up to a distance, and from there on its flat picture. Where one gives way to the
// other, pixels of both mix.
uniform float near;         // 55
// 1 for the flat one.
uniform float far_picture;

vec4 paint(vec2 at) {
    vec4 seen = picture(at) * tint;
    float turning = (away - near) / 8.0 + 0.5;
    bool is_far = speck(floor(place.xy * 12.0) + floor(place.z * 12.0)) < turning;
    if (is_far != (far_picture > 0.5))
        seen.a = 0.0;
    return seen;
}
