// Bolts of lightning side by side, from the upper to the lower edge.
//   size [width, height] of all; count how many; colours [edge, heart]
#include <cmath>

#include "Platform/Core/random.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/pencil.h"

namespace {

// Walks downwards in short random segments and draws into a picture and generator it only refers
// to. Bolts share the generator, so the shape of a later one depends on how many numbers the
// earlier ones took.
struct Bolt {
    Image& picture;
    Random& random;
    Pixel edge, heart;

    void strike(Point from, double down, double drift, double thick) {
        Point at = from;
        const double end = std::min(from.y + down, picture.height() - 1.0);
        // A segment goes down by 4 to 11 pixels, so the walk ends, though its last segment may
        // pass the end.
        while (at.y < end) {
            const Point next = at + Point{random.real(-7, 7) + drift, random.real(4, 11)};
            pencil::line(picture, at, next, thick + 1.6, edge);
            pencil::line(picture, at, next, thick, heart);
            // Halving 1.6 gives 0.8, which fails this test, so side branches have no branches of
            // their own.
            if (thick > 1 && random.chance(0.22))
                strike(next, random.real(12, 40), random.real(-5, 5), thick * 0.5);
            at = next;
        }
    }
};

Image paint_bolts(const Value& row, Materials&) {
    const int width = static_cast<int>(row["size"][0].whole()), height = static_cast<int>(row["size"][1].whole());
    const int count = static_cast<int>(row["count"].whole(4));
    Random random(static_cast<uint64_t>(row["seed"].whole()));
    Image picture(width, height);
    for (int i = 0; i < count; i++) {
        // A picture for each bolt keeps wide swings out of its neighbours' strips.
        Image own(width / count, height);
        Bolt bolt{own, random, pixel(Colour::from_hex(row["colours"][0].text())),
                  pixel(Colour::from_hex(row["colours"][1].text()))};
        bolt.strike({own.width() / 2.0, 0}, height, random.real(-0.6, 0.6), 1.6);
        picture.copy(own, i * own.width(), 0);
    }
    return picture;
}

const Brush bolts("bolts", paint_bolts);

}
