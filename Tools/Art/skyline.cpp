#include "Tools/Art/skyline.h"

#include <algorithm>
#include <cmath>

#include "Tools/Art/materials.h"
#include "Tools/Art/noise.h"

namespace {

// A window behind which somebody lives.
constexpr Colour LIT = rgb(0xe0a24a);

struct Range {
    Image& picture;
    Colour colour;
    uint32_t seed;

    void bar(int x, int top, int bottom) {
        for (int y = std::max(0, top); y <= bottom; y++)
            picture.set(x, y, pixel(colour));
    }
    void fir(int x, int foot, int tall) {
        for (int up = 0; up <= tall; up++) {
            const int half = (tall - up) / 4 + (up % 3 == 0 ? 1 : 0);
            for (int dx = -half; dx <= half; dx++)
                picture.set(x + dx, foot - up, pixel(colour));
        }
    }
    void birch(int x, int foot, int tall) {
        bar(x, foot - tall, foot);
        for (int up = tall / 3; up <= tall; up++) {
            const double share = static_cast<double>(up - tall / 3) / std::max(1, tall - tall / 3);
            const int half = static_cast<int>(std::sin(share * 3) * tall / 4 + speck(x, up, seed) * 2);
            for (int dx = -half; dx <= half; dx++)
                if (speck(x + dx, up, seed + 1) > 0.25)
                    picture.set(x + dx, foot - up, pixel(colour));
        }
    }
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
};

}

void add_range(Image& picture, const Value& row, int horizon, uint32_t seed) {
    Range range{picture, Colour::from_hex(row["colour"].text()), seed};
    const double up = row["up"].real(), rough = row["rough"].real(), tall = row["tall"].real(10);
    const std::string of = row["of"].text("hills");
    const int every = static_cast<int>(row["every"].whole(4));
    const Patches wide = {60, 1, 20, 1, seed}, narrow = {17, 1, 80, 1, seed + 1};
    const auto foot = [&](int x) {
        return horizon -
               static_cast<int>(up + (wide.at(x, 0) - 0.5) * rough * 1.4 + (narrow.at(x, 0) - 0.5) * rough * 0.6);
    };
    for (int x = 0; x < picture.width(); x++)
        range.bar(x, foot(x), horizon);
    if (of == "hills")
        return;
    for (int x = -2; x < picture.width() + 4; x++) {
        if (x % every != static_cast<int>(speck(x / every, 7, seed) * every))
            continue;
        const int own = std::max(3, static_cast<int>(tall * (0.65 + 0.7 * speck(x, 3, seed))));
        if (of == "firs")
            range.fir(x, foot(x) + 1, own);
        else if (of == "birches")
            range.birch(x, foot(x) + 1, own);
        else if (of == "houses")
            range.house(x, foot(x) + 1, own);
        else if (of == "blocks")
            range.block(x, foot(x) + 1, own);
        else if (of == "works")
            range.works(x, foot(x) + 1, own);
        else if (of == "poles")
            range.pole(x, foot(x) + 1, static_cast<int>(tall));
        else
            throw Fault("nothing is known of \"" + of + "\" on the horizon");
    }
}
