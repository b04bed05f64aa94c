// sprite.h
// A flat picture in the world: figures, props, effects. Shown as it is, without light from around.
#pragma once
#include "Platform/Space/finish.h"
#include "Platform/Space/thing.h"

class Sprite : public Thing {
public:
    // The whole or a part of it: `sheet.part(cell)`. Not of a target: those take a `snapshot` or a finish.
    Picture picture;
    // Metres in one of its pixels; `set_height` and `set_width` set it.
    double pixel = 0.01;
    // Which place of the picture stands at the sprite's own: the middle, or with (0.5, 1) the middle of the lower edge.
    Point middle{0.5, 0.5};
    Facing facing = Facing::upright;
    bool mirrored = false;
    Colour tint;
    Cover cover = Cover::cut;
    bool fogged = true;
    // Drawn over everything, whatever stands before it.
    bool over_all = false;
    int priority = 0;
    // A shader of its own, whose picture is this one; the rest of its look doesn't matter.
    Finish finish;

    Sprite() = default;
    explicit Sprite(Picture shown, Point3 at = {}) : Thing(at), picture(std::move(shown)) {}
    void set_height(double metres);
    void set_width(double metres);

protected:
    void show(space_parts::Scene& scene, const Transform3& to_world) override;
};
