// pet_find_style.h
// A button with a violet edge that glows: the search for a lost pet. It stands ready for a page that has one; the
// gallery shows it.
#pragma once
#include "Systems/UI/steel_style.h"

class pet_find_style : public steel_style {
public:
    explicit pet_find_style(const Colour& fill);
    void draw(Canvas& canvas, const Rect& area) override;
};
