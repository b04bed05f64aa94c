#include "Systems/Menu/admission_canvas.h"

#include <cmath>

#include "Platform/Interface/surface.h"

namespace {

constexpr double LEAST_SIDE = 600;
constexpr double LARGE_WINDOW = 1080;
constexpr double PHONE_FACTOR = 1.4;
// So close to a whole number of pixels, that number is taken.
constexpr double CLOSE = 0.03;

// Interface units in one of the canvas.
double unit(const Rect& safe) {
    const Window& window = WindowSurface::current()->window();
    const double pixel = window.pixel();
    double wanted = window.pixels().y >= LARGE_WINDOW ? 1 : 1 / pixel;
    if (safe_layout::phone())
        wanted *= PHONE_FACTOR;
    const double pixels = std::min({wanted, safe.width / LEAST_SIDE, safe.height / LEAST_SIDE}) * pixel;
    const double whole = std::max(1.0, std::round(pixels));
    return (std::abs(pixels - whole) < CLOSE * whole ? whole : pixels) / pixel;
}

}

admission_canvas::admission_canvas() {
    fill_parent();
    set_pointer(Pointer::passes);
    join_group(safe_layout::LISTENERS);
}

void admission_canvas::arrange() {
    const Rect safe = safe_layout::rect();
    const double unit = ::unit(safe);
    for (Control* part : parts()) {
        part->set_pivot({0, 0});
        part->set_scale({unit, unit});
        place(*part, {safe.place(), safe.size() / unit});
    }
}
