// Windows as they look by day, at night, where only their light counts, and broken.
//   window   [table, name]: a row of `Models/<table>.json` that several pictures share:
//     size     [width, height] (64, 64)
//     frame    material of the casing and of the bars
//     casing   how wide it is, in pixels (6);  crown  of what it bears above: "", "gable", "waves", "ledge"
//     panes    [across, down]: how many;  vent  a small one on top opens by itself
//     curtain  a material: it hangs in the window;  flowers  stand on the sill
//     seed     another one of the same kind
//   state    "day", "night", "glow" or "broken"
#include <algorithm>
#include <cmath>

#include "Platform/Core/format.h"
#include "Platform/Core/random.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/palette.h"
#include "Tools/Art/pencil.h"

namespace {

constexpr Pixel BLACK{0, 0, 0, 255};

class Window {
public:
    Window(const Value& look, const std::string& state, Materials& materials)
        : _look(look),
          _state(state),
          _materials(materials),
          _width(static_cast<int>(look["size"][0].whole(64))),
          _height(static_cast<int>(look["size"][1].whole(64))),
          _picture(_width, _height, BLACK),
          _random(static_cast<uint64_t>(look["seed"].whole(1))) {
        if (state != "day" && state != "night" && state != "glow" && state != "broken")
            throw Fault("a window has no state \"" + state + "\"");
    }

    Image made() {
        const int casing = static_cast<int>(_look["casing"].whole(6));
        const int above = _look["crown"].text().empty() ? 0 : 8;
        const Area glass = {casing, casing + above, _width - 2 * casing, _height - 2 * casing - above};
        if (_state == "glow")
            _picture.fill(BLACK);
        else
            _add_casing(casing, above);
        _add_glass(glass);
        if (_state != "broken") {
            if (_look.has("curtain"))
                _add_curtain(glass);
            if (_look["flowers"].boolean())
                _add_flowers(glass);
        }
        _add_bars(glass);
        if (_state == "broken")
            _break(glass);
        return _picture;
    }

private:
    const Ramp& _frame() { return ramp(_look["frame"].text("#a9a595"), _materials); }
    // Something opaque: at night it stands out black against the light.
    void _put(int x, int y, const Ramp& own, double light) {
        _picture.set(x, y, _state == "glow" ? BLACK : own.tone(light));
    }

    void _add_casing(int casing, int above) {
        const Ramp& frame = _frame();
        for (int y = 0; y < _height; y++)
            for (int x = 0; x < _width; x++) {
                const int edge = std::min({x, _width - 1 - x, _height - 1 - y, std::max(0, y - above)});
                double light = 0.6 + (speck(x / 2, y / 9, 3) - 0.5) * 0.16;
                if (edge == 0 || edge == casing - 1)
                    light += x < _width / 2 && y < _height / 2 ? 0.2 : -0.3;
                // Paint comes off.
                if (Patches{9, 9, 32, 32, 5}.at(x, y) > 0.8)
                    light -= 0.25;
                _picture.set(x, y, frame.tone(light));
            }
        const std::string crown = _look["crown"].text();
        const double middle = (_width - 1) / 2.0;
        for (int x = 0; x < _width; x++) {
            const double off = std::abs(x - middle) / middle;
            int top = 0;
            if (crown == "gable")
                top = static_cast<int>(off * (above - 1));
            else if (crown == "waves")
                top = static_cast<int>((0.5 - 0.5 * std::cos(off * 9.4)) * 4 + off * 3);
            for (int y = 0; y < above; y++)
                _picture.set(
                    x, y,
                    y < top ? ramp("#57503f", _materials).tone(0.4) : frame.tone(y == top ? 0.9 : 0.62 - y * 0.02));
            if (above > 0)
                _picture.set(x, above, frame.tone(0.15));
        }
        if (crown == "gable" || crown == "waves")
            pencil::oval(_picture, {middle, above * 0.62}, 2.2, 2.2, frame.tone(0.25));
    }

    void _add_glass(const Area& glass) {
        const Patches room = {19, 23, 16, 16, static_cast<uint32_t>(_look["seed"].whole(1)) + 40};
        for (int y = 0; y < glass.height; y++)
            for (int x = 0; x < glass.width; x++) {
                const double down = static_cast<double>(y) / glass.height;
                Colour seen;
                if (_state == "day" || _state == "broken") {
                    // The sky, and what little is seen of the room.
                    const double sky = std::clamp(0.75 - down * 0.6 + (room.at(x + y, y) - 0.5) * 0.5, 0.0, 1.0);
                    seen = rgb(0x171d20).mixed(rgb(0x6d7f86), static_cast<float>(std::floor(sky * 6) / 6));
                    if ((x + y / 2 + 6) % 34 < 5 && _state == "day")
                        seen = seen.mixed(rgb(0xa9b8ba), 0.35f);
                } else {
                    const double lamp = std::clamp(1.05 - down * 0.45 + (room.at(x, y) - 0.5) * 0.4, 0.0, 1.0);
                    seen = rgb(0x6b3c18).mixed(rgb(0xf0b968), static_cast<float>(std::floor(lamp * 7) / 7));
                }
                _picture.set(glass.x + x, glass.y + y, pixel(seen));
            }
    }

