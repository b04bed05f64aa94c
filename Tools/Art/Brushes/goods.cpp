// Full shelves seen from the front: strips of things that stand close together, two to five alike.
//   size     [width, height] (192, 192)
//   strips   [{…}, …]:
//     at       [upper row, height]
//     of       what stands there: "cans", "jars", "bottles", "boxes", "books", "files", "loaves", "vials"
//     colours  of labels and covers: each group takes one
//     back     what is seen behind them ("#2a241e"); "" for nothing
//     gaps     share of groups with room beside them (0.2)
//   seed     another one of the same kind
#include <algorithm>
#include <cmath>

#include "Platform/Core/random.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/palette.h"

namespace {

// Walks each strip from left to right and fills it with groups of things that share a kind, a size
// and two ramps. ware_of gives the limits of a kind, _fill rolls within them, and _draw shades one
// thing pixel by pixel through _put. All rolls come from one generator seeded by the row, so one
// roll more or fewer changes whatever is rolled after it.
struct Ware {
    // Pixels across, and shares of the strip's height.
    int wide, wider;
    // In a strip 60 high, cans come out 30 to 43 pixels tall.
    double low, high;
    // The roll for a group starts at 2, so this must not be less.
    int most;
};

Ware ware_of(const std::string& kind) {
    if (kind == "cans")
        return {9, 13, 0.5, 0.72, 5};
    if (kind == "jars")
        return {10, 14, 0.55, 0.85, 4};
    if (kind == "bottles")
        return {7, 9, 0.75, 0.97, 4};
    if (kind == "vials")
        return {5, 8, 0.4, 0.75, 5};
    if (kind == "boxes")
        return {10, 18, 0.45, 0.92, 3};
    if (kind == "books")
        return {3, 6, 0.6, 0.92, 5};
    if (kind == "files")
        return {7, 9, 0.82, 0.94, 5};
    if (kind == "loaves")
        return {16, 22, 0.34, 0.44, 4};
    // Since unknown kinds end here, the last branch of _draw can take what is left for loaves. A
    // new kind needs a case in both places.
    throw Fault("no shelf holds \"" + kind + "\"");
}

class Shelf {
public:
    Shelf(const Value& row, Materials& materials)
        : _materials(materials),
          _picture(static_cast<int>(row["size"][0].whole(192)), static_cast<int>(row["size"][1].whole(192))),
          _random(static_cast<uint64_t>(row["seed"].whole(1))) {
        // Later strips paint over earlier ones where they overlap.
        for (const Value& strip : row["strips"].items())
            _fill(strip);
    }
    const Image& picture() const { return _picture; }

private:
    // Clips, so strips may reach beyond the picture. The grain depends on the place alone and
    // takes nothing from _random.
    void _put(int x, int y, const Ramp& of, double light) {
        if (x >= 0 && y >= 0 && x < _picture.width() && y < _picture.height())
            _picture.set(x, y, of.tone(light + (speck(x, y, 4) - 0.5) * 0.06));
    }

    void _fill(const Value& strip) {
        const int top = static_cast<int>(strip["at"][0].whole()), tall = static_cast<int>(strip["at"][1].whole());
        // The tone rises from 0.25 at the top to nearly 0.55 at the foot. 0.3 * y comes first,
        // which keeps the division from being one of whole numbers.
        if (const std::string back = strip["back"].text("#2a241e"); !back.empty())
            for (int y = 0; y < tall; y++)
                for (int x = 0; x < _picture.width(); x++)
                    _put(x, top + y, ramp(back, _materials), 0.25 + 0.3 * y / tall);
        const Value &kinds = strip["of"], &colours = strip["colours"];
        // The list must not be empty, or the range would end at -1. Naming an entry twice gives it
        // two places to be picked from.
        const auto one_of = [this](const Value& list) {
            return list[_random.whole(0, static_cast<int64_t>(list.size()) - 1)].text();
        };
        // No group begins in the last four columns. Every round moves x on by at least 1, even
        // when nothing fitted, so the loop ends.
        for (int x = 1; x < _picture.width() - 4;) {
            const std::string kind = one_of(kinds);
            const Ware ware = ware_of(kind);
            // Rolled once for the whole group, which is what makes its members look alike.
            const int wide = static_cast<int>(_random.whole(ware.wide, ware.wider)),
                      count = static_cast<int>(_random.whole(2, ware.most)),
                      high = static_cast<int>(tall * _random.real(ware.low, ware.high));
            const Ramp &cover = ramp(one_of(colours), _materials), &mark = ramp(one_of(colours), _materials);
            // A group is cut short rather than letting a thing run over the right edge.
            for (int i = 0; i < count && x + wide <= _picture.width(); i++) {
                // Somebody has moved some of them.
                const int lower = kind == "books" || kind == "boxes" ? static_cast<int>(_random.whole(0, 1)) : 0;
                // What is taken off the height is added to the top, so the foot stays put: with
                // tall 60, high 40 and lower 1 it begins at 21, is 39 high and still ends at 60.
                _draw(kind, x, top + tall - high + lower, wide, high - lower, cover, mark);
                // Books touch; between other things one column of the back shows.
                x += wide + (kind == "books" ? 0 : 1);
            }
            x += _random.chance(strip["gaps"].real(0.2)) ? static_cast<int>(_random.whole(4, 12)) : 1;
        }
    }

