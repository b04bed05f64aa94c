// Each curve of a motion, going to and fro, with its graph.
#include <array>

#include "Platform/Interface/art.h"
#include "Platform/Interface/grid.h"
#include "Platform/Interface/panel.h"
#include "Tools/gallery/page.h"

namespace {

struct Named {
    Curve curve;
    const char* name;
};
// The order here is the order in the grid, three to a row: thirteen curves fill four rows and
// leave one for the fifth. A curve not listed isn't shown.
constexpr Named CURVES[] = {
    {Curve::linear, "linear"},           {Curve::sine_in, "sine_in"},
    {Curve::sine_out, "sine_out"},       {Curve::sine_in_out, "sine_in_out"},
    {Curve::quad_in, "quad_in"},         {Curve::quad_out, "quad_out"},
    {Curve::quad_in_out, "quad_in_out"}, {Curve::cubic_in, "cubic_in"},
    {Curve::cubic_out, "cubic_out"},     {Curve::cubic_in_out, "cubic_in_out"},
    {Curve::back_in, "back_in"},         {Curve::back_out, "back_out"},
    {Curve::back_in_out, "back_in_out"},
};

// How far the stone travels. The track is 30 longer, the stone's own width, so it still fits at
// the far end.
constexpr double WAY = 190;

}

void show_curves(Column& page) {
    auto* grid = page.add<Grid>(3);
    grid->set_even(true);
    for (const Named& named : CURVES) {
        auto* panel = grid->add<Panel>();
        auto* line = panel->add<Row>();
        auto* graph = line->add<Drawing>([curve = named.curve](Canvas& canvas, Size size) {
            // 41 points make 40 equal steps with both ends included, from share 0 to share 1.
            std::array<Point, 41> points;
            for (size_t i = 0; i < points.size(); i++) {
                const double share = static_cast<double>(i) / 40;
                // y grows downwards, so the value is subtracted: at a height of 80, value 0 lies
                // at 68 and value 1 at 12. The margins leave room for the back curves, which go
                // beyond 0 and 1.
                points[i] = {share * size.x, size.y * (0.85 - 0.7 * curved(curve, share))};
            }
            canvas.lines(points, rgb(0xc29a45), 2);
        });
        graph->set_least(110, 80);
        auto* side = line->add<Column>();
        side->set_stretch(1);
        note(*side, named.name);
        auto* track = side->add<Control>();
        track->set_least(WAY + 30, 30);
        auto* stone = track->add<Shade>(rgb(0x8fae62), false);
        stone->put({0, 0, 30, 30});
        stone->defer([stone, curve = named.curve] {
            // A full round takes 1.2 + 0.4 + 1.2 + 0.4 = 3.2 s. The way back uses the same curve
            // from its start and is not the way out reversed.
            stone->tween()
                .to(stone, Control::SHIFT, {WAY, 0}, 1.2, curve)
                .wait(0.4)
                .to(stone, Control::SHIFT, {0, 0}, 1.2, curve)
                .wait(0.4)
                .loop();
        });
    }
}
