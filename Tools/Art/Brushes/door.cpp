// Doors and gates, seen from outside.
//   size     [width, height] (64, 128)
//   leaf     a row as in wall.cpp: what the leaves are made of
//   leaves   how many (1);  frame  material around them, `casing` pixels wide (5)
//   look     "battens" across and one aslant, "panels" let in, "plain";  pane  a small window above: true
//   metal    material of handle and hinges
#include <algorithm>
#include <cmath>

#include "Tools/Art/brush.h"
#include "Tools/Art/palette.h"
#include "Tools/Art/pencil.h"

namespace {

// Builds the door in layers on one picture: the wall brush fills it with the material of the
// leaves, shading then turns parts of it into leaves with battens, panels or panes, and the frame
// goes over the borders last. It keeps references to the row and the materials, so it must not
// outlive them.
class Door {
public:
    Door(const Value& row, Materials& materials)
        : _row(row),
          _materials(materials),
          _width(static_cast<int>(row["size"][0].whole(64))),
          _height(static_cast<int>(row["size"][1].whole(128))),
          _picture(_width, _height) {}

    Image made() {
        // Works on its own value, because the row is constant. Brush and size are set here
        // whatever the row says, so that the result fits the whole door.
        Value leaf = _row["leaf"];
        leaf.set("brush", "wall");
        leaf.set("size", Value::list({_width, _height}));
        _picture = paint(leaf, _materials);
        const int casing = static_cast<int>(_row["casing"].whole(5)),
                  leaves = static_cast<int>(_row["leaves"].whole(1));
        // The casing is taken off on both sides, then the rest is shared out in whole pixels: 128
        // wide with a casing of 5 and two leaves gives 59 each.
        const int wide = (_width - 2 * casing) / leaves;
        for (int i = 0; i < leaves; i++)
            _add_leaf({casing + i * wide, casing, wide, _height - casing}, i);
        _add_frame(casing);
        return _picture;
    }

private:
    // Stands out, or is let in where it is turned around.
    void _edge(const Area& area, bool stands_out) {
        const Colour light = rgb(0xf6ead0), dark = rgb(0x14161c);
        // Light comes from the upper left. Swapping the two colours makes the same four strips
        // look sunken instead of raised.
        pencil::shade(_picture, {area.x, area.y, area.width, 1}, stands_out ? light : dark, 0.3);
        pencil::shade(_picture, {area.x, area.y, 1, area.height}, stands_out ? light : dark, 0.2);
        pencil::shade(_picture, {area.x, area.y + area.height - 1, area.width, 1}, stands_out ? dark : light, 0.45);
        pencil::shade(_picture, {area.x + area.width - 1, area.y, 1, area.height}, stands_out ? dark : light, 0.35);
    }

    void _add_leaf(const Area& leaf, int number) {
        const std::string look = _row["look"].text();
        if (look == "battens") {
            for (const double down : {0.14, 0.78}) {
                const Area batten = {leaf.x + 2, leaf.y + static_cast<int>(leaf.height * down), leaf.width - 4, 9};
                pencil::shade(_picture, batten, rgb(0xf6ead0), 0.07);
                _edge(batten, true);
            }
            const Point from{leaf.x + 4.0, leaf.y + leaf.height * 0.78},
                to{leaf.x + leaf.width - 5.0, leaf.y + leaf.height * 0.22};
            // Draws the slanting batten by distance from its middle line: up to 3 pixels away it
            // is brightened slightly, and the last pixel before 4 is darkened as its rim.
            for (int y = leaf.y; y < leaf.y + leaf.height; y++)
                for (int x = leaf.x; x < leaf.x + leaf.width; x++)
                    if (const double away = pencil::distance(Point(x, y), from, to); away < 4)
                        pencil::mix(_picture, x, y, away > 3 ? rgb(0x14161c) : rgb(0xf6ead0), away > 3 ? 0.35 : 0.06);
        } else if (look == "panels") {
            // Leaves room for gaps around two panels. A leaf 123 high gets panels of 53, starting
            // 6 and 65 below its top.
            const int high = leaf.height / 2 - 8;
            for (int i = 0; i < 2; i++)
                _edge({leaf.x + 6, leaf.y + 6 + i * (high + 6), leaf.width - 12, high}, false);
        }
        // Comes after battens and panels, so the glass covers them where they cross.
        if (_row["pane"].boolean()) {
            const Area pane = {leaf.x + leaf.width / 4, leaf.y + leaf.height / 8, leaf.width / 2, leaf.height / 5};
            _picture.fill(pane, pixel(rgb(0x2a3438)));
            pencil::shade(_picture, {pane.x, pane.y, pane.width, pane.height / 2}, rgb(0x7f9094), 0.35);
            _edge(pane, false);
        }
        _edge(leaf, true);
        const Ramp& metal = ramp(_row["metal"].text("dark_steel"), _materials);
        // Even leaves have the handle on the right and odd ones on the left, so the handles of a
        // pair meet in the middle.
        const int side = number % 2 == 0 ? leaf.x + leaf.width - 9 : leaf.x + 6, middle = leaf.y + leaf.height / 2;
        _picture.fill({side, middle - 4, 3, 10}, metal.tone(0.35));
        _picture.fill({side, middle - 4, 1, 8}, metal.tone(0.85));
    }

    void _add_frame(int casing) {
        const Ramp& frame = ramp(_row["frame"].text("#8a7f6a"), _materials);
        for (int y = 0; y < _height; y++)
            for (int x = 0; x < _width; x++) {
                // Distance to the nearest of the left, upper and right edges. The lower edge is
                // left out, so the frame stays open at the ground.
                const int edge = std::min({x, y, _width - 1 - x});
                // With a casing of 5, the outermost pixel is light, the next three are plain and
                // the innermost is dark, which sets the leaves back.
                if (edge < casing)
                    _picture.set(x, y, frame.tone(edge == 0 ? 0.8 : edge == casing - 1 ? 0.2 : 0.55));
            }
    }

    const Value& _row;
    Materials& _materials;
    // Must stay above the picture, which is created from these two; members are initialised in the
    // order they are declared.
    int _width, _height;
    Image _picture;
};

Image paint_door(const Value& row, Materials& materials) {
    return Door(row, materials).made();
}

const Brush door("door", paint_door);

}
