// A view of the Sector: sky, what stands on the horizon, and ground, in few tones with hard steps.
//   size      [width, height]
//   sky       colours from top to horizon
//   horizon   how far down it lies, 0..1
//   clouds    share of the sky that they cover; cloud: their colour
//   sun       [x, y, radius, colour]: with a glow around it
//   ranges    [{up, rough, colour, of, tall, every}, …] from far to near: `up` and `rough` in pixels above the horizon,
//             `of` "hills", "firs", "birches", "houses", "works" or "poles", `tall` in pixels, one `every` so many
//   ground    a skin as in surface.h, and near [colour, share]: what it darkens to at the lower edge
//   fog       [colour, share]: at the horizon
#include <algorithm>
#include <cmath>

#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/pencil.h"
#include "Tools/Art/surface.h"

using pencil::mix;

namespace {

// Steps between two tones are broken up in this pattern, as old screens did.
constexpr int DOTS[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};

double dotted(double share, int x, int y, double steps) {
    return std::clamp(std::floor(share * steps + (DOTS[y % 4][x % 4] + 0.5) / 16) / steps, 0.0, 1.0);
}

Colour between(const Value& colours, double share) {
    const double place = std::clamp(share, 0.0, 1.0) * static_cast<double>(colours.size() - 1);
    const auto low = static_cast<size_t>(place), high = std::min(low + 1, colours.size() - 1);
    return Colour::from_hex(colours[low].text())
        .mixed(Colour::from_hex(colours[high].text()), static_cast<float>(place - static_cast<double>(low)));
}

void paint_sky(Image& picture, const Value& row, int horizon) {
    const Colour cloud = Colour::from_hex(row["cloud"].text());
    const double covered = row["clouds"].real();
    const Patches far = {46, 9, 12, 12, 3}, near = {15, 5, 40, 40, 4};
    const Value& sun = row["sun"];
    for (int y = 0; y < horizon; y++)
        for (int x = 0; x < picture.width(); x++) {
            const double down = static_cast<double>(y) / horizon;
            picture.set(x, y, pixel(between(row["sky"], dotted(down, x, y, 12))));
            if (sun.is_list()) {
                const double away = Point{x - sun[0].real(), y - sun[1].real()}.length() / sun[2].real(1);
                const Colour light = Colour::from_hex(sun[3].text());
                if (away < 1)
                    picture.set(x, y, pixel(light));
                else if (away < 6)
                    mix(picture, x, y, light, dotted((6 - away) / 5, x, y, 6) * 0.45);
            }
            const double thick = far.at(x, y) * 0.65 + near.at(x, y) * 0.35;
            if (thick > 1 - covered)
                mix(picture, x, y, cloud, dotted((thick - 1 + covered) * 3 + 0.2, x, y, 4) * 0.8);
        }
}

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
            picture.fill({x - half / 2, foot - tall / 3, 2, 2}, pixel(rgb(0xe0a24a)));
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

void paint_range(Image& picture, const Value& row, int horizon, uint32_t seed) {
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
        else if (of == "works")
            range.works(x, foot(x) + 1, own);
        else if (of == "poles")
            range.pole(x, foot(x) + 1, static_cast<int>(tall));
        else
            throw Fault("nothing is known of \"" + of + "\" on the horizon");
    }
}

Image paint_landscape(const Value& row, Materials&) {
    const int width = static_cast<int>(row["size"][0].whole()), height = static_cast<int>(row["size"][1].whole());
    const int horizon = static_cast<int>(height * row["horizon"].real(0.6));
    Image picture(width, height);
    paint_sky(picture, row, horizon);
    uint32_t seed = static_cast<uint32_t>(row["seed"].whole()) * 100;
    for (const Value& range : row["ranges"].items())
        paint_range(picture, range, horizon, seed += 10);
    picture.copy(surface(row["ground"], width, height - horizon), 0, horizon);
    const Value &near = row["near"], &fog = row["fog"];
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            if (near.is_list() && y >= horizon)
                mix(picture, x, y, Colour::from_hex(near[0].text()),
                    dotted(static_cast<double>(y - horizon) / std::max(1, height - horizon), x, y, 8) * near[1].real());
            if (const double away = std::abs(y - horizon) / (height * 0.16); fog.is_list() && away < 1)
                mix(picture, x, y, Colour::from_hex(fog[0].text()), dotted(1 - away, x, y, 6) * fog[1].real());
        }
    return picture;
}

const Brush landscape("landscape", paint_landscape);

}
