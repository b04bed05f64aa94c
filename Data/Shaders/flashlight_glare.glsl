// A torch that shines straight into one's eyes.
uniform float strength;
uniform vec2 point;       // 0.5 0.5
// Width by height.
uniform float aspect;     // 1.777

vec4 paint(vec2 at) {
    vec2 off = at - point;
    float far = length(vec2(off.x * aspect, off.y));
    return vec4(1.0, 0.97, 0.88, clamp(strength * (1.25 - 2.2 * far), 0.0, 0.92));
}
