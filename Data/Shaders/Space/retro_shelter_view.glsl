// What lies outside an opening of the player's house: sky, woods far and near, and what the weather does. Each layer
// stands at its own distance, so all of it slides as one walks past.
uniform sampler2D sky_day;    // hard repeated
uniform sampler2D sky_night;  // hard repeated
uniform sampler2D far_tex;    // hard repeated
uniform sampler2D mid_tex;    // hard repeated
uniform sampler2D near_tex;   // hard repeated
uniform float rain;
uniform float leaves;
uniform float fireflies;
uniform float glass;
uniform vec4 grade;           // 1 1 1 1
uniform float outward;        // -1
uniform float up_view;
uniform vec3 centre;
uniform vec2 lantern;         // 0.76 0.42
uniform float night;

// Metres: how far a layer stands, how wide its picture is there, and how high its lower edge lies.
vec2 layer(float away, float wide, float high, float low) {
    vec3 way = toward / max(abs(toward.z), 0.05);
    vec3 there = place - centre + way * away;
    return vec2(there.x * -outward / wide + 0.5, 1.0 - (there.y - low) / high);
}
void lay(inout vec3 seen, sampler2D picture, vec2 at, vec3 tone) {
    if (at.y <= 0.0)
        return;
    vec4 here = textureLod(picture, vec2(at.x, min(at.y, 0.995)), 0.0);
    seen = mix(seen, here.rgb * tone, step(0.5, here.a));
}

vec4 paint(vec2 at) {
    vec3 dark = mix(vec3(1.0), vec3(0.2, 0.24, 0.36), night);
    vec2 above = up_view > 0.5 ? toward.xz / max(toward.y, 0.1) * 0.3 + vec2(time * 0.002, 0.3)
                               : vec2(atan(toward.x, -toward.z * -outward) * 0.5, 0.92 - toward.y * 1.1);
    vec3 seen = mix(textureLod(sky_day, above, 0.0).rgb, textureLod(sky_night, above, 0.0).rgb, night);
    if (up_view < 0.5) {
        lay(seen, far_tex, layer(60.0, 70.0, 17.5, -1.5), mix(vec3(1.0), vec3(0.22, 0.27, 0.4), night));
        vec2 mid = layer(18.0, 26.0, 9.75, -0.8);
        lay(seen, mid_tex, mid, dark);
        // Somebody's lamp burns over there.
        vec2 from_lamp = (vec2(fract(mid.x), mid.y) - lantern) * vec2(26.0, 9.75);
        float lamp = max(0.0, 1.0 - length(floor(from_lamp * 8.0) / 8.0) / 1.6);
        seen += vec3(1.0, 0.66, 0.3) * lamp * lamp * night * 1.1;
        lay(seen, near_tex, layer(4.0, 8.0, 3.0, -0.6), dark * 0.9);
    }
    seen *= grade.rgb;
    vec2 pixel = floor(at * vec2(96.0, 64.0));
    if (rain > 0.0) {
        float column = speck(vec2(pixel.x, 3.0));
        float drop = fract(pixel.y / 64.0 - time * (1.6 + column) + column * 7.0);
        seen += vec3(0.28, 0.32, 0.38) * step(0.93, drop) * step(1.0 - 0.35 * rain, column) * (1.0 - 0.6 * night);
    }
    if (leaves > 0.0) {
        // Yellow leaves sail down one by one.
        for (int i = 0; i < 3; i++) {
            float number = float(i), fall = fract(time * (0.07 + 0.02 * number) + number * 0.37);
            vec2 leaf = vec2(fract(number * 0.31 + 0.12 * sin(time * 1.1 + number) + floor(time * 0.07 + number) * 0.23), fall);
            vec2 off = abs(at - leaf) * vec2(96.0, 64.0);
            if (max(off.x, off.y) < 1.1)
                seen = mix(seen, vec3(0.86, 0.6, 0.2) * (1.0 - 0.7 * night), leaves);
        }
    }
    if (fireflies > 0.0)
        for (int i = 0; i < 4; i++) {
            float number = float(i) * 1.7;
            vec2 fly = vec2(0.5 + 0.4 * sin(time * 0.23 + number * 2.1), 0.72 + 0.16 * sin(time * 0.31 + number));
            vec2 off = abs(at - fly) * vec2(96.0, 64.0);
            seen += vec3(0.75, 0.9, 0.35) * step(max(off.x, off.y), 1.0) * night * fireflies *
                    (0.5 + 0.5 * sin(time * 2.0 + number * 5.0));
        }
    // Panes mirror a little of the sky.
    float shine = step(0.82, fract((at.x + at.y * 0.6) * 1.4)) * glass;
    seen = mix(seen, seen + 0.1, shine * (1.0 - 0.8 * night));
    return vec4(seen, 1.0);
}
