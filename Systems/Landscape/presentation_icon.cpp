/*
 * Draws an item's picture in two layers, the shadow first so that the picture covers it.
 */
#include "Systems/Landscape/presentation_icon.h"

void presentation_icon::draw(Canvas& canvas) {
    static const Material shadow("item_ground_shadow");
    {
        // Ends before the picture is drawn, which would otherwise get the shadow's material too.
        const Canvas::Scope scope(canvas);
        canvas.set_material(shadow);
        canvas.rect(middle(), rgb(0));
    }
    item_icon::draw(canvas);
}
