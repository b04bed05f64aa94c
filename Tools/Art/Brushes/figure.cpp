// Figures of the field, from five sides and in all that they do, on one sheet: two rows of a walk, and two of blows,
// wounds and falls. The "figure list" tells the game where on the sheet each picture lies.
//   key     by which the game asks for it: "enemy/wild_dog"
//   model   [table, name]: those of `Models/<table>.json`, who look along x
//   tall    of the standing figure, in pixels; wide: of a cell (tall)
//   hip     in the model's units: what lies below are legs, and swings (0); step: how far (4); legs: 2 for those that
//           walk upright
//   swap    {material of the model: another one}
#include <cmath>

#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Tools/Art/brush.h"

namespace {

// Which way each column looks, in degrees from the viewer to the right.
constexpr double VIEWS[] = {0, 45, 90, 135, 180};
constexpr int COLUMNS = 5, ROWS = 4;
// Row 0 of what it does: a blow and a wound, each from before and beside; then the fall.
struct Act {
    int row;
    int column;
    double view;
    double lean;
    double roll;
};
constexpr Act ACTS[] = {
    {2, 0, 15, 18, 0},  {2, 1, 90, 18, 0},  {2, 2, 15, -16, 0}, {2, 3, 90, -16, 0},
    {2, 4, 80, 0, -25}, {3, 0, 80, 0, -50}, {3, 1, 80, 0, -75}, {3, 2, 80, 0, -90},
};

int tall_of(const Value& row) {
    return static_cast<int>(row["tall"].whole(64));
}
// Whoever rears up or leans needs more room.
int acting_height(const Value& row) {
    return tall_of(row) * 5 / 4;
}
int wide_of(const Value& row) {
    return static_cast<int>(row["wide"].whole(tall_of(row)));
}

Value parts_of(const Value& row, Materials& materials) {
    const Value& model = row["model"];
    const Value parts = materials.json(format("Tools/Art/Models/%s.json", model[0].text()))[model[1].text()];
    if (parts.is_null())
        throw Fault(format("there is no model \"%s\"", model[1].text()));
    return parts;
}

// Of four legs those on opposite corners swing together.
Value striding(const Value& parts, const Value& row, double stride) {
    const double hip = row["hip"].real(), step = row["step"].real(4) * stride;
    Value moved = Value::list();
    for (Value part : parts.items()) {
        for (const int at : {2, 5}) {
            const double y = part[at + 1].real();
            if (y >= hip || (at == 5 && part[0].view() != "rod"))
                continue;
            const bool is_left = part[4].real() < 0, is_behind = row["legs"].whole(4) > 2 && part[2].real() < 0;
            const double way = is_left == is_behind ? 1 : -1;
            const double share = (hip - y) / std::max(1.0, hip + 16);
            part.set(at, part[at].real() + way * step * share);
            part.set(at + 1, y + std::max(0.0, way * stride) * share * row["step"].real(4) * 0.35);
        }
        moved.add(std::move(part));
    }
    return moved;
}

class Sheet {
public:
    Sheet(const Value& row, Materials& materials)
        : _row(row),
          _materials(materials),
          _parts(parts_of(row, materials)),
          _tall(tall_of(row)),
          _wide(wide_of(row)),
          _sheet(_wide * COLUMNS, _tall * ROWS) {
        // As large as it must be to stand as tall as it should.
        _zoom = _tall / std::max(1.0, static_cast<double>(_seen(_parts, {0, 0, 0}).drawn().height));
    }

    Image painted() {
        for (int row = 0; row < 2; row++)
            for (int column = 0; column < COLUMNS; column++)
                _put(_seen(striding(_parts, _row, row == 0 ? -0.35 : 1), {VIEWS[column], 0, 0}), row, column);
        for (const Act& act : ACTS)
            _put(_seen(_parts, {act.view, act.roll, act.lean}), act.row, act.column);
        return std::move(_sheet);
    }

private:
    struct View {
        double right, up, tilt;
    };

    // On a picture with room to spare.
    Image _seen(const Value& parts, const View& view) const {
        const int side = _tall * 3;
        // Models look along x; the viewer stands at z.
        return paint(Value::record({{"brush", "model"},
                                    {"parts", parts},
                                    {"swap", _row["swap"]},
                                    {"side", 48},
                                    {"zoom", _zoom},
                                    {"size", Value::list({side, side})},
                                    {"at", Value::list({side / 2, side / 2})},
                                    {"view", Value::list({view.right - 90, view.up, view.tilt})}}),
                     _materials);
    }
    // Whatever it does, it stays on the ground.
    void _put(const Image& seen, int row, int column) {
        const Area drawn = seen.drawn();
        const int left = (seen.width() - _wide) / 2, top = drawn.y + drawn.height - _tall;
        _sheet.copy(seen, {left, top, _wide, _tall}, column * _wide, row * _tall);
    }

    const Value& _row;
    Materials& _materials;
    const Value _parts;
    const int _tall, _wide;
    double _zoom = 1;
    Image _sheet;
};

Image paint_figure(const Value& row, Materials& materials) {
    return Sheet(row, materials).painted();
}

const Brush figure("figure", paint_figure);

// The list ------------------------------------------------------------------------------------------------------------

constexpr const char* TABLE = "Tools/Art/Recipes/figures.json";

Value cells(const Value& row, int first, int count) {
    const int tall = tall_of(row), wide = wide_of(row);
    Value rows = Value::list();
    for (int y = first; y < first + count; y++) {
        Value cells = Value::list();
        for (int x = 0; x < COLUMNS; x++)
            cells.add(Value::list({x * wide, y * tall, wide, tall}));
        rows.add(std::move(cells));
    }
    return rows;
}

std::string list_figures(const Value&, Materials& materials) {
    Value sheets = Value::record();
    for (const Value& table : materials.json(TABLE).items())
        for (const auto& [name, row] : table["rows"].entries()) {
            if (!row.has("key"))
                continue;
            std::string texture = table["to"].text();
            texture.replace(texture.find("%s"), 2, name.text());
            const auto add = [&](std::string_view part, int first, const Value& facing) {
                sheets.set(row["key"].text() + std::string(part), Value::record({{"texture", texture},
                                                                                 {"frames", cells(row, first, 2)},
                                                                                 {"rows", 2},
                                                                                 {"columns", COLUMNS},
                                                                                 {"facing", facing}}));
            };
            add("_walk", 0, Value::list({0, 1, 1, 1, 0}));
            add("_action", 2, Value::list({1, 1, 1, 1, 1}));
        }
    return json::write_sorted(Value::record({{"sheets", sheets}}));
}

const Brush list("figure list", list_figures);

}
