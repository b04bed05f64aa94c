/*
 * Paints one strip of land into a picture and sets things of one kind on it. The height of the
 * ground comes from two layers of noise, and its columns are filled first; then the picture is
 * walked from left to right and a member of Range is called for the chosen columns. They all take
 * a column, the row of the foot and a size, and paint upwards, which means towards smaller rows.
 * Chance is drawn from the place and the seed, not from a running generator, so one thing can
 * change without shifting the others.
 */
#include "Tools/Art/skyline.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string_view>

#include "Tools/Art/materials.h"
#include "Tools/Art/noise.h"

namespace {

// A window behind which somebody lives.
constexpr Colour LIT = rgb(0xe0a24a);

// Keeps only a reference to the picture, so it must not outlive it. Things may stand partly or
// wholly beside the picture.
struct Range {
    Image& picture;
    Colour colour;
    uint32_t seed;

    // Both ends are painted. Nothing is if bottom lies above top.
    void bar(int x, int top, int bottom) {
        for (int y = std::max(0, top); y <= bottom; y++)
            picture.set(x, y, pixel(colour));
    }
    // Every third row is one pixel wider on both sides, which makes the boughs. With tall 12 the
    // foot is 9 wide and the tip 3.
    void fir(int x, int foot, int tall) {
        for (int up = 0; up <= tall; up++) {
            const int half = (tall - up) / 4 + (up % 3 == 0 ? 1 : 0);
            for (int dx = -half; dx <= half; dx++)
                picture.set(x + dx, foot - up, pixel(colour));
        }
    }
    void birch(int x, int foot, int tall) {
        bar(x, foot - tall, foot);
        // The crown begins at a third of the height. The sine runs over almost half a wave, from 0
        // to 3, so the crown is widest halfway up. Pixels left out below let the background
        // through.
        for (int up = tall / 3; up <= tall; up++) {
            const double share = static_cast<double>(up - tall / 3) / std::max(1, tall - tall / 3);
            const int half = static_cast<int>(std::sin(share * 3) * tall / 4 + speck(x, up, seed) * 2);
            for (int dx = -half; dx <= half; dx++)
                if (speck(x + dx, up, seed + 1) > 0.25)
                    picture.set(x + dx, foot - up, pixel(colour));
        }
    }
    // Walls reach half the height, and the roof rises by two thirds of a pixel per column. With
    // tall 12, half is 9: the edge ends 6 above the foot, the ridge 12.
    void house(int x, int foot, int tall) {
        const int half = tall * 3 / 4;
        for (int dx = -half; dx <= half; dx++)
            bar(x + dx, foot - tall / 2 - std::max(0, (half - std::abs(dx)) * 2 / 3), foot);
        bar(x + half / 2, foot - tall - 2, foot - tall / 2);
        if (speck(x, foot, seed) > 0.6)
            picture.fill({x - half / 2, foot - tall / 3, 2, 2}, pixel(LIT));
    }
    // Of flats, with a hut or a mast on the roof.
    void block(int x, int foot, int tall) {
        // Width and height draw from different numbers, 5 and 6, so they vary apart from each
        // other. With tall 12 and 0.5 from both, the house is 14 wide and 12 high.
        const int half = tall / 3 + static_cast<int>(speck(x, 5, seed) * tall / 2);
        const int own = tall / 2 + static_cast<int>(speck(x, 6, seed) * tall);
        picture.fill({x - half, foot - own, half * 2, own + 1}, pixel(colour));
        // Far ones are too small for windows.
        for (int y = foot - own + 3; tall >= 30 && y < foot - 3; y += 5)
            for (int window = x - half + 2; window < x + half - 2; window += 4)
                picture.fill({window, y, 2, 2}, pixel(speck(window, y, seed) > 0.95 ? LIT : colour.darkened(0.2f)));
        if (speck(x, 7, seed) > 0.5)
            picture.fill({x - half / 2, foot - own - 1, 2, 1}, pixel(colour));
        if (speck(x, 8, seed) > 0.7)
            bar(x, foot - own - 4, foot);
    }
    void works(int x, int foot, int tall) {
        const int half = tall / 2;
        picture.fill({x - half, foot - tall / 2, tall, tall / 2 + 1}, pixel(colour));
        // Each chimney is tall long and only moved up. With tall 12 and 0.5 drawn it moves by 3
        // and ends 4 above the foot, still within the hall, which is 6 high.
        for (int chimney = -half + 1; chimney < half; chimney += 5)
            if (speck(x + chimney, 1, seed) > 0.4)
                picture.fill(
                    {x + chimney, foot - tall - static_cast<int>(speck(x, chimney + 99, seed) * tall / 2), 2, tall},
                    pixel(colour));
    }
    void pole(int x, int foot, int tall) {
        bar(x, foot - tall, foot);
        picture.fill({x - tall / 5, foot - tall + 2, tall / 5 * 2 + 1, 1}, pixel(colour));
    }
    // Looks up to one side.
    void dish(int x, int foot, int tall) {
        const int radius = tall / 2, side = speck(x, 2, seed) > 0.5 ? 1 : -1, middle = foot - tall + radius / 2;
        bar(x, middle, foot);
        bar(x + side, middle + 2, foot);
        // The disc is cut along a diagonal and the half below it, away from side, is kept, so the
        // open face looks up to side. The line painted afterwards sticks out of that face.
        for (int up = -radius; up <= radius; up++)
            for (int dx = -radius; dx <= radius; dx++)
                if (dx * dx + up * up <= radius * radius && side * dx + up <= 0)
                    picture.set(x + dx, middle - up, pixel(colour));
        for (int i = 0; i < radius * 2 / 3; i++)
            picture.set(x + side * i, middle - i, pixel(colour));
    }
    // Of a mine: two wheels on legs that lean, a shed beside.
    void winder(int x, int foot, int tall) {
        const int side = speck(x, 2, seed) > 0.5 ? 1 : -1;
        for (int up = 0; up < tall; up++) {
            picture.set(x - 1, foot - up, pixel(colour));
            picture.set(x + 1, foot - up, pixel(colour));
            // The leaning leg stands far out at the foot and nears the others at the top: with
            // tall 12 it goes from 10 pixels away to 2. The shed stands on the other side.
            picture.set(x + side * (2 + (tall - up) * 2 / 3), foot - up, pixel(colour));
            if (up % 4 == 0)
                picture.set(x, foot - up, pixel(colour));
        }
        picture.fill({x - 3, foot - tall - 2, 3, 3}, pixel(colour));
        picture.fill({x + 1, foot - tall - 2, 3, 3}, pixel(colour));
        picture.fill({x - side * 4 - 4, foot - tall / 3, 9, tall / 3 + 1}, pixel(colour));
    }
    // What mines throw up.
    void heap(int x, int foot, int tall) {
        for (int up = 0; up <= tall; up++) {
            // With tall 8 the foot reaches 11 to each side and the top 1. Chance lengthens rows on
            // the right only, which roughens that slope.
            const int half = (tall - up) * 5 / 4 + 1;
            picture.fill({x - half, foot - up, 2 * half + static_cast<int>(2 * speck(x, up, seed)), 1}, pixel(colour));
        }
    }
    // Of a power station, with steam above.
    void cooler(int x, int foot, int tall) {
        for (int up = 0; up <= tall; up++) {
            // The tower is narrowest at 0.7 of its height. With tall 20, half is 10 at the foot, 5
            // at the waist and 6 at the top. tall divides here and must not be 0; add_range gives
            // at least 3.
            const double waist = static_cast<double>(up) / tall - 0.7;
            const int half = static_cast<int>(tall * (0.28 + 0.45 * waist * waist));
            picture.fill({x - half, foot - up, 2 * half + 1, 1}, pixel(colour));
        }
        plume(x, foot - tall, tall / 4, 90);
    }
    void silo(int x, int foot, int tall) {
        // The row of three starts at x and goes right, it isn't centred: 4 wide each with a gap of
        // 1.
        for (int i = 0; i < 3; i++) {
            picture.fill({x + 5 * i, foot - tall, 4, tall + 1}, pixel(colour));
            picture.fill({x + 5 * i + 1, foot - tall - 1, 2, 1}, pixel(colour));
        }
        picture.fill({x - 1, foot - tall - 4, 4, 4}, pixel(colour));
    }
    // A trunk with some boughs left.
    void snag(int x, int foot, int tall) {
        bar(x, foot - tall, foot);
        // The side depends on the row alone, so a bough stays on one side for its whole length.
        // Lower ones are longer, and they rise one pixel for two outwards.
        for (int up = tall / 3; up < tall; up += 3)
            for (int i = 1; i <= 1 + (tall - up) / 5; i++)
                picture.set(x + (speck(x, up, seed) > 0.5 ? i : -i), foot - up - i / 2, pixel(colour));
    }
    // It leans with the wind and thins out.
    void plume(int x, int top, int wide, int thick) {
        constexpr double REACH = 26;
        for (int y = top; y >= 0; y--) {
            // Halfway up, at 13 rows, the plume has drifted 6 pixels to the right, is 4 wider on
            // each side and half as dense. At 26 rows nothing is left.
            const int up = top - y, half = wide + up / 3;
            for (int dx = -half; dx <= half; dx++) {
                const double edge = static_cast<double>(dx) / (half + 1);
                const double left =
                    (1 - up / REACH) * (1 - edge * edge) * (0.75 + 0.5 * speck(x + dx, y / 2, seed + 4));
                // The column is checked before the picture is read there. Only clear pixels take
                // smoke, so it stays behind what is painted already and two plumes don't add up.
                if (const int at = x + dx + up * up / 26; left > 0 && at >= 0 && at < picture.width())
                    if (picture.at(at, y).a == 0)
                        picture.set(
                            at, y,
                            {colour8(), colour8(), colour8(), static_cast<uint8_t>(thick * std::min(1.0, left))});
            }
        }
    }
    // Flames that are seen by day, too: green stands for them.
    void blaze(int x, int foot, int tall) {
        // Smoke comes first, so that the flames are painted over its lower part.
        plume(x, foot - tall / 2, tall / 3, 170);
        for (int dx = -tall; dx <= tall; dx++) {
            const int high = static_cast<int>((tall - std::abs(dx)) * (0.3 + 0.7 * speck(x + dx, 1, seed)) * 0.8);
            picture.fill({x + dx, foot - high, 1, high}, {0, 255, 0, 255});
        }
    }
    // Smoke is grey: it takes the red of the range's colour for all three channels.
    uint8_t colour8() const { return pixel(colour).r; }
};

}

