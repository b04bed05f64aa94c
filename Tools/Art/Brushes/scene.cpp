// Small places and things built of solids in centimetres, as Solids/solids.h has them.
//   size    [width, height] of the picture
//   eye, at [x, y, z]: from where and whereto one looks; wide: degrees from side to side (40)
//   turn    instead of an eye: seen without perspective, turned to the right and from `above` (degrees), with `scale`
//           pixels a centimetre and the origin at the pixel `middle` [x, y]
//   sun     [[x, y, z] it comes from, direct, above, around]; lamps [[x, y, z, colour, strength at 1 m, radius], …]
//   returned  how much light surfaces give back (0; 0.8 within rooms)
//   tones, dither, lines, rim, outline   of the finish, see Solids/look.h; fine: points along a pixel's side (3)
//   stuffs, parts   see Solids/parts.h
#include "Tools/Art/Solids/look.h"
#include "Tools/Art/Solids/parts.h"
#include "Tools/Art/brush.h"

namespace {

float number(const Value& list, size_t index, float otherwise = 0) {
    return static_cast<float>(list[index].real(otherwise));
}
Spot3 spot(const Value& list, size_t index = 0) {
    return {number(list, index), number(list, index + 1), number(list, index + 2)};
}

Image paint_scene(const Value& row, Materials& materials) {
    Solids solids(materials);
    build_parts(solids, row["parts"], row["stuffs"]);
    const int width = static_cast<int>(row["size"][0].whole(64)), height = static_cast<int>(row["size"][1].whole(64));
    const Sight sight =
        row.has("eye")
            ? seen_from(spot(row["eye"]), spot(row["at"]), width, height, static_cast<float>(row["wide"].real(40)))
            : seen_flat(static_cast<float>(row["turn"].real()), static_cast<float>(row["above"].real()),
                        static_cast<float>(row["scale"].real(1)), width, height, number(row["middle"], 0),
                        number(row["middle"], 1));
    Light light;
    if (const Value& sun = row["sun"]; sun.is_list()) {
        light.from = spot(sun[0]);
        light.direct = number(sun, 1, light.direct);
        light.above = number(sun, 2, light.above);
        light.around = number(sun, 3, light.around);
    }
    for (const Value& lamp : row["lamps"].items())
        light.lamps.push_back({spot(lamp), Colour::from_hex(lamp[3].text()), number(lamp, 4, 1), number(lamp, 5, 4)});
    light.returned = static_cast<float>(row["returned"].real());
    Finish finish;
    finish.tones = static_cast<float>(row["tones"].real(finish.tones));
    finish.dither = static_cast<float>(row["dither"].real(finish.dither));
    finish.lines = static_cast<float>(row["lines"].real());
    finish.rim = static_cast<float>(row["rim"].real(1));
    finish.outline = row["outline"].boolean();
    return picture(solids, sight, light, finish, static_cast<int>(row["fine"].whole(3)));
}

const Brush scene("scene", paint_scene);

}
