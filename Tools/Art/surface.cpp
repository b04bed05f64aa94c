/*
 * Sums up the brightness of every pixel in one field that starts at 0.5, and turns it into tones
 * only at the very end. Patches, specks, joints and scratches are added in this order, each on top
 * of the sum so far. The sum may leave the range from 0 to 1 meanwhile; only the choice of the
 * tone cuts it off. Patches and scratches go on across the edges, so that copies can be laid side
 * by side.
 */
#include "Tools/Art/surface.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/random.h"
#include "Tools/Art/materials.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/tones.h"

namespace {

// A dark line with a light one below it, like a groove. drift is drawn once, so a scratch leans
// one way only.
void scratch(std::vector<double>& light, int width, int height, Random& random) {
    int x = static_cast<int>(random.whole(0, width - 1)), y = static_cast<int>(random.whole(0, height - 1));
    const int length = static_cast<int>(random.whole(width / 24, width / 6)),
              drift = static_cast<int>(random.whole(-1, 1));
    const auto at = [&](int row) -> double& {
        // height is added because drift can lead above the top: with 64 rows, row -1 becomes 63.
        // Columns only grow, so the remainder is enough.
        return light[static_cast<size_t>((row + height) % height * width + x % width)];
    };
    for (int i = 0; i < length; i++, x++) {
        if (drift != 0 && random.chance(0.12))
            y += drift;
        at(y) -= 0.28;
        at(y + 1) += 0.16;
    }
}

// Every piece has its own tone, a light upper left edge and a dark joint to the next.
void add_joints(std::vector<double>& light, int width, int height, const Value& joints, uint32_t seed) {
    const int wide = static_cast<int>(joints[0].whole()), high = static_cast<int>(joints[1].whole());
    const int shift = static_cast<int>(joints[2].whole());
    const double depth = joints[3].real(0.3);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            // With wide 16 and shift 8, piece 1 of the second row begins at column 8. The
            // remainder gives a piece that crosses the right edge the same number, and so the same
            // tone, on both sides. Wide and high divide and must not be 0.
            const int row = y / high, moved = (x + row * shift) % width;
            double& own = light[static_cast<size_t>(y * width + x)];
            own += (speck(moved / wide, row, seed + 5) - 0.5) * depth;
            if (moved % wide == wide - 1 || y % high == high - 1)
                own -= depth;
            else if (moved % wide == 0 || y % high == 0)
                own += depth * 0.35;
        }
}

}

Image surface(const Value& row, int width, int height) {
    if (row["tones"].empty())
        throw Fault("a skin needs \"tones\"");
    const auto seed = static_cast<uint32_t>(row["seed"].whole());
    std::vector<double> light(static_cast<size_t>(width * height), 0.5);
    // Leaves 16 numbers to each seed, so up to 16 patches share none with the next seed.
    uint32_t layer = seed * 16;
    for (const Value& patch : row["patches"].items()) {
        // A whole number of patches has to fit, or the edges wouldn't meet. For width 64 and a
        // wish of 10 there are 6, each 10.67 wide.
        const int across = std::max(1, static_cast<int>(std::lround(width / patch[0].real(8))));
        const int down = std::max(1, static_cast<int>(std::lround(height / patch[1].real(8))));
        const Patches patches = {static_cast<double>(width) / across, static_cast<double>(height) / down, across, down,
                                 ++layer};
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++)
                light[static_cast<size_t>(y * width + x)] += (patches.at(x, y) - 0.5) * patch[2].real();
    }
    const double specks = row["specks"].real();
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            light[static_cast<size_t>(y * width + x)] += (speck(x, y, seed + 99) - 0.5) * specks;
    if (row.has("joints"))
        add_joints(light, width, height, row["joints"], seed);
    Random random(seed + 7);
    for (int64_t i = 0; i < row["scratches"].whole(); i++)
        scratch(light, width, height, random);

    // Highest tone number. It divides below, so there must be at least 2 steps; with 7, a
    // brightness of 0.5 gets tone 3.
    const int last = static_cast<int>(row["steps"].whole(7)) - 1;
    std::vector<Pixel> tones;
    for (int i = 0; i <= last; i++)
        tones.push_back(pixel(between(row["tones"], static_cast<double>(i) / last)));
    Image picture(width, height);
    for (size_t i = 0; i < light.size(); i++)
        picture.pixels()[i] =
            tones[static_cast<size_t>(std::clamp(static_cast<int>(std::lround(light[i] * last)), 0, last))];
    return picture;
}
