// What an anomaly does to the eyes: grains of radiation that sparkle from the edges inward, and a violet haze that
// breathes while the mind gives way. Both from 0 to 1.
uniform float radiation;  // 0
uniform float psyche;     // 0

float grain(vec2 cell) {
    return fract(sin(dot(cell, vec2(12.9898, 78.233))) * 43758.5453);
}

vec4 paint(vec2 at) {
    vec2 off = at - 0.5;
    float edge = smoothstep(0.25, 0.72, length(off * vec2(1.0, 0.9)));

    // Coarse squares, as large as the world's pixels, that are somewhere else ten times a second.
    vec2 cell = floor(at * vec2(320.0, 180.0));
    float moment = floor(time * 10.0);
    float sparkle = step(1.0 - 0.05 * radiation * (0.25 + edge), grain(cell + moment * 7.0));
    float burnt = radiation * edge * 0.34;

    float breath = 0.75 + 0.25 * sin(time * 1.7);
    float swirl = 0.5 + 0.5 * sin(atan(off.y, off.x) * 5.0 + length(off) * 18.0 - time * 1.3);
    float haze = psyche * smoothstep(0.15, 0.7, length(off)) * breath * (0.5 + 0.4 * swirl);

    float covers = clamp(burnt + haze + 0.55 * sparkle, 0.0, 0.85);
    vec3 tone = vec3(0.62, 0.78, 0.24) * burnt + vec3(0.34, 0.1, 0.5) * haze + vec3(0.9, 1.0, 0.75) * 0.55 * sparkle;
    return vec4(tone / max(burnt + haze + 0.55 * sparkle, 0.0001), covers);
}
