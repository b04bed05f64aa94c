// The list by which the game finds figures, weapons in hand and cabs: where on which picture each of their cells lies.
#include <functional>

#include "Platform/Core/json.h"
#include "Tools/Art/Brushes/figure/cells.h"
#include "Tools/Art/brush.h"

namespace {

constexpr const char* TABLE = "Tools/Art/Recipes/figures.json";
// Tables with a "key" are listed.
constexpr const char* WEAPONS = "Tools/Art/Recipes/weapons.json";

Value sheet(const std::string& texture, int rows, const std::function<Area(int row, int column)>& cell,
            const Value& facing) {
    Value frames = Value::list();
    for (int row = 0; row < rows; row++) {
        Value cells = Value::list();
        for (int column = 0; column < COLUMNS; column++) {
            const Area area = cell(row, column);
            cells.add(Value::list({area.x, area.y, area.width, area.height}));
        }
        frames.add(std::move(cells));
    }
    return Value::record(
        {{"texture", texture}, {"frames", frames}, {"rows", rows}, {"columns", COLUMNS}, {"facing", facing}});
}

std::string put_name(std::string_view pattern, std::string_view name) {
    std::string all(pattern);
    return all.replace(all.find("%s"), 2, name);
}

// One picture after the other, from above.
Value strip(const std::string& texture, const Value& size, int64_t rows) {
    Value frames = Value::list();
    for (int64_t row = 0; row < rows; row++)
        frames.add(Value::list({Value::list({0, row * size[1].whole(), size[0], size[1]})}));
    return Value::record({{"texture", texture}, {"frames", frames}, {"rows", rows}, {"columns", 1}});
}

std::string list_figures(const Value&, Materials& materials) {
    Value sheets = Value::record();
    for (const Value& table : materials.json(TABLE).items())
        for (const auto& [name, row] : table["rows"].entries()) {
            if (!row.has("key"))
                continue;
            const std::string texture = put_name(table["to"].view(), name.view());
            const Cells cells(row);
            const std::string key = row["key"].text();
            Value walk =
                sheet(texture, cells.walk_rows, std::bind_front(&Cells::walking, cells), Value::list({0, 1, 1, 1, 0}));
            Value action = sheet(texture, 2, std::bind_front(&Cells::acting, cells), Value::list({1, 1, 1, 1, 1}));
            for (const Value& other : materials.json(TABLE).items())
                for (const auto& [brush, part] : {std::pair{"figure lights", "lights"}, {"figure coat", "coat"}})
                    if (other["brush"].view() == brush && other["rows"].has(name.view())) {
                        walk.set(part, put_name(other["to"].view(), name.view()));
                        action.set(part, walk[part]);
                    }
            sheets.set(cells.acts ? key + "_walk" : key, walk);
            if (cells.acts)
                sheets.set(key + "_action", action);
        }
    for (const Value& table : materials.json(WEAPONS).items())
        if (table.has("key"))
            for (const auto& [name, row] : table["rows"].entries())
                sheets.set(
                    put_name(table["key"].view(), name.view()),
                    strip(put_name(table["to"].view(), name.view()), row["size"], row["turns"].is_null() ? 1 : 5));
    return json::write_sorted(Value::record({{"sheets", sheets}}));
}

const Brush list("figure list", list_figures);

}
