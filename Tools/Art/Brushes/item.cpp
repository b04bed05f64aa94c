// Signs that show an item of items.json: of a state, a trade, a talent. All icons of things are by one hand so.
//   item    its row;  side  of the picture in pixels (32)
//   frame   "round", "plate" or "hexagon": a rim around it;  rim  its material (brass);  ground  a colour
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
    throw Fault(format("there is no frame \"%s\"", frame));
}

Image drawn(const std::string& item, int side, Materials& materials) {
    for (const Value& table : materials.json(TABLE).items())
        if (Value found = table["rows"][item]; !found.is_null()) {
            if (found.is_list() || !found.is_record() || found.has("shape") || found.has("pieces"))
                found = Value::record({{"layers", found}});
            found.set("brush", table["brush"]);
            found.set("side", side);
            return paint(found, materials);
        }
    throw Fault(format("there is no item \"%s\"", item));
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

}
