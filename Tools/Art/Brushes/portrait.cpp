// People, from the breast up, before where they work. Rows are those of portrait/bust.h; further:
//   place   what is behind them, of Models/places.json
//   frame   [width, height, eyes, scale, times]: of the picture, the eyes' height in it, pixels a centimetre, and how
//           much it is enlarged in the end
// A row may be `of` another one: the same picture where other pages look for it. `empty_handed`: without what he shows,
// for pages that cut him off above his hands.
#include <cmath>

#include "Platform/Core/format.h"
#include "Tools/Art/Brushes/portrait/bust.h"
#include "Tools/Art/Solids/look.h"
#include "Tools/Art/Solids/parts.h"
#include "Tools/Art/brush.h"

namespace {

constexpr const char* TABLE = "Tools/Art/Recipes/people.json";
constexpr float AWAY = 190;

struct Frame {
    int width = 192, height = 256;
    // Where pages cut out the face.
    float eyes = 82;
    float scale = 5.3f;
    int times = 4;

    explicit Frame(const Value& row) {
        if (!row.is_list())
            return;
        width = static_cast<int>(row[0].whole());
        height = static_cast<int>(row[1].whole());
        eyes = static_cast<float>(row[2].real());
        scale = static_cast<float>(row[3].real());
        times = static_cast<int>(row[4].whole(1));
    }
};
constexpr const char* PLACES = "Tools/Art/Models/places.json";

Image backdrop(const Value& row, const Frame& frame, Materials& materials) {
    const Value& place = materials.json(PLACES)[row["place"].text("shop")];
    if (place.is_null())
        throw Fault(worded("there is no place \"%s\"", row["place"].text()));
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
    Image seen = picture(solids, seen_from({0, 0, 190}, {0, -10, 0}, frame.width, frame.height, 38), light,
                         {.tones = 9, .dither = 0.3f, .lines = 3}, 2);
    // It stays behind: calmer, and darker than who stands before it.
    const Colour air = Colour::from_hex(place["air"].text("#3a342c"));
    for (int i = 0; i < frame.width * frame.height; i++) {
        Pixel& own = seen.pixels()[i];
        own = own.a == 0 ? pixel(air) : pixel(colour(own).mixed(air, 0.3f).darkened(0.12f));
        own.a = 255;
    }
    return seen;
}

const Value& row_of(const std::string& name, Materials& materials) {
    for (const Value& table : materials.json(TABLE).items())
        if (const Value& found = table["rows"][name]; !found.is_null() && !found.has("of"))
            return found;
    throw Fault(worded("nobody is called \"%s\"", name));
}

Image paint_portrait(const Value& asked, Materials& materials) {
    Value row = asked.has("of") ? row_of(asked["of"].text(), materials) : asked;
    if (asked["empty_handed"].boolean())
        row.remove("shows");
    const Frame frame(row["frame"]);
    Solids solids(materials);
    Bust(solids, row, materials).build();
    const Sight sight = {.eye = Stand().moved({0, 0, AWAY}),
                         .width = frame.width,
                         .height = frame.height,
                         .middle_x = static_cast<float>(frame.width) / 2,
                         .middle_y = frame.eyes,
                         .lens = frame.scale * AWAY};
    Image made = backdrop(row, frame, materials);
    made.blend(
        picture(solids, sight, portrait_light(), {.tones = 9, .dither = 0.25f, .lines = 2.5f, .outline = true}, 2), 0,
        0);
    return made.resized_hard(frame.width * frame.times, frame.height * frame.times);
}

const Brush portrait("portrait", paint_portrait);

}
