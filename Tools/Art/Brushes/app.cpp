// The picture of an app of the device: one worn frame, a ground that tells what it is about, one pale sign.
//   on     "danger", "places", "people", "work", "oneself" or "machine"
//   sign   a drawing, or layers as in relief.h
#include <algorithm>

#include "Tools/Art/brush.h"
#include "Tools/Art/relief.h"

namespace {

constexpr int SIDE = 48;
constexpr const char* PLATE = "M96 8H416Q504 8 504 96V416Q504 504 416 504H96Q8 504 8 416V96Q8 8 96 8z";

struct Ground {
    std::string_view name;
    const char* colour;
};
constexpr Ground GROUNDS[] = {{"danger", "#8a4037"}, {"places", "#5d7548"},  {"people", "#46677f"},
                              {"work", "#a1763a"},   {"oneself", "#6f5384"}, {"machine", "#666b6b"}};

Value placed(double size, Value layer) {
    layer.set("at", Value::list({SIDE / 2, SIDE / 2, size}));
    return layer;
}

Image paint_app(const Value& row, Materials& materials) {
    const auto* ground = std::ranges::find(GROUNDS, row["on"].view(), &Ground::name);
    if (ground == std::end(GROUNDS))
        throw Fault("no such ground: " + row["on"].text());
    Value layers = Value::list({
        placed(47, Value::record({{"shape", PLATE}, {"of", "iron"}, {"bevel", 2}, {"light", -0.12}})),
        placed(40, Value::record({{"shape", PLATE}, {"of", ground->colour}, {"bevel", 5}})),
    });
    if (row["sign"].is_list())
        for (const Value& layer : row["sign"].items())
            layers.add(layer);
    else
        layers.add(placed(31, Value::record({{"shape", row["sign"]}, {"of", "bone"}})));
    return relief(layers, SIDE, materials);
}

const Brush app("app", paint_app);

}
