// The small parts of fronts, all on one picture: boards of window frames, carved crowns, shutters, sills, balconies.
//   side     pixels of the square picture, of 4 × 4 cells (256)
//   paints   materials of the blue, white, green and bare boards
#include <algorithm>
#include <cmath>

#include "Platform/Core/number.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/palette.h"
#include "Tools/Art/pencil.h"

namespace {

// Paints sixteen square cells, four to a row, into one picture. Each cell has a number counted row
// by row, and its painter works in coordinates of the cell, which _set shifts into place. What a
// painter doesn't touch stays as the new image had it, which leaves the gaps in crowns and
// railing.
class Trim {
public:
    Trim(const Value& row, Materials& materials)
        : _materials(materials),
          _side(static_cast<int>(row["side"].whole(256))),
          _cell(_side / 4),
          _picture(_side, _side) {
        // Only addresses are kept, so the ramps have to outlive this object.
        for (const Value& name : row["paints"].items())
            _paints.push_back(&ramp(name.text(), materials));
        if (_paints.size() != 4)
            throw Fault("trim needs four paints");
    }

    // The numbers fix where each piece lies: with a side of 256, cell 6 starts at x 128, y 64.
    // Paints go by their order in the row, so swapping two names recolours several cells.
    Image made() {
        for (int i = 0; i < 4; i++)
            _boards(i, *_paints[static_cast<size_t>(i)], true);
        _crown(4, *_paints[0]);
        _crown(5, *_paints[1]);
        _shutter(6, *_paints[0]);
        _shutter(7, *_paints[2]);
        _plain(8, "#97958b", 0.12);
        _plain(9, "#8b9398", 0.05);
        _plain(10, "rust", 0.25);
        _plain(11, "red_paint", 0.1);
        _screen(12);
        _railing(13);
        _boards(14, ramp("#8a775b", _materials), false);
        _radiator(15);
        return _picture;
    }

private:
    Area _area(int cell) const { return {cell % 4 * _cell, cell / 4 * _cell, _cell, _cell}; }
    // Pixels beyond the cell are dropped, so a painter can't spill into its neighbour. Strokes of
    // the pencil don't pass through here.
    void _set(int cell, int x, int y, Pixel own) {
        if (x >= 0 && y >= 0 && x < _cell && y < _cell)
            _picture.set(_area(cell).x + x, _area(cell).y + y, own);
    }

    // Grain along them; several narrow ones, or wood that lies.
    void _boards(int cell, const Ramp& of, bool lies) {
        // Steps of ten leave room for a second seed, so the worn spots follow another pattern than
        // the grain, and no two cells share theirs.
        const uint32_t seed = static_cast<uint32_t>(cell) * 10;
        const Patches grain = lies ? Patches{24, 2, 8, 64, seed} : Patches{2, 24, 64, 8, seed};
        const Patches bare = {9, 6, 16, 16, seed + 1};
        const int piece = _cell / 4;
        for (int y = 0; y < _cell; y++)
            for (int x = 0; x < _cell; x++) {
                // Position within one of four boards, 16 pixels each in a cell of 64. The first
                // line is lit and the last dark; between upright boards it is much darker, as a
                // gap.
                const int across = lies ? y % piece : x % piece;
                double light = 0.62 + (grain.at(x, y) - 0.5) * 0.4;
                if (across == 0)
                    light += 0.1;
                if (across == piece - 1)
                    light -= lies ? 0.12 : 0.4;
                // Paint has come off in places.
                const bool off = bare.at(x, y) > 0.84;
                _set(cell, x, y, (off ? ramp("#8a7c66", _materials) : of).tone(off ? light - 0.1 : light));
            }
    }

    // What stands above a window: a gable with a sun in it and a row of teeth below. Around it there is nothing.
    void _crown(int cell, const Ramp& of) {
        // In a cell of 64 the crown ends above row 38 and its tip starts at row 2.
        const int low = _cell * 6 / 10, edge = _cell / 24;
        const Ramp& white = *_paints[1];
        // Compared by address, not by colour: the white crown gets its carving in the first paint,
        // others in white.
        const bool on_white = &of == &white;
        const Ramp& carved = on_white ? *_paints[0] : white;
        for (int x = 0; x < _cell; x++) {
            // Distance from the middle, near 0 there and near 1 at both sides, which makes the
            // outline symmetric.
            const double off = std::abs((x + 0.5) / _cell * 2 - 1);
            // Two shoulders and a pointed middle.
            const double rise =
                off < 0.45 ? 1 - off * 0.9 : 0.42 - (off - 0.45) * 0.25 + 0.08 * std::cos((off - 0.45) * 11);
            // A higher rise means a smaller row. At 64 pixels the gable falls from row 2 to about
            // row 15, the shoulder begins at 18 and ends at 23 by the side.
            const int top = edge + static_cast<int>((1 - rise) * (low - edge) * 0.92);
            for (int y = top; y < low; y++) {
                double light = 0.62 - (y - top) * 0.008;
                if (y < top + 2)
                    light = 0.88;
                // The last five rows are teeth, four pixels wide with two left open between them.
                const bool tooth = y >= low - 5;
                if (tooth && x % 6 >= 4)
                    continue;
                _set(cell, x, y, of.tone(tooth ? 0.5 : light));
            }
        }
        const Point sun{_cell / 2.0, low * 0.72};
        const Area area = _area(cell);
        // Seven rays, 30 degrees apart, span half a circle. They run from 5 to 11 pixels, clear of
        // the disc of 3.2.
        for (int ray = 0; ray <= 6; ray++) {
            const Point way = Point{1, 0}.turned(-ray * PI / 6);
            // The pencil draws on the whole picture, so the corner of the cell is added by hand;
            // nothing clips these strokes to the cell.
            const Point from{area.x + sun.x, area.y + sun.y};
            pencil::line(_picture, from + way * 5, from + way * 11, 1.3, carved.tone(on_white ? 0.5 : 0.75));
        }
        pencil::oval(_picture, {area.x + sun.x, area.y + sun.y}, 3.2, 3.2, carved.tone(on_white ? 0.5 : 0.8));
        for (const double side : {0.17, 0.83})
            pencil::oval(_picture, {area.x + _cell * side, area.y + low * 0.78}, 2.6, 2.6,
                         carved.tone(on_white ? 0.5 : 0.75));
    }

