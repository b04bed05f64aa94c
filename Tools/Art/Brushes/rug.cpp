// Rugs, runners, blankets and curtains, woven of few colours and alike on both halves.
//   size      [width, height]
//   field     its colour
//   stripes   [[pixels, colour], …] across the whole of it, again and again; lie: true turns them
//   edge      [[pixels, colour, second colour], …] from outside; two colours make teeth
//   diamonds  how many stand side by side, each of rings [[colour, share of its size], …]: [count, rings]
//   specks    [[colour, every so many pixels], …]: small flowers all over the field
//   fringe    pixels of loose threads at both ends;  folds: how many it hangs in
//   worn      how much of the pattern is gone
#include <cmath>

#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"

namespace {

class Rug {
public:
    explicit Rug(const Value& row)
        : _row(row),
          _width(static_cast<int>(row["size"][0].whole(96))),
          _height(static_cast<int>(row["size"][1].whole(64))) {}

    Image woven() const {
        constexpr Patches OLD{9, 9, 64, 64, 5};
        Image picture(_width, _height);
        const int fringe = static_cast<int>(_row["fringe"].whole());
        const double worn = _row["worn"].real(), folds = _row["folds"].real();
        for (int y = 0; y < _height; y++)
            for (int x = 0; x < _width; x++) {
                const int from_end = std::min(x, _width - 1 - x);
                if (from_end < fringe) {
                    if (y % 3 != 0 && speck(x / 2, y, 8) > 0.2)
                        picture.set(
                            x, y, pixel(Colour::from_hex("#b5a98c").darkened(0.25f * static_cast<float>(speck(y, x)))));
                    continue;
                }
                Colour colour = _knot(std::min(x, _width - 1 - x) - fringe, std::min(y, _height - 1 - y), x, y);
                if (worn > 0 && OLD.at(x, y) < worn)
                    colour = colour.mixed(Colour::from_hex("#8a7f6c"), 0.5f);
                // Every knot takes the light its own way.
                double light = 0.1 * (speck(x, y, 3) - 0.5) + (y % 2 ? 0.03 : -0.03);
                if (folds > 0)
                    light += 0.26 * std::sin((x + 2 * std::sin(y * 0.11)) / _width * folds * 2 * M_PI) - 0.06;
                const auto share = static_cast<float>(std::abs(light));
                picture.set(x, y, pixel(light > 0 ? colour.lightened(share) : colour.darkened(share)));
            }
        return picture;
    }

private:
    static Colour hex(const Value& colour) { return Colour::from_hex(colour.text()); }

    // `side` and `end`: pixels to the nearest edges.
    Colour _knot(int side, int end, int x, int y) const {
        int depth = std::min(side, end);
        for (const Value& band : _row["edge"].items()) {
            const int wide = static_cast<int>(band[0].whole(1));
            if (depth >= wide) {
                depth -= wide;
                side -= wide;
                end -= wide;
                continue;
            }
            const int along = side < end ? end : side;
            // Teeth stand with their feet outward.
            const bool second = band.size() > 2 && std::abs(along % (2 * wide) - wide) < wide - depth;
            return hex(band[second ? 2 : 1]);
        }
        if (const Value& stripes = _row["stripes"]; stripes.size() > 0) {
            int64_t all = 0;
            for (const Value& stripe : stripes.items())
                all += stripe[0].whole(1);
            int64_t at = (_row["lie"].boolean() ? y : x) % std::max<int64_t>(all, 1);
            for (const Value& stripe : stripes.items())
                if ((at -= stripe[0].whole(1)) < 0)
                    return hex(stripe[1]);
        }
        if (const Value& diamonds = _row["diamonds"]; diamonds.is_list()) {
            const double wide = static_cast<double>(_width) / static_cast<double>(diamonds[0].whole(1) + 0.4);
            const double middle = _width / 2.0,
                         number = std::round((x + 0.5 - middle) / wide + (diamonds[0].whole() % 2 ? 0 : 0.5));
            const double at = middle + (number - (diamonds[0].whole() % 2 ? 0 : 0.5)) * wide;
            // In steps of two knots.
            const double off = std::floor(std::abs(x + 0.5 - at) / 2) * 2 / (wide / 2) +
                               std::floor(std::abs(y + 0.5 - _height / 2.0) / 2) * 2 / (_height * 0.42);
            Colour seen;
            bool inside = false;
            for (const Value& ring : diamonds[1].items())
                if (off < ring[1].real()) {
                    seen = hex(ring[0]);
                    inside = true;
                }
            if (inside)
                return seen;
        }
        for (const Value& flower : _row["specks"].items()) {
            const int every = static_cast<int>(flower[1].whole(8));
            const int row = y / every, in_x = (x + row % 2 * every / 2) % every - every / 2,
                      in_y = y % every - every / 2;
            if (std::abs(in_x) + std::abs(in_y) <= 1)
                return hex(flower[0]);
        }
        return hex(_row["field"]);
    }

    const Value& _row;
    int _width, _height;
};

const Brush rug("rug", [](const Value& row, Materials&) { return Rug(row).woven(); });

}
