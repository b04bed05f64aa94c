// The soft dark under a piece of furniture.
uniform float strength;  // 0.6
uniform vec2 ratio;      // 1 1

vec4 paint(vec2 at) {
    // To the edge, in the same measure along both sides.
    vec2 edge = (0.5 - abs(at - 0.5)) * ratio;
    float inside = smoothstep(0.0, 0.22, edge.x) * smoothstep(0.0, 0.22, edge.y);
    return vec4(vec3(0.03, 0.025, 0.02), strength * floor(inside * 6.0 + speck(floor(at * 64.0)) * 0.8) / 6.0);
}
