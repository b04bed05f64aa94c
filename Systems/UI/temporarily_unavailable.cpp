#include "Systems/UI/temporarily_unavailable.h"

#include "Platform/Canvas/canvas.h"

temporarily_unavailable::temporarily_unavailable() {
    set_pointer(Pointer::ignores);
    fill_parent();
}

void temporarily_unavailable::draw(Canvas& canvas) {
    constexpr double FROM_EDGE = 4;
    const double radius = std::min(14.0, 0.22 * std::min(size().x, size().y));
    const Point center{size().x - radius - FROM_EDGE, radius + FROM_EDGE};
    canvas.disc(center, radius + 2, rgb(0x181818));
    canvas.ring(center, radius, rgb(0xdfdfdf), 2);
    for (const double side : {-0.28, 0.28}) {
        const Point middle = center + Point{side * radius, 0}, half{0, 0.45 * radius};
        canvas.line(middle - half, middle + half, rgb(0xffffff), 3);
    }
}
