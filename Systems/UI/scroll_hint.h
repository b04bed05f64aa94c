// scroll_hint.h
// Lies over a list and tells that it goes on: its edge fades, and an arrow points down. `concept_layout::hinted_scroll`
// makes both.
#pragma once
#include "Platform/Interface/scroll.h"

class scroll_hint : public Control {
public:
    // Of a window's plate.
    static constexpr Colour FILL = rgb(0x343b38);
    // Of the wallpaper, where a list has no plate.
    static constexpr Colour WALLPAPER = rgb(0x0c0e0e);

    // `fill` is the colour behind the list.
    explicit scroll_hint(const Scroll& list, const Colour& fill = FILL);

    struct Hidden {
        double above;
        double below;
    };
    Hidden hidden_extent() const;

protected:
    void draw(Canvas& canvas) override;

private:
    Weak<const Scroll> _list;
    Colour _fill;
};