    // Two panels with a diamond each.
    void _shutter(int cell, const Ramp& of) {
        const int rim = _cell / 9;
        const Ramp& white = *_paints[1];
        for (int y = 0; y < _cell; y++)
            for (int x = 0; x < _cell; x++) {
                const int half = _cell / 2, down = y % half;
                // Distance to the nearest border of the panel. The outer ring is at 0, the inner
                // one at rim, which is 7 in a cell of 64.
                const int edge = std::min({x, _cell - 1 - x, down, half - 1 - down});
                double light = 0.6 + (speck(x / 3, y / 12, 5) - 0.5) * 0.18;
                if (edge == 0)
                    light = x < half && down < half / 2 ? 0.8 : 0.2;
                // Lit the other way round from the outer ring: there the upper left is bright,
                // here the lower right, so the field looks sunk into its frame.
                if (edge == rim)
                    light = x < half || down < half / 2 ? 0.28 : 0.78;
                // In a cell of 64 it reaches about 15 pixels sideways and 9.6 up and down, and
                // replaces the light of the rings where it meets them.
                const bool diamond = std::abs(x + 0.5 - _cell / 2.0) / (_cell * 0.24) +
                                         std::abs(down + 0.5 - half / 2.0) / (half * 0.3) <
                                     1;
                _set(cell, x, y, (diamond ? white : of).tone(diamond ? 0.66 : light));
            }
    }

    // Takes a colour or the name of a material. A larger `varies` deepens the spots: 0.05 scales
    // them by 0.3, 0.25 by 0.7. Rain only darkens, and only where its noise exceeds 0.6; its seed
    // is fixed, so the streaks are alike in each such cell.
    void _plain(int cell, std::string_view of, double varies) {
        const Patches spots = {10, 10, 16, 16, static_cast<uint32_t>(cell)}, rain = {3, 40, 32, 4, 77};
        for (int y = 0; y < _cell; y++)
            for (int x = 0; x < _cell; x++)
                _set(cell, x, y,
                     ramp(of, _materials)
                         .tone(0.56 + (spots.at(x, y) - 0.5) * (0.2 + varies * 2) -
                               std::max(0.0, rain.at(x, y) - 0.6) * 0.6));
    }

    // Of corrugated sheets, each balcony in the same pale blue.
    void _screen(int cell) {
        const Ramp& of = ramp("#7d9aa3", _materials);
        const Patches rust = {8, 10, 16, 16, 12};
        for (int y = 0; y < _cell; y++)
            for (int x = 0; x < _cell; x++) {
                const bool rail = y < 6 || y > _cell - 6;
                // One wave is six pixels wide, its light swinging between 0.33 and 0.77.
                double light = rail ? (y % 6 < 2 ? 0.8 : 0.4) : 0.55 + 0.22 * std::cos(x * 2 * PI / 6);
                // Rust gathers toward the bottom: the noise must exceed 0.95 in the top row, but
                // only about 0.75 in the lowest.
                const bool rusty = rust.at(x, y) + static_cast<double>(y) / _cell * 0.2 > 0.95;
                _set(cell, x, y, (rusty ? ramp("rust", _materials) : of).tone(light));
            }
    }

    // Bars of three pixels in every eight, between two rails; the rest is not painted.
    void _railing(int cell) {
        const Ramp& iron = ramp("#5d6a66", _materials);
        for (int y = 0; y < _cell; y++)
            for (int x = 0; x < _cell; x++)
                if (y < 6 || y > _cell - 8 || x % 8 < 3)
                    _set(cell, x, y, iron.tone(y % 6 == 0 || x % 8 == 0 ? 0.75 : 0.4));
    }

    void _radiator(int cell) {
        const Ramp& white = *_paints[1];
        for (int y = 0; y < _cell; y++)
            for (int x = 0; x < _cell; x++) {
                // Each rib fades from 0.78 to 0.36 over seven columns, and the eighth is the dark
                // gap. The three rows at top and bottom are 0.3 darker.
                const int across = x % 8;
                _set(cell, x, y,
                     white.tone(across == 7 ? 0.05 : 0.78 - across * 0.07 - (y < 3 || y > _cell - 4 ? 0.3 : 0)));
            }
    }

    Materials& _materials;
    // Declared before the picture and in this order, because the cell and the picture are made
    // from the side.
    int _side, _cell;
    std::vector<const Ramp*> _paints;
    Image _picture;
};

Image paint_trim(const Value& row, Materials& materials) {
    return Trim(row, materials).made();
}

const Brush trim("trim", paint_trim);

}
