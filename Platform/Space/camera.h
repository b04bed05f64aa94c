// camera.h
// The eye in a 3D world. It looks along its own -z.
#pragma once
#include "Platform/Space/thing.h"

class Camera : public Thing {
public:
    // From the upper to the lower edge.
    double angle = 72 * 3.14159265358979323846 / 180;
    double near = 0.09;
    double far = 220;

    Camera() = default;
    explicit Camera(Point3 at) : Thing(at) {}

    Point3 forward() const { return -to_world().z.direction(); }
    Point3 right() const { return to_world().x.direction(); }
    bool is_behind(Point3 place) const;
    // Where a place is seen in a picture of that size. Places behind the camera are mirrored: ask `is_behind` first.
    Point project(Point3 place, Size picture) const;

    struct Ray {
        Point3 from = {};
        // Length 1.
        Point3 way = {};
    };
    // Through a place of the picture.
    Ray ray(Point place, Size picture) const;
};