    void _draw(const std::string& kind, int left, int top, int wide, int high, const Ramp& cover, const Ramp& mark) {
        const Ramp &tin = ramp("aluminium", _materials), &paper = ramp("#d9d2bd", _materials),
                   &lid = ramp("brass", _materials), &crust = ramp("#b0763a", _materials);
        const bool round = kind == "cans" || kind == "jars" || kind == "bottles" || kind == "vials";
        for (int y = 0; y < high; y++)
            for (int x = 0; x < wide; x++) {
                // Measured at pixel centres: 10 pixels across give 0.05 to 0.95, never 0 or 1.
                const double across = (x + 0.5) / wide, down = (y + 0.5) / high;
                // Round things are lightest a third of the way from the left. Flat ones have a
                // light first column (0.74) and a dark last one (0.37).
                double light = round ? 0.78 - 1.1 * std::abs(across - 0.32)
                                     : 0.62 - (x == wide - 1 ? 0.25 : 0) + (x == 0 ? 0.12 : 0);
                const Ramp* of = &cover;
                if (kind == "cans") {
                    of = down < 0.14 || down > 0.9 ? &tin : down > 0.4 && down < 0.62 ? &mark : &cover;
                } else if (kind == "jars") {
                    of = down < 0.18 ? &lid : &cover;
                    if (down > 0.45 && down < 0.75 && across > 0.2 && across < 0.8)
                        of = &paper;
                } else if (kind == "bottles" || kind == "vials") {
                    const double neck = kind == "vials" ? 0.2 : 0.34;
                    // Skipped pixels keep what was painted behind. Of a bottle 9 wide, the three
                    // middle columns remain as its neck.
                    if (down < neck && std::abs(across - 0.5) > 0.22)
                        continue;
                    of = down < 0.1 ? &mark : down > 0.5 && down < 0.82 ? &paper : &cover;
                } else if (kind == "boxes") {
                    light += y == 0 ? 0.2 : 0;
                    of = down > 0.3 && down < 0.6 && across > 0.15 && across < 0.85 ? &mark : &cover;
                } else if (kind == "books") {
                    of = (down > 0.16 && down < 0.24) || (down > 0.76 && down < 0.8) ? &paper : &cover;
                } else if (kind == "files") {
                    of = down > 0.25 && down < 0.5 && x > 0 && x < wide - 1 ? &paper : &cover;
                    if (down > 0.72 && down < 0.82 && std::abs(across - 0.5) < 0.2)
                        of = &ramp("dark_steel", _materials);
                } else {
                    // The top of the loaf as a share of its height: 1 in the middle, about 0.59
                    // where across is 0.95.
                    const double bow = std::sqrt(std::max(0.0, 1 - std::pow(across * 2 - 1, 4)));
                    if (1 - down > bow)
                        continue;
                    of = &crust;
                    // Darkens the first, fourth and seventh ninth of the width, in the upper half
                    // only, as cuts in the crust.
                    light = 0.8 - 0.6 * down - (static_cast<int>(across * 9) % 3 == 0 && down < 0.5 ? 0.15 : 0);
                }
                _put(left + x, top + y, *of, light);
            }
    }

    Materials& _materials;
    Image _picture;
    Random _random;
};

// The lambda returns an Image by value, so the picture is copied before the temporary Shelf is
// gone. Returning a reference would leave it dangling.
const Brush goods("goods", [](const Value& row, Materials& materials) { return Shelf(row, materials).picture(); });

}
