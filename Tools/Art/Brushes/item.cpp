// Signs that show an item of items.json: of a state, a trade, a talent. All icons of things are by one hand so.
//   item    its row;  side  of the picture in pixels (32)
//   frame   "round", "plate" or "hexagon": a rim around it;  rim  its material (brass);  ground  a colour
// The brush "level weapon" shows the `item` from its side, twice as wide as high, with the muzzle to the right; `long`:
// its share of the width (1).
#include "Platform/Core/format.h"
#include "Tools/Art/brush.h"
// What items are made with: signs change when it does.
#include "Tools/Art/model.h"
#include "Tools/Art/relief.h"

namespace {

constexpr const char* TABLE = "Tools/Art/Recipes/items.json";

std::string outline(std::string_view frame) {
    if (frame == "round")
        return "M256 16a240 240 0 1 0 1 0z";
    if (frame == "plate")
        return "M70 20h372l50 50v372l-50 50h-372l-50-50v-372z";
    if (frame == "hexagon")
        return "M256 10l210 122v248l-210 122-210-122v-248z";
    throw Fault(worded("there is no frame \"%s\"", frame));
}

// With the name of its brush.
Value recipe_of(const std::string& item, Materials& materials) {
    for (const Value& table : materials.json(TABLE).items())
        if (Value found = table["rows"][item]; !found.is_null()) {
            if (found.is_list() || !found.is_record() || found.has("shape") || found.has("pieces"))
                found = Value::record({{"layers", found}});
            found.set("brush", table["brush"]);
            return found;
        }
    throw Fault(worded("there is no item \"%s\"", item));
}

Image drawn(const std::string& item, int side, Materials& materials) {
    Value recipe = recipe_of(item, materials);
    recipe.set("side", side);
    return paint(recipe, materials);
}

Image paint_item(const Value& row, Materials& materials) {
    const int side = static_cast<int>(row["side"].whole(32));
    const std::string item = row["item"].text();
    if (!row.has("frame"))
        return drawn(item, side, materials);
    const std::string shape = outline(row["frame"].view());
    const Value rim = Value::record({{"shape", shape}, {"of", row["rim"].text("brass")}, {"bevel", 2.5}});
    const Value ground = Value::record({{"shape", shape},
                                        {"of", row["ground"].text("#35302a")},
                                        {"at", Value::list({24, 24, 40})},
                                        {"bevel", 1},
                                        {"light", -0.12}});
    Image made = relief(Value::list({rim, ground}), side, materials);
    const int inner = side * 5 / 8;
    made.blend(drawn(item, inner, materials), (side - inner) / 2, (side - inner) / 2);
    return made;
}

const Brush item("item", paint_item);

Image paint_level(const Value& row, Materials& materials) {
    constexpr int WIDTH = 96, HEIGHT = 48;
    const std::string item = row["item"].text();
    Value layers = recipe_of(item, materials)["layers"];
    Image level(WIDTH, HEIGHT);
    // What isn't a flat drawing, and the bare hand, stand there as they do everywhere.
    if (!layers.is_record() || !layers.has("turn")) {
        level.blend(drawn(item, HEIGHT, materials), (WIDTH - HEIGHT) / 2, 0);
        return level;
    }
    layers.remove("turn");
    // Places count in pixels of a picture that is 48 wide.
    layers.set("at", Value::list({24, 24, 46 * row["long"].real(1)}));
    level.blend(relief(layers, WIDTH, materials), 0, (HEIGHT - WIDTH) / 2);
    return level;
}

const Brush level("level weapon", paint_level);

}