void add_range(Image& picture, const Value& row, int horizon, uint32_t seed) {
    Range range{picture, Colour::from_hex(row["colour"].text()), seed};
    const double up = row["up"].real(), rough = row["rough"].real(), tall = row["tall"].real(10);
    const std::string of = row["of"].text("hills");
    const int every = static_cast<int>(row["every"].whole(4));
    // Broad swells 60 pixels wide carry most of the roughness, and narrow ones of 17 the rest.
    // With up 10, rough 4, and 0.75 and 0.5 from the two, the ground lies 11 above the horizon.
    const Patches wide = {60, 1, 20, 1, seed}, narrow = {17, 1, 80, 1, seed + 1};
    const auto foot = [&](int x) {
        return horizon -
               static_cast<int>(up + (wide.at(x, 0) - 0.5) * rough * 1.4 + (narrow.at(x, 0) - 0.5) * rough * 0.6);
    };
    for (int x = 0; x < picture.width(); x++)
        range.bar(x, foot(x), horizon);
    if (of == "hills")
        return;
    // A new kind needs a member with these three numbers and a line here. "hills" is missing
    // because it returns earlier, with the bare ground.
    static const std::map<std::string_view, void (Range::*)(int, int, int)> KINDS = {
        {"firs", &Range::fir},    {"birches", &Range::birch},  {"houses", &Range::house}, {"blocks", &Range::block},
        {"works", &Range::works}, {"poles", &Range::pole},     {"dishes", &Range::dish},  {"winders", &Range::winder},
        {"heaps", &Range::heap},  {"coolers", &Range::cooler}, {"silos", &Range::silo},   {"snags", &Range::snag},
        {"fires", &Range::blaze}};
    const auto kind = KINDS.find(of);
    if (kind == KINDS.end())
        throw Fault("nothing is known of \"" + of + "\" on the horizon");
    for (int x = -2; x < picture.width() + 4; x++) {
        // Each stretch of `every` columns gets one thing at a column drawn for it. With every 4,
        // the stretch from 20 to 23 and 0.6 drawn, that is 2, so it stands at 22. every must be
        // above 0.
        if (x % every != static_cast<int>(speck(x / every, 7, seed) * every))
            continue;
        // Sizes vary around tall, but poles all get the same, as their wires would want it. The
        // foot is one row down in the ground, so no gap shows beneath.
        const int own = std::max(3, static_cast<int>(tall * (0.65 + 0.7 * speck(x, 3, seed))));
        (range.*kind->second)(x, foot(x) + 1, of == "poles" ? static_cast<int>(tall) : own);
    }
}
