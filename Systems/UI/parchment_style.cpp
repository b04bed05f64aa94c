#include "Systems/UI/parchment_style.h"

#include "Systems/UI/illustrated_frame.h"

void parchment_style::draw(Canvas& canvas, const Rect& area) {
    illustrated_frame::draw(canvas, area, Picture::load("Data/Art/UI/Landscape/L3/mail_paper.png"), 96, 27);
}