    void _add_curtain(const Area& glass) {
        const Ramp& cloth = ramp(_look["curtain"].text(), _materials);
        for (int x = 0; x < glass.width; x++) {
            const double side = std::abs(2.0 * x / glass.width - 1);
            // Gathered at both sides, short in the middle.
            const int ends = static_cast<int>(glass.height * (side > 0.55 ? 0.95 : 0.22));
            for (int y = 0; y < ends; y++) {
                const double fold = 0.62 + 0.2 * std::sin(x * 1.5) - 0.1 * y / glass.height;
                const int at_x = glass.x + x, at_y = glass.y + y;
                if (_state == "day")
                    _picture.set(at_x, at_y, cloth.tone(fold));
                else
                    // Light shines through it.
                    pencil::mix(_picture, at_x, at_y, rgb(0x7c3d1c), 0.35 + 0.3 * std::sin(x * 1.5));
            }
        }
    }

    void _add_flowers(const Area& glass) {
        for (int i = 0; i < 2; i++) {
            const int x = glass.x + glass.width * (1 + 2 * i) / 4, foot = glass.y + glass.height;
            for (int leaf = 0; leaf < 16; leaf++)
                _put(x + static_cast<int>(_random.whole(-4, 4)), foot - 5 - static_cast<int>(_random.whole(0, 8)),
                     ramp("green_grass", _materials), _random.real(0.3, 0.7));
            for (int y = 0; y < 5; y++)
                for (int dx = -2; dx <= 2; dx++)
                    _put(x + dx, foot - 1 - y, ramp("#8a5238", _materials), 0.55 - dx * 0.08);
        }
    }

    void _bar(const Area& bar) {
        for (int y = bar.y; y < bar.y + bar.height; y++)
            for (int x = bar.x; x < bar.x + bar.width; x++)
                _put(x, y, _frame(), x == bar.x || y == bar.y ? 0.8 : 0.5);
    }
    void _add_bars(const Area& glass) {
        const int across = static_cast<int>(_look["panes"][0].whole(2)),
                  down = static_cast<int>(_look["panes"][1].whole(2));
        for (int i = 1; i < across; i++)
            _bar({glass.x + glass.width * i / across - 1, glass.y, 3, glass.height});
        for (int i = 1; i < down; i++)
            _bar({glass.x, glass.y + glass.height * i / down - 1, glass.width, 3});
        if (_look["vent"].boolean())
            _bar({glass.x + glass.width / across, glass.y + glass.height / 4, glass.width - glass.width / across, 2});
    }

    // Shards are left in some panes, and boards were nailed over it.
    void _break(const Area& glass) {
        for (int i = 0; i < 5; i++) {
            const Point middle{_random.real(glass.x, glass.x + glass.width),
                               _random.real(glass.y, glass.y + glass.height)};
            std::vector<Point> hole;
            for (double angle = 0; angle < 6.2; angle += _random.real(0.5, 1.1))
                hole.push_back(middle + Point{std::cos(angle), std::sin(angle)} * _random.real(5, glass.width * 0.32));
            for (int y = glass.y; y < glass.y + glass.height; y++)
                for (int x = glass.x; x < glass.x + glass.width; x++)
                    if (pencil::inside(hole, {x + 0.5, y + 0.5}))
                        _picture.set(x, y, pixel(rgb(0x0d0e0f)));
        }
        const Ramp& board = ramp("#756650", _materials);
        for (int i = 0; i < static_cast<int>(_look["seed"].whole(1) % 3); i++) {
            const double tilt = _random.real(-0.18, 0.18), top = glass.y + glass.height * (0.25 + 0.35 * i);
            for (int x = 1; x < _width - 1; x++)
                for (int y = 0; y < 8; y++)
                    _picture.set(x, static_cast<int>(top + y + (x - _width / 2.0) * tilt),
                                 board.tone(y == 0   ? 0.75
                                            : y == 7 ? 0.1
                                                     : 0.45 + (speck(x / 7, y, 8) - 0.5) * 0.3));
        }
    }

    const Value& _look;
    const std::string _state;
    Materials& _materials;
    int _width, _height;
    Image _picture;
    Random _random;
};

Image paint_window(const Value& row, Materials& materials) {
    const std::string table = row["window"][0].text(), name = row["window"][1].text();
    const Value look = materials.part(worded("Tools/Art/Models/%s.json", table), name);
    if (look.is_null())
        throw Fault(worded("there is no window \"%s\"", name));
    return Window(look, row["state"].text(), materials).made();
}

const Brush window("window", paint_window);

}
