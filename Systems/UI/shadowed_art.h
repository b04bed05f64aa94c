// shadowed_art.h
// A picture with a soft shadow in its own shape.
#pragma once
#include "Platform/Interface/art.h"

class shadowed_art : public Art {
public:
    explicit shadowed_art(Picture picture = {}, double softness = 12, Point offset = {0, 3});

protected:
    void draw(Canvas& canvas) override;

private:
    double _softness;
    Point _offset;
    Material _shadow;
};
