#include "Systems/UI/shadowed_art.h"

#include "Systems/UI/pixel_art.h"

shadowed_art::shadowed_art(Picture picture, double softness, Point offset)
    : Art(std::move(picture)), _softness(softness), _offset(offset), _shadow("contour_shadow") {
    set_material(even_pixels());
}

void shadowed_art::draw(Canvas& canvas) {
    const Rect fitted = picture_area();
    if (shown() && !fitted.empty()) {
        const double margin = _softness + _offset.length() + 1;
        const Rect area = inside().grown(margin);
        _shadow.set("canvas_size", area.size());
        _shadow.set("fitted_rect", Rect{fitted.place() - area.place(), fitted.size()});
        _shadow.set("softness", _softness);
        _shadow.set("shadow_offset", _offset);
        const Canvas::Scope scope(canvas);
        canvas.set_material(_shadow);
        canvas.picture(shown(), area);
    }
    Art::draw(canvas);
}
