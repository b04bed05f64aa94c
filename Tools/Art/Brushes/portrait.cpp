// People, from the waist up, before what they work with.
//   turn, nod, tilt   of the head, in degrees
//   wall              the skin of what is behind them, as in surface.h
//   behind            layers as in relief.h that hang there, in the dark
// and everything that portrait/person.h knows.
#include <cmath>

#include "Tools/Art/Brushes/portrait/person.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/relief.h"
#include "Tools/Art/surface.h"

namespace {

constexpr int WIDTH = 96, HEIGHT = 128, TIMES = 8;
// How much higher the shoulders stand than clothes are cut for.
constexpr float SHOULDERS = 8;
// Where the eyes lie.
constexpr double MIDDLE_X = WIDTH / 2.0, MIDDLE_Y = 40;

Image backdrop(const Value& row, Materials& materials) {
    Image wall = surface(row["wall"], WIDTH, HEIGHT);
    Image things(WIDTH, HEIGHT);
    if (row.has("behind"))
        things.blend(relief(row["behind"], WIDTH, materials), 0, 0);
    for (int y = 0; y < HEIGHT; y++)
        for (int x = 0; x < WIDTH; x++) {
            Pixel own = things.at(x, y);
            if (own.a > 0)
                own = pixel(colour(own).mixed(colour(wall.at(x, y)), 0.55f));
            else
                own = wall.at(x, y);
            // A lamp up on the left; the light falls off in few steps.
            const double away = Point{x - 14.0, (y - 10.0) * 0.8}.length() / 92;
            const double light = 1.12 - std::round(std::min(away, 1.0) * 6) / 6 * 0.68;
            wall.set(x, y,
                     pixel(colour(own) *
                           Colour{static_cast<float>(light), static_cast<float>(light), static_cast<float>(light), 1}));
        }
    return wall;
}

Image paint_portrait(const Value& row, Materials& materials) {
    const person::Looks looks{row};
    Model model(materials);
    model.stand(Stand().moved({0, SHOULDERS, 0}));
    person::add_coat(model, looks);
    model.stand(Stand().turned(looks.number("turn", 16), looks.number("nod"), looks.number("tilt")));
    person::add_face(model, looks);
    person::add_hair(model, looks);
    person::add_hat(model, looks);
    person::add_extras(model, looks);
    Image picture = backdrop(row, materials);
    picture.blend(model.seen(WIDTH, HEIGHT, MIDDLE_X, MIDDLE_Y), 0, 0);
    return picture.resized_hard(WIDTH * TIMES, HEIGHT * TIMES);
}

const Brush portrait("portrait", paint_portrait);

}
