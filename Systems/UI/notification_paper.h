// notification_paper.h
// Behind a toast: a paper plate with a soft shadow, or a piece of the kit with a shadow of its own.
#pragma once
#include "Systems/UI/kit_style.h"

class notification_paper : public StyleBox {
public:
    explicit notification_paper(Picture plate = {}, const Sides& margins = 32);
    void use_kit(std::shared_ptr<kit_picture> piece);
    void draw(Canvas& canvas, const Rect& area) override;

private:
    Picture _plate;
    std::shared_ptr<kit_picture> _kit;
};
