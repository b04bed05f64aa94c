#include "Platform/Device/stretch.h"

Fit fit(const Stretch& stretch, Size pixels) {
    const Size window{std::max(pixels.x, 1.0), std::max(pixels.y, 1.0)};
    double pixel = std::min(window.x / stretch.canvas.x, window.y / stretch.canvas.y);
    if (stretch.whole)
        pixel = std::max(1.0, std::floor(pixel));
    pixel *= stretch.enlarged;
    const Size whole = window / pixel;
    if (stretch.expand)
        return {whole, pixel, {}};
    const Size kept{std::min(whole.x, stretch.canvas.x / stretch.enlarged),
                    std::min(whole.y, stretch.canvas.y / stretch.enlarged)};
    // Bars of whole pixels, so that the canvas begins on one.
    const Point free = (window - kept * pixel) / 2;
    return {kept, pixel, {std::floor(free.x), std::floor(free.y)}};
}
