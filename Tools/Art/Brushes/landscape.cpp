// A view of the Sector: sky, what stands on the horizon, and ground, in few tones with hard steps.
//   size      [width, height]
//   sky       colours from top to horizon
//   horizon   how far down it lies, 0..1
//   clouds    share of the sky that they cover; cloud: their colour
//   sun       [x, y, radius, colour]: with a glow around it
//   ranges    [{…}, …] from far to near, as in skyline.h
//   ground    a skin as in surface.h, and near [colour, share]: what it darkens to at the lower edge
//   fog       [colour, share]: at the horizon
#include <algorithm>
#include <cmath>

#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/pencil.h"
#include "Tools/Art/skyline.h"
#include "Tools/Art/surface.h"
#include "Tools/Art/tones.h"

using pencil::mix;

namespace {

void paint_sky(Image& picture, const Value& row, int horizon) {
    const Colour cloud = Colour::from_hex(row["cloud"].text());
    const double covered = row["clouds"].real();
    const Patches far = {46, 9, 12, 12, 3}, near = {15, 5, 40, 40, 4};
    const Value& sun = row["sun"];
    for (int y = 0; y < horizon; y++)
        for (int x = 0; x < picture.width(); x++) {
            const double down = static_cast<double>(y) / horizon;
            picture.set(x, y, pixel(between(row["sky"], dotted(down, x, y, 12))));
            if (sun.is_list()) {
                const double away = Point{x - sun[0].real(), y - sun[1].real()}.length() / sun[2].real(1);
                const Colour light = Colour::from_hex(sun[3].text());
                if (away < 1)
                    picture.set(x, y, pixel(light));
                else if (away < 6)
                    mix(picture, x, y, light, dotted((6 - away) / 5, x, y, 6) * 0.45);
            }
            const double thick = far.at(x, y) * 0.65 + near.at(x, y) * 0.35;
            if (thick > 1 - covered)
                mix(picture, x, y, cloud, dotted((thick - 1 + covered) * 3 + 0.2, x, y, 4) * 0.8);
        }
}

Image paint_landscape(const Value& row, Materials&) {
    const int width = static_cast<int>(row["size"][0].whole()), height = static_cast<int>(row["size"][1].whole());
    const int horizon = static_cast<int>(height * row["horizon"].real(0.6));
    Image picture(width, height);
    paint_sky(picture, row, horizon);
    uint32_t seed = static_cast<uint32_t>(row["seed"].whole()) * 100;
    for (const Value& range : row["ranges"].items())
        add_range(picture, range, horizon, seed += 10);
    picture.copy(surface(row["ground"], width, height - horizon), 0, horizon);
    const Value &near = row["near"], &fog = row["fog"];
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            if (near.is_list() && y >= horizon)
                mix(picture, x, y, Colour::from_hex(near[0].text()),
                    dotted(static_cast<double>(y - horizon) / std::max(1, height - horizon), x, y, 8) * near[1].real());
            if (const double away = std::abs(y - horizon) / (height * 0.16); fog.is_list() && away < 1)
                mix(picture, x, y, Colour::from_hex(fog[0].text()), dotted(1 - away, x, y, 6) * fog[1].real());
        }
    return picture;
}

const Brush landscape("landscape", paint_landscape);

}
