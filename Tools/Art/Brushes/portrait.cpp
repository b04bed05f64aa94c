// People, from the breast up, before where they work. Rows are those of portrait/bust.h; further:
//   place   what is behind them, of Models/places.json
#include <cmath>

#include "Platform/Core/format.h"
#include "Tools/Art/Brushes/portrait/bust.h"
#include "Tools/Art/Solids/look.h"
#include "Tools/Art/Solids/parts.h"
#include "Tools/Art/brush.h"

namespace {

constexpr int WIDTH = 192, HEIGHT = 256, TIMES = 4;
// The eyes' height, where pages cut out the face, and pixels a centimetre there.
constexpr float EYES = 69, SCALE = 4.75f, AWAY = 190;
constexpr const char* PLACES = "Tools/Art/Models/places.json";

Image backdrop(const Value& row, Materials& materials) {
    const Value& place = materials.json(PLACES)[row["place"].text("shop")];
    if (place.is_null())
        throw Fault(format("there is no place \"%s\"", row["place"].text()));
    Solids solids(materials);
    build_parts(solids, place["parts"], place["stuffs"]);
    // A wall two metres wide, 60 cm behind the head.
    Light light;
    light.direct = 0;
    light.above = 0.07f;
    light.around = 0.05f;
    light.returned = 0.7f;
    const Value& lamp = place["lamp"];
    const auto number = [&](int index) { return static_cast<float>(lamp[index].real()); };
    light.lamps.push_back({{number(0), number(1), number(2)}, Colour::from_hex(lamp[3].text("#ffdcae")), number(4), 6});
    Image seen = picture(solids, seen_from({0, 0, 190}, {0, -10, 0}, WIDTH, HEIGHT, 38), light,
                         {.tones = 9, .dither = 0.3f, .lines = 3}, 2);
    // It stays behind: calmer, and darker than who stands before it.
    const Colour air = Colour::from_hex(place["air"].text("#3a342c"));
    for (int i = 0; i < WIDTH * HEIGHT; i++) {
        Pixel& own = seen.pixels()[i];
        own = own.a == 0 ? pixel(air) : pixel(colour(own).mixed(air, 0.3f).darkened(0.12f));
        own.a = 255;
    }
    return seen;
}

Image paint_portrait(const Value& row, Materials& materials) {
    Solids solids(materials);
    Bust(solids, row, materials).build();
    Light light;
    light.from = {-0.54f, 0.62f, 0.57f};
    light.direct = 0.82f;
    light.above = 0.24f;
    light.around = 0.2f;
    light.shadow = 0.8f;
    light.corners = 7;
    const Sight sight = {.eye = Stand().moved({0, 0, AWAY}),
                         .width = WIDTH,
                         .height = HEIGHT,
                         .middle_x = WIDTH / 2.0f,
                         .middle_y = EYES,
                         .lens = SCALE * AWAY};
    Image made = backdrop(row, materials);
    made.blend(picture(solids, sight, light, {.tones = 9, .dither = 0.25f, .lines = 2.5f, .outline = true}, 2), 0, 0);
    return made.resized_hard(WIDTH * TIMES, HEIGHT * TIMES);
}

const Brush portrait("portrait", paint_portrait);

}
