// The blurred silhouette of a picture. It is drawn with the picture itself, into an area larger than it.
// All in the units of that area: its size, where the picture lies in it, how far the shadow is moved and blurred.
uniform vec2 canvas_size;    // 1 1
uniform vec4 fitted_rect;    // 0 0 1 1
uniform vec2 shadow_offset;  // 0 3
uniform float softness;      // 12
uniform float darkness;      // 0.75

vec4 paint(vec2 at) {
    vec2 place = at * canvas_size - shadow_offset - fitted_rect.xy;
    float sum = picture_alone(place / fitted_rect.zw).a;
    // Sixteen places on a spiral, as dense outside as in the middle.
    for (int i = 1; i <= 16; i++) {
        float angle = float(i) * 2.39996, away = softness * sqrt(float(i) / 16.0);
        sum += picture_alone((place + away * vec2(cos(angle), sin(angle))) / fitted_rect.zw).a;
    }
    return vec4(0.0, 0.0, 0.0, darkness * sum / 17.0);
}
