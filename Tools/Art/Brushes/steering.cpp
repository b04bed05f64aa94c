// Steering wheels and handlebars with the hands on them, as who sits behind them sees them: five pictures, one below
// the other, from turned fully right to fully left.
//   parts   what turns, see Solids/parts.h: x to the right, y up, z toward the viewer; its middle is the origin
//   fixed   what stays: a column, a lamp
//   at      [x, y, z] of the middle from the eye;  back  how far it leans away, in degrees
//   turns   degrees to each side; bars turn around what stands upright, wheels around their middle (`wheel` true)
//   hands   [x, y, z, tilt] of the right one's grip, and how it leans; the left one mirrors it
// "steering sleeve" marks the sleeves of another row, `of`, see Solids/hand.h.
//   size    of one picture;  lens  pixels from the eye to it (520);  middle  [x, y] where the eye looks
#include "Platform/Core/format.h"
#include "Tools/Art/Solids/hand.h"
#include "Tools/Art/Solids/look.h"
#include "Tools/Art/Solids/parts.h"
#include "Tools/Art/brush.h"

namespace {

constexpr const char* TABLE = "Tools/Art/Recipes/weapons.json";
constexpr float RADIANS = 3.14159265f / 180;

float number(const Value& list, int index, double otherwise = 0) {
    return static_cast<float>(list[index].real(otherwise));
}

uint16_t add_hand(Solids& solids, const Value& row, const Stand& turned, float side, Materials& materials) {
    const Value& grip = row["hands"];
    const float tilt = number(grip, 3) * RADIANS;
    // Along the bar, outward; knuckles above it, fingers go round away from the eye.
    const Spot3 along = turned.axes[0] * (side * std::cos(tilt)) + turned.axes[1] * std::sin(tilt);
    const Spot3 up = unit(cross(turned.axes[2], along)) * side;
    Hand own;
    own.bar = {turned.outward({side * number(grip, 0), number(grip, 1), number(grip, 2)}),
               {up, along, turned.axes[2] * -1}};
    own.radius = 1.7f;
    own.wrist = {1.5f, 1, -8.5f};
    own.thumb = {{{-1, -3, -3.5f}, {-3, -3.6f, -1}, {-2.6f, -3.8f, 2}}};
    // Of a wheel both arms come from below: beside it the picture ends.
    own.elbow = own.bar.place + Spot3{side * (row["wheel"].boolean() ? -4.0f : 16.0f), -30, 26};
    return hold(solids, own, materials);
}

Image painted(const Value& row, Materials& materials, bool only_sleeves) {
    constexpr Finish FINISH = {.tones = 8, .dither = 0.2f, .lines = 1.4f, .outline = true};
    const int width = static_cast<int>(row["size"][0].whole(320)), height = static_cast<int>(row["size"][1].whole(150));
    Image strip(width, 5 * height);
    const Stand middle = Stand()
                             .moved({number(row["at"], 0), number(row["at"], 1), number(row["at"], 2)})
                             .turned(0, static_cast<float>(row["back"].real()));
    for (int i = 0; i < 5; i++) {
        Solids solids(materials);
        const float turn = static_cast<float>(row["turns"].real()) * static_cast<float>(2 - i) / 2;
        const Stand turned = row["wheel"].boolean() ? middle.turned(0, 0, turn) : middle.turned(-turn);
        solids.stand(middle);
        build_parts(solids, row["fixed"], row["stuffs"]);
        solids.stand(turned);
        build_parts(solids, row["parts"], row["stuffs"]);
        std::vector<uint16_t> sleeves;
        for (const float side : {1.0f, -1.0f})
            sleeves.push_back(add_hand(solids, row, turned, side, materials));
        Light light;
        light.from = {-0.45f, 0.75f, 0.48f};
        light.direct = 0.8f;
        light.above = 0.4f;
        light.corners = 12;
        const Sight sight = {.eye = {},
                             .width = width,
                             .height = height,
                             .middle_x = number(row["middle"], 0),
                             .middle_y = number(row["middle"], 1),
                             .lens = static_cast<float>(row["lens"].real(520))};
        const Look look(solids, sight, light);
        strip.copy(only_sleeves ? sleeve_marks(look, FINISH, sleeves) : look.picture(FINISH), 0, i * height);
    }
    return strip;
}

Image paint_steering(const Value& row, Materials& materials) {
    return painted(row, materials, false);
}

Image paint_sleeves(const Value& row, Materials& materials) {
    for (const Value& table : materials.json(TABLE).items())
        if (const Value& found = table["rows"][row["of"].text()];
            table["brush"].view() == "steering" && !found.is_null())
            return painted(found, materials, true);
    throw Fault(worded("nothing steers like \"%s\"", row["of"].text()));
}

const Brush steering("steering", paint_steering);
const Brush sleeves("steering sleeve", paint_sleeves);

}
