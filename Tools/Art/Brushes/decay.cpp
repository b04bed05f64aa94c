// What comes over walls and floors with the years, with nothing around it.
//   size    [width, height]
//   of      "patches": mould, moss, stains, water; "crack": from the upper edge down; "web": in the upper right corner;
//           "damp": runs down from the upper edge, half transparent
//   in      materials, from the edge of a patch to its middle
//   share   how much of the picture patches cover (0.5);  patch  how large they are, in pixels (12)
//   tiles   true: they go on beyond the edges and repeat;  calm  true: smooth as water
//   seed    another one of the same kind
#include <cmath>

#include "Platform/Core/random.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/palette.h"
#include "Tools/Art/pencil.h"

namespace {

using Ramps = std::vector<const Ramp*>;

// Adds three layers of noise into a depth for each pixel. Depth decides whether anything is drawn
// and which material it is; pixels at or below zero stay as they were.
void paint_patches(Image& picture, const Value& row, const Ramps& ramps, uint32_t seed) {
    const int width = picture.width(), height = picture.height();
    const double patch = row["patch"].real(12), share = row["share"].real(0.5);
    // Rounds to a whole number of cells and stretches them to fit, so that a pattern can repeat at
    // the edges. A width of 64 with a size of 12 gives 5 cells of 12.8 pixels. The number added to
    // the seed keeps the layers from looking alike.
    const auto field = [&](double size, uint32_t number) {
        const int across = std::max(1, static_cast<int>(std::lround(width / size))),
                  down = std::max(1, static_cast<int>(std::lround(height / size)));
        return Patches{static_cast<double>(width) / across, static_cast<double>(height) / down, across, down,
                       seed + number};
    };
    const Patches broad = field(patch, 1), middle = field(patch / 2.2, 2), fine = field(2.5, 3);
    const bool tiles = row["tiles"].boolean(), calm = row["calm"].boolean();
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const double u = (x + 0.5) / width * 2 - 1, v = (y + 0.5) / height * 2 - 1;
            // Grows from about 0 in the middle to 1 halfway along an edge and about 2.46 in the
            // corners, so patches thin out before they reach the border. Tiles skip this, or a
            // seam would show.
            const double ends = tiles ? 0 : std::pow(u * u + v * v, 1.3);
            // The weights add up to 1. With a share of 0.5, the noise must exceed 0.5 on tiles;
            // without tiles it needs 0.2 in the middle of the picture and 0.82 halfway along an
            // edge. Calm patches take a constant for the fine layer, which smooths their outline.
            const double deep = broad.at(x, y) * 0.5 + middle.at(x, y) * 0.3 + (calm ? 0.5 : fine.at(x, y)) * 0.2 +
                                share - 1 - 0.62 * ends + (tiles ? 0 : 0.3);
            if (deep <= 0)
                continue;
            // The cap of 0.999 keeps the index below the number of materials. With three of them,
            // a depth of 0.1 gives 1.2 and so the second, and from 0.25 on it is the last.
            const double step = std::min(deep * 4, 0.999) * static_cast<double>(ramps.size());
            // Calm surfaces read the middle layer stretched sideways and squeezed in height, which
            // gives flat ripples, and get less light further down. Others take grain from the fine
            // layer and single specks.
            const double light = calm ? 0.35 + 0.5 * middle.at(x * 0.4, y * 2) - 0.25 * v
                                      : 0.35 + 0.4 * fine.at(x + 7, y) + 0.12 * (speck(x, y, seed) - 0.5);
            picture.set(x, y, ramps[static_cast<size_t>(step)]->tone(light));
        }
}

// Works column by column: noise first decides how far the damp reaches down, then depth above that
// limit sets material and opacity.
void paint_damp(Image& picture, const Value& row, const Ramps& ramps, uint32_t seed) {
    constexpr int STEPS = 5;
    constexpr double DENSEST = 0.62;
    const int width = picture.width(), height = picture.height();
    const double patch = row["patch"].real(12);
    const auto field = [&](double size, uint32_t number) {
        const int across = std::max(2, static_cast<int>(std::lround(width / size))),
                  down = std::max(2, static_cast<int>(std::lround(height / size)));
        return Patches{static_cast<double>(width) / across, static_cast<double>(height) / down, across, down,
                       seed + number};
    };
    const Patches tongues = field(patch, 1), streaks = field(patch / 4, 2), fine = field(3, 3);
    for (int x = 0; x < width; x++) {
        // Runs from -1 to 1 across the picture. Its cube leaves the middle nearly untouched, still
        // 0.875 of the reach at half the way out, and pulls it to about 0 at both sides.
        const double aside = (x + 0.5) / width * 2 - 1;
        // How far it ran down there.
        const double reach =
            (0.25 + 0.5 * tongues.at(x, 0) + 0.3 * streaks.at(x, 0)) * (1 - std::pow(std::abs(aside), 3));
        for (int y = 0; y < height; y++) {
            // Fine noise moves the lower rim up or down a little, so it does not end in a clean
            // line.
            const double deep = 1.4 * (reach - (y + 0.5) / height) + 0.25 * (fine.at(x, y) - 0.5);
            if (deep <= 0)
                continue;
            // Rounds up to fifths, so the opacity changes in visible bands. A depth of 0.1 gives
            // 0.22, then 2 of 5 steps, and an alpha of 63; the densest band has 158.
            const double thick = std::ceil(std::min(1.0, deep * 2.2) * STEPS) / STEPS;
            Pixel drawn =
                ramps[std::min(ramps.size() - 1, static_cast<size_t>(deep * 4))]->tone(0.3 + 0.4 * fine.at(x + 7, y));
            drawn.a = static_cast<uint8_t>(255 * DENSEST * thick);
            picture.set(x, y, drawn);
        }
    }
}

