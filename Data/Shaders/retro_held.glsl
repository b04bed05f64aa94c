// What one holds, in even squares, whatever its size; see even_pixels. Its edges stay as hard as they were drawn.
vec4 pixel_at(vec2 number) {
    vec4 seen = picture((number + 0.5) * picture_pixel());
    return vec4(seen.rgb * seen.a, seen.a);
}

vec4 paint(vec2 at) {
    vec2 spot = at / picture_pixel(), wide = max(surface_pixel() / picture_pixel(), 1e-4);
    vec2 seam = floor(spot + 0.5);
    vec2 soft = seam + clamp((spot - seam) / wide, -0.5, 0.5) - 0.5;
    vec2 first = floor(soft), share = soft - first;
    vec4 seen = mix(mix(pixel_at(first), pixel_at(first + vec2(1.0, 0.0)), share.x),
                    mix(pixel_at(first + vec2(0.0, 1.0)), pixel_at(first + vec2(1.0, 1.0)), share.x), share.y);
    return vec4(seen.rgb / max(seen.a, 0.001), seen.a);
}
