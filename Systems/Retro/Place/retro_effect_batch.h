// retro_effect_batch.h
// What every layer of effects in a 3D place is made of: flames, beams, rings and zones that are drawn anew each frame.
//
//     void retro_sparks::update(double) {
//         begin_frame();
//         ring(point, 40, gold);
//         effect("fire", frame, at(point, 0.5), 0.8);
//         end_frame();
//     }
//
// Points of the field are pixels, `mpp` metres each.
#pragma once
#include <string_view>
#include <vector>

#include "Platform/Core/polygon.h"
#include "Platform/Picture/picture.h"
#include "Platform/Space/sketch.h"
#include "Platform/Space/sprite.h"

class retro_effect_batch : public Thing {
public:
    // Further ones of a frame aren't shown.
    static constexpr size_t MOST_SPRITES = 48;

    // That of the place; to be set before it enters one.
    double mpp = 0.03125;

protected:
    void begin_frame();
    // Hides what this frame didn't use.
    void end_frame();
    size_t sprites_left() const { return MOST_SPRITES - _used; }

    Point3 at(Point field, double height = 0.05) const { return raised(field * mpp, height); }
    void line(Point3 from, Point3 to, const Colour& colour);
    // A faint area of the field with its outline; nothing for a shape that can't be filled.
    void polygon(const Polygon& field, const Colour& colour);
    // Circles on the ground, a second one from an inner radius of 0 on.
    void ring(Point field, double radius, const Colour& colour, double inner = -1);
    // Turns to the camera. A part of the picture, or all of it.
    void sprite(const Picture& picture, Point3 place, double width, const Rect& part = {}, const Colour& tint = {});
    // One picture of the sheet "fx/fx_<name>", counted row by row.
    void effect(std::string_view name, int frame, Point3 place, double width, const Colour& tint = {});

    void assemble() override;

private:
    Sketch* _sketch = nullptr;
    std::vector<Sprite*> _sprites;
    size_t _used = 0;
};
