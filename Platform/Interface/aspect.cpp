/*
 * Gives its parts the largest centred rectangle of the wanted ratio; a room of 400 by 100 and a
 * ratio of 2 make 200 by 100.
 */
#include "Platform/Interface/aspect.h"

#include <algorithm>

double Aspect::least_width() {
    double width = 0;
    for (Control* part : parts())
        width = std::max(width, part->width_needed());
    return width;
}

void Aspect::arrange() {
    const double width = std::min(size().x, size().y * _ratio);
    const Size shape{width, width / _ratio};
    for (Control* part : parts())
        place(*part, {(size() - shape) / 2, shape});
}
