/*
 * Lays its content out in its own room divided by the factor, and reports the content's needs
 * multiplied by it.
 */
#include "Platform/Interface/scaled.h"

#include <algorithm>

double Scaled::least_width() {
    double width = 0;
    for (Control* part : parts())
        width = std::max(width, part->width_needed());
    return width * _factor;
}

double Scaled::wanted_width() {
    double width = 0;
    for (Control* part : parts())
        width = std::max(width, part->width_wanted());
    return width * _factor;
}

double Scaled::least_height(double width) {
    double height = 0;
    for (Control* part : parts())
        height = std::max(height, part->height_needed(part->width_in(width / _factor)));
    return height * _factor;
}

void Scaled::arrange() {
    for (Control* part : parts()) {
        // With the pivot in its corner a part grows only to the right and down from its place.
        part->set_pivot({0, 0});
        part->set_scale({_factor, _factor});
        place_grown(*part, {0, 0, size().x / _factor, size().y / _factor});
    }
}
