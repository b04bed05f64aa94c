/*
 * Translates between world places and picture places by way of the camera's own space, where what
 * it sees has a negative z.
 */
#include "Platform/Space/camera.h"

#include <cmath>

bool Camera::is_behind(Point3 place) const {
    return to_world().undone()(place).z >= 0;
}

Point Camera::project(Point3 place, Size picture) const {
    const Point3 seen = to_world().undone()(place);
    // Metres away at which one pixel is one metre.
    const double pixels = picture.y / 2 / std::tan(angle / 2);
    // A place level with the eye gets a tiny depth instead of a division by zero.
    const double depth = seen.z == 0 ? 1e-9 : -seen.z;
    return picture / 2 + Point{seen.x, -seen.y} * (pixels / depth);
}

Camera::Ray Camera::ray(Point place, Size picture) const {
    const double pixels = picture.y / 2 / std::tan(angle / 2);
    const Point way = (place - picture / 2) / pixels;
    const Transform3 own = to_world();
    return {own.origin, own.along({way.x, -way.y, -1}).direction()};
}
