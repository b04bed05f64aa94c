// What one holds, with the arms that hold it: the sleeves are of the jacket's cloth. All of it in even squares, whatever
// its size; see even_pixels.
//
// The sleeves' picture tells for each pixel how light it is (red) and where on the cloth it lies (green, blue).
uniform sampler2D sleeve;    // hard
uniform sampler2D fabric;    // hard repeated
uniform float dressed;
// Which part of its whole the picture is: left, top, width, height.
uniform vec4 cell;           // 0 0 1 1
// A gear set of the arena: what its accents were drawn in, and what they are.
uniform float glow_on;
uniform vec4 glow_source;    // 1 1 1 1
uniform vec4 glow_target;    // 1 1 1 1

vec4 pixel_at(vec2 number) {
    vec2 at = (number + 0.5) * picture_pixel();
    vec4 seen = picture(at);
    if (dressed > 0.0) {
        vec4 arm = textureLod(sleeve, cell.xy + clamp(at, 0.0, 1.0) * cell.zw, 0.0);
        if (arm.a > 0.5)
            seen.rgb = clamp(textureLod(fabric, arm.gb * 4.0, 0.0).rgb * (0.12 + 1.75 * arm.r), 0.0, 1.0);
    }
    if (glow_on > 0.0) {
        vec3 hue = normalize(seen.rgb + 0.001), wanted = normalize(glow_source.rgb + 0.001);
        float near = smoothstep(0.985, 0.997, dot(hue, wanted)) * step(0.25, grey(seen.rgb));
        seen.rgb = mix(seen.rgb, glow_target.rgb * (0.6 + 0.7 * grey(seen.rgb)), near);
    }
    return vec4(seen.rgb * seen.a, seen.a);
}

vec4 paint(vec2 at) {
    vec2 spot = at / picture_pixel(), wide = max(surface_pixel() / picture_pixel(), 1e-4);
    vec2 seam = floor(spot + 0.5);
    vec2 soft = seam + clamp((spot - seam) / wide, -0.5, 0.5) - 0.5;
    vec2 first = floor(soft), share = soft - first;
    vec4 seen = pixel_at(first);
    // Most pixels of the window lie within one square.
    if (share.x > 0.0 || share.y > 0.0)
        seen = mix(mix(seen, pixel_at(first + vec2(1.0, 0.0)), share.x),
                   mix(pixel_at(first + vec2(0.0, 1.0)), pixel_at(first + vec2(1.0, 1.0)), share.x), share.y);
    return vec4(seen.rgb / max(seen.a, 0.001), seen.a);
}
