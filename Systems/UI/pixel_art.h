// pixel_art.h
// A picture made of squares, each as large as all others: it grows by whole pixels of the window only.
#pragma once
#include "Platform/Interface/art.h"

class pixel_art : public Art {
public:
    // `cover` fills the room and cuts what is too much around the middle; else the picture stands there whole.
    explicit pixel_art(Picture picture = {}, Fit fit = Fit::whole);
    // Which share of what is too much is cut off above, instead of a half.
    void set_cut(double above) { _cut_above = above; }

protected:
    void draw(Canvas& canvas) override;

private:
    const bool _covers;
    double _cut_above = 0.5;
};

// For such pictures at sizes that they can't choose: where a square ends inside a pixel of the window, both sides have
// their share of it, and none looks wider than the next. They are drawn softly for this.
const Material& even_pixels();
Held<Art> even_art(Picture picture = {});