// Follows a wandering path down from the middle of the upper edge. The lambda takes itself as its
// first argument, because it cannot name itself while it is being defined, and calls itself for
// branches.
void paint_crack(Image& picture, const Ramps& ramps, uint32_t seed) {
    Random random(seed);
    const auto tear = [&](auto&& self, Point at, double angle, double long_way, double thick) -> void {
        for (double gone = 0; gone < long_way; gone += 0.7) {
            // Six hundredths of the way back to straight down are added at every step; without
            // that pull the random turns would add up and the crack could wander off anywhere.
            angle += random.real(-0.5, 0.5) + (M_PI / 2 - angle) * 0.06;
            at += Point{std::cos(angle), std::sin(angle)} * 0.7;
            // Half the width at this point, shrinking to nothing at the end: 1.6 at the start is
            // 0.8 halfway.
            const double left = thick * (1 - gone / long_way);
            for (double side = -left; side <= left + 0.01; side += 0.5)
                picture.set(static_cast<int>(at.x + side), static_cast<int>(at.y), ramps[0]->tone(0.08));
            // One lighter pixel on the right makes the broken rim catch the light.
            picture.set(static_cast<int>(at.x + left + 1), static_cast<int>(at.y), ramps.back()->tone(0.75));
            // Thickness falls from 1.6 to 0.96, 0.58 and 0.35, and the last is too thin to fork,
            // so branching stops after three generations.
            if (random.chance(0.035) && thick > 0.5)
                self(self, at, angle + random.real(-1, 1), long_way * 0.45, thick * 0.6);
        }
    };
    tear(tear, {picture.width() * 0.5, 0}, M_PI / 2, picture.height() * 1.1, 1.6);
}

// Draws the long threads from the upper right corner first and keeps their ends, since the cross
// threads are hung between points along them.
void paint_web(Image& picture, const Ramps& ramps, uint32_t seed) {
    constexpr int THREADS = 7;
    Random random(seed);
    const double width = picture.width(), height = picture.height();
    std::vector<Point> ends;
    for (int i = 0; i < THREADS; i++) {
        // Seven threads divide the quarter circle into steps of 15 degrees, from the upper edge to
        // the right one. The random reach makes the outline uneven.
        const double angle = M_PI / 2 * i / (THREADS - 1), reach = random.real(0.75, 1);
        ends.push_back({width - std::cos(angle) * reach * width, std::sin(angle) * reach * height});
        pencil::line(picture, {width, 0}, ends.back(), 1, ramps[0]->tone(0.6));
    }
    // Share is a part of each thread's own length, so rings follow the uneven outline. Steps of
    // 0.14 to 0.2 from 0.25 on give four to six rings.
    for (double share = 0.25; share < 1; share += random.real(0.14, 0.2))
        for (int i = 0; i + 1 < THREADS; i++) {
            const auto on = [&](int thread, double by) {
                return Point{width, 0} + (ends[static_cast<size_t>(thread)] - Point{width, 0}) * by;
            };
            // Threads hang between the others.
            const Point middle = (on(i, share) + on(i + 1, share)) / 2 + (Point{width, 0} - on(i, share)) * 0.08;
            // Leaves out both halves of a cross thread now and then, so the web looks torn.
            if (random.chance(0.12))
                continue;
            pencil::line(picture, on(i, share), middle, 1, ramps.back()->tone(0.5));
            pencil::line(picture, middle, on(i + 1, share), 1, ramps.back()->tone(0.5));
        }
}

Image paint_decay(const Value& row, Materials& materials) {
    Image picture(static_cast<int>(row["size"][0].whole(64)), static_cast<int>(row["size"][1].whole(64)));
    Ramps ramps;
    // Keeps pointers to the materials' ramps and not copies, so the ramps must stay where they are
    // until the painting is done.
    for (const Value& name : row["in"].items())
        ramps.push_back(&ramp(name.text(), materials));
    // The painters take the first and last ramp without asking, so an empty list has to stop here.
    if (ramps.empty())
        throw Fault("decay needs materials");
    const auto seed = static_cast<uint32_t>(row["seed"].whole(1));
    const std::string of = row["of"].text("patches");
    // A name that matches none of the three falls through to patches.
    if (of == "crack")
        paint_crack(picture, ramps, seed);
    else if (of == "web")
        paint_web(picture, ramps, seed);
    else if (of == "damp")
        paint_damp(picture, row, ramps, seed);
    else
        paint_patches(picture, row, ramps, seed);
    return picture;
}

const Brush decay("decay", paint_decay);

}
