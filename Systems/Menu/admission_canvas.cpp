#include "Systems/Menu/admission_canvas.h"

#include <cmath>

#include "Platform/Interface/surface.h"

namespace {

// A phone's letters are read from afar: there the pages make do with less.
constexpr double LEAST_SIDE = 600, LEAST_ON_PHONE = 530, LEAST_WIDTH_ON_PHONE = 1040;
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
    // Lying on its side, it shows the wide form.
    const Size least = safe_layout::phone() ? Size{LEAST_WIDTH_ON_PHONE, LEAST_ON_PHONE} : Size{LEAST_SIDE, LEAST_SIDE};
    const double pixels = std::min({wanted, safe.width / least.x, safe.height / least.y}) * pixel;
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
