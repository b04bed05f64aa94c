// Figures of the field, from five sides and in all that they do, on one sheet: rows of how they stand and walk, then
// their blows, wounds and falls. The "figure list" tells the game where on the sheet each picture lies.
//   key     by which the game asks for it: "enemy/wild_dog". Of "npc/…" there is a row that stands, one that moves a
//           hand, and one that walks; of "wear/…" one that stands and two that walk; of all others two that walk
//   tall    of the standing figure, in pixels; wide: of a cell (tall)
//   swap    {material of the model: another one}
// and either a beast or machine:
//   model   [table, name]: those of `Models/<table>.json`, who look along x
//   hip     in the model's units: what lies below are legs, and swings (0); step: how far (4); legs: 2 for those that
//           walk upright
// or somebody of figure/body.h:
//   person  whose portrait shows what he looks like; the row's own keys come on top
#include <cmath>

#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Tools/Art/Brushes/figure/body.h"
#include "Tools/Art/brush.h"

namespace {

constexpr const char* PORTRAITS = "Tools/Art/Recipes/people.json";
constexpr const char* TABLE = "Tools/Art/Recipes/figures.json";

// Which way each column looks, in degrees from the viewer to the right.
constexpr double VIEWS[] = {0, 45, 90, 135, 180};
constexpr int COLUMNS = 5;

// A blow and a wound, each from before and beside; then the fall. Beasts roll over, people sink down.
struct Act {
    int row;
    int column;
    double view;
    double lean;
    double roll;
    body::Pose pose = {};
    double tilt = 0;
};
constexpr Act ACTS[] = {
    {0, 0, 15, 18, 0, {.stride = 0.2, .aim = 1}, 0},
    {0, 1, 90, 18, 0, {.stride = 0.2, .aim = 1}, 4},
    {0, 2, 15, -16, 0, {.sink = 0.3}, -14},
    {0, 3, 90, -16, 0, {.sink = 0.3}, -14},
    {0, 4, 80, 0, -25, {.sink = 0.7}, -18},
    {1, 0, 80, 0, -50, {.sink = 1}, -48},
    {1, 1, 80, 0, -75, {.raise = 0.3, .sink = 0.5}, -78},
    {1, 2, 80, 0, -90, {.raise = 0.2, .sink = 0.1}, -90},
};

// Pixels.
struct Cells {
    int wide, tall;
    int walk_rows;
    // Whoever leans, rears up or lies down needs more room.
    int acting_wide, acting_tall;

    explicit Cells(const Value& row)
        : wide(static_cast<int>(row["wide"].whole(row["tall"].whole(64)))),
          tall(static_cast<int>(row["tall"].whole(64))),
          walk_rows(row["key"].view().starts_with("npc/") || row["key"].view().starts_with("wear/") ? 3 : 2),
          acting_wide(std::max(wide, tall * 5 / 4)),
          acting_tall(tall * 5 / 4) {}
    Area walking(int row, int column) const { return {column * wide, row * tall, wide, tall}; }
    Area acting(int row, int column) const {
        return {column * acting_wide, walk_rows * tall + row * acting_tall, acting_wide, acting_tall};
    }
    int width() const { return COLUMNS * acting_wide; }
    int height() const { return walk_rows * tall + 2 * acting_tall; }
};

// Of four legs those on opposite corners swing together.
Value striding(const Value& parts, const Value& row, double stride) {
    const double hip = row["hip"].real(), step = row["step"].real(4) * stride;
    Value moved = Value::list();
    for (Value part : parts.items()) {
        for (const int at : {2, 5}) {
            const double y = part[at + 1].real();
            if (y >= hip || (at == 5 && part[0].view() != "rod"))
                continue;
            const bool is_left = part[4].real()<0, is_behind = row["legs"].whole(4)> 2 && part[2].real() < 0;
            const double way = is_left == is_behind ? 1 : -1;
            const double share = (hip - y) / std::max(1.0, hip + 16);
            part.set(at, part[at].real() + way * step * share);
            part.set(at + 1, y + std::max(0.0, way * step) * share * 0.35);
        }
        moved.add(std::move(part));
    }
    return moved;
}

Value looks_of(const Value& row, Materials& materials) {
    Value looks;
    for (const Value& table : materials.json(PORTRAITS).items())
        if (const Value& found = table["rows"][row["person"].text()]; !found.is_null())
            looks = found;
    if (looks.is_null())
        throw Fault(format("nobody has a portrait \"%s\"", row["person"].text()));
    looks.merge(row);
    return looks;
}

class Sheet {
public:
    Sheet(const Value& row, Materials& materials)
        : _row(row), _materials(materials), _cells(row), _sheet(_cells.width(), _cells.height()) {
        if (row["person"].is_text())
            _looks = looks_of(row, materials);
        else
            _model = materials.part(format("Tools/Art/Models/%s.json", row["model"][0].text()), row["model"][1].text());
        if (_looks.is_null() && _model.is_null())
            throw Fault(format("there is no model \"%s\"", row["model"][1].text()));
        // As large as it must be to stand as tall as it should.
        _zoom = _cells.tall / std::max(1.0, static_cast<double>(_seen(_posed({}), {}).drawn().height));
    }

