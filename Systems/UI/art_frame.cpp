#include "Systems/UI/art_frame.h"

#include "Platform/Interface/art.h"
#include "Systems/UI/illustrated_frame.h"

namespace {

constexpr const char* INLAY = "PortraitInlay";

void draw_frame(Canvas& canvas, const Rect& area) {
    if (area.empty())
        return;
    for (const double spread : {4.0, 3.0, 2.0, 1.0})
        canvas.outline(area.grown(spread), rgb(0, static_cast<float>(0.08 + 0.035 * (4 - spread))), 2);
    const double corner = std::clamp(0.035 * std::min(area.width, area.height), 4.0, 12.0);
    illustrated_frame::draw(canvas, area, Picture::load("Data/Art/UI/Atmosphere/portrait_frame.png"), 86, corner,
                            false);
}

}

void art_frame::attach(Control& target) {
    if (target.child(INLAY))
        return;
    const auto* art = dynamic_cast<const Art*>(&target);
    auto* inlay = target.add<Drawing>([art](Canvas& canvas, Size size) {
        draw_frame(canvas, art ? art->picture_area().cut({{}, size}) : Rect{{}, size});
    });
    inlay->set_name(INLAY);
    inlay->fill_parent();
}
