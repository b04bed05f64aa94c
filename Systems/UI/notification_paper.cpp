/*
 * Draws a piece of the kit if one is set, otherwise a plate picture, in both cases over a shadow
 * painted first.
 */
#include "Systems/UI/notification_paper.h"

#include "Systems/UI/illustrated_frame.h"

notification_paper::notification_paper(Picture plate, const Sides& margins)
    : StyleBox(margins),
      _plate(plate ? std::move(plate) : Picture::load("Data/Art/UI/Landscape/L3/notification_plate.png")) {}

void notification_paper::use_kit(std::shared_ptr<kit_picture> piece) {
    _kit = std::move(piece);
    if (_kit)
        _kit->set_tiled(true, false);
    redraw();
}

void notification_paper::draw(Canvas& canvas, const Rect& area) {
    if (_kit) {
        {
            // Keeps the dark tint to the shadow; the piece itself is drawn after the scope has
            // ended.
            const Canvas::Scope scope(canvas);
            canvas.tint(rgb(0, 0.45f));
            _kit->draw(canvas, area.moved({4, 4}));
        }
        return _kit->draw(canvas, area);
    }
    // Four faint copies, each smaller than the last, overlap into a soft edge; where all four lie
    // the shadow reaches 1 - 0.93^4, about 0.25.
    for (const double reach : {12.0, 9.0, 6.0, 3.0})
        illustrated_frame::draw(canvas, area.grown(reach).moved({0, 5}), _plate, 64, 24 + reach, true, rgb(0, 0.07f));
    illustrated_frame::draw(canvas, area, _plate, 64, 24);
}