    Image painted() {
        const body::Pose steps[] = {{.stride = -0.15}, {.stride = 0.5}};
        const body::Pose idle[] = {{}, {.raise = 1}, {.stride = 0.5}};
        const body::Pose clothes[] = {{}, {.stride = 0.45}, {.stride = -0.45}};
        const bool is_clothes = _row["key"].view().starts_with("wear/");
        const body::Pose* poses = _cells.walk_rows == 2 ? steps : is_clothes ? clothes : idle;
        for (int row = 0; row < _cells.walk_rows; row++)
            for (int column = 0; column < COLUMNS; column++)
                _put(_seen(_posed(poses[row]), {.right = VIEWS[column]}), _cells.walking(row, column));
        for (const Act& act : ACTS)
            _put(_seen(_posed(act.pose),
                       _is_person() ? View{act.view, 0, act.tilt} : View{act.view, act.roll, act.lean}),
                 _cells.acting(act.row, act.column));
        return std::move(_sheet);
    }

private:
    struct View {
        double right = 0, up = 0, tilt = 0;
    };

    bool _is_person() const { return !_looks.is_null(); }
    Value _posed(const body::Pose& pose) const {
        return _is_person() ? body::parts(_looks, pose) : striding(_model, _row, pose.stride / 0.5);
    }

    // On a picture with room to spare.
    Image _seen(const Value& parts, const View& view) const {
        const int side = _cells.tall * 3;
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
    void _put(const Image& seen, const Area& cell) {
        const Area drawn = seen.drawn();
        const int left = (seen.width() - cell.width) / 2, top = drawn.y + drawn.height - cell.height;
        _sheet.copy(seen, {left, top, cell.width, cell.height}, cell.x, cell.y);
    }

    const Value& _row;
    Materials& _materials;
    const Cells _cells;
    Value _looks, _model;
    double _zoom = 1;
    Image _sheet;
};

Image paint_figure(const Value& row, Materials& materials) {
    return Sheet(row, materials).painted();
}

const Brush figure("figure", paint_figure);

// The list ------------------------------------------------------------------------------------------------------------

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

std::string list_figures(const Value&, Materials& materials) {
    Value sheets = Value::record();
    for (const Value& table : materials.json(TABLE).items())
        for (const auto& [name, row] : table["rows"].entries()) {
            if (!row.has("key"))
                continue;
            std::string texture = table["to"].text();
            texture.replace(texture.find("%s"), 2, name.text());
            const Cells cells(row);
            const std::string key = row["key"].text();
            sheets.set(key + "_walk", sheet(texture, cells.walk_rows, std::bind_front(&Cells::walking, cells),
                                            Value::list({0, 1, 1, 1, 0})));
            sheets.set(key + "_action",
                       sheet(texture, 2, std::bind_front(&Cells::acting, cells), Value::list({1, 1, 1, 1, 1})));
        }
    return json::write_sorted(Value::record({{"sheets", sheets}}));
}

const Brush list("figure list", list_figures);

}
