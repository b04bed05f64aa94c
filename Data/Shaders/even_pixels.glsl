// A picture of squares at any size. Where one ends inside a pixel of the window, both sides have their share of it, so
// that no square looks wider than the next. The picture is drawn softly for this.
vec4 paint(vec2 at) {
    vec2 spot = at / picture_pixel(), wide = surface_pixel() / picture_pixel();
    vec2 seam = floor(spot + 0.5);
    return picture((seam + clamp((spot - seam) / wide, -0.5, 0.5)) * picture_pixel());
}
