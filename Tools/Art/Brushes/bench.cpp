// Work benches, all seen from the same chair: one room with its table and lamp, and on the table what a profession
// needs.
//   stuffs, parts   see Solids/parts.h. The table's top lies at y = 0; what turns stands around x 25, z -14 and is
//   drawn
//                   by the game at y = 7, 17.5 wide to each side; the piece lies at x -18, z -2
//   lamp            [colour, strength] where it differs from the room's
// "bench disc": what turns, from above, around the y axis, in a picture `wide` centimetres to each side.
#include "Tools/Art/Solids/look.h"
#include "Tools/Art/Solids/parts.h"
#include "Tools/Art/brush.h"

namespace {

constexpr int WIDTH = 320, HEIGHT = 180, TIMES = 2, DISC = 128;

Image paint_bench(const Value& row, Materials& materials) {
    const Value room = materials.part("Tools/Art/Models/benches.json", row["room"].text("workshop"));
    if (room.is_null())
        throw Fault("there is no room \"" + row["room"].text() + "\"");
    Solids solids(materials);
    build_parts(solids, room["parts"], room["stuffs"]);
    build_parts(solids, row["parts"], row["stuffs"]);
    const Value& lamp = row["lamp"];
    Light light;
    light.direct = 0;
    light.above = 0.055f;
    light.around = 0.03f;
    light.sky = {0.72f, 0.9f, 1.2f};
    light.corners = 12;
    light.returned = 0.85f;
    light.lamps.push_back({{-24, 36, -14},
                           Colour::from_hex(lamp[0].text(room["lamp"][0].text())),
                           static_cast<float>(lamp[1].real(room["lamp"][1].real())),
                           5});
    // What comes through a window behind the viewer.
    light.lamps.push_back({{-70, 130, 190}, {0.72f, 0.86f, 1}, 0.9f, 20});
    const Sight sight = seen_from({0, 94.3f, 164.2f}, {0, 14, -8}, WIDTH, HEIGHT, 38);
    return picture(solids, sight, light, {.tones = 13, .dither = 0.35f, .lines = 4}, 3)
        .resized_hard(WIDTH * TIMES, HEIGHT * TIMES);
}

Image paint_disc(const Value& row, Materials& materials) {
    Solids solids(materials);
    build_parts(solids, row["parts"], row["stuffs"]);
    // It turns under a lamp that stands still: light falls straight down, and only corners are dark.
    Light light;
    light.from = {0, 1, 0};
    light.direct = 0.75f;
    light.above = 0.2f;
    light.around = 0.1f;
    light.colour = {1.08f, 1, 0.86f};
    light.corners = 6;
    const auto middle = DISC / 2.0f;
    const Sight sight =
        seen_flat(0, 90, middle / static_cast<float>(row["wide"].real(17.5)), DISC, DISC, middle, middle);
    return picture(solids, sight, light, {.tones = 10, .dither = 0.3f}, 3).resized_hard(DISC * TIMES, DISC * TIMES);
}

const Brush bench("bench", paint_bench);
const Brush disc("bench disc", paint_disc);

}
