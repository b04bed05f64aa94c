/*
 * Paints the sheets of small pictures from which marks on walls and ground are taken. A sheet asks
 * for its cells by number; for a cell, a painter draws its set-up numbers once and then answers a
 * colour for each pixel from that pixel's offset from the middle. Chance is seeded with the
 * picture's name, and for holes and scorches an artist's file goes before the painted one. The
 * public functions build their sheet at the first call and keep it; cell numbers follow the order
 * of MATERIALS and CUT_STYLES.
 */
#include "Systems/Retro/View/retro_mark_art.h"

#include <functional>

#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Platform/Core/random.h"

namespace {

constexpr int HOLE_SIDE = 32, SCORCH_SIDE = 96;
constexpr Colour DARK{0.05f, 0.045f, 0.04f}, NOTHING{0, 0, 0, 0};
// In the order of MATERIALS, whose index picks the entry; a new material needs its colour at the
// same place.
constexpr Colour CHIPS[] = {{0.58f, 0.56f, 0.52f}, {0.62f, 0.3f, 0.22f}, {0.62f, 0.47f, 0.3f}, {0.78f, 0.78f, 0.74f},
                            {0.82f, 0.8f, 0.74f},  {0.82f, 0.9f, 0.95f}, {0.36f, 0.28f, 0.2f}, {0.86f, 0.9f, 0.95f}};

// Pixel by pixel, from the middle; the same for the same name.
Image drawn(int side, std::string_view name,
            const std::function<std::function<Colour(Point from_middle, double share)>(Random& random)>& begin) {
    Random random(text_hash(name));
    // The set-up numbers are drawn here, before the first pixel. The function that comes back
    // holds a reference to random, so it must not outlive this call.
    const auto colour_at = begin(random);
    Image image(side, side);
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++) {
            // Measured from the pixel's centre: with a side of 32, x runs from -15.5 to 15.5. The
            // share is about 1 at the middle of an edge and up to 1.37 in the corners.
            const Point from{x + 0.5 - side / 2.0, y + 0.5 - side / 2.0};
            image.set(x, y, pixel(colour_at(from, from.length() / (side / 2.0))));
        }
    return image;
}

Image hole(int material) {
    const std::string_view name = retro_mark_art::MATERIALS[static_cast<size_t>(material)];
    return drawn(HOLE_SIDE, name, [material, name](Random& random) {
        std::vector<double> cracks;
        // Only glass draws angles; for the others the loop ends at once and their chance starts
        // with the first pixel.
        for (int i = 0; name == "glass" && i < 6; i++)
            cracks.push_back(random.real(-PI, PI));
        return [&random, material, name, cracks](Point from, double away) -> Colour {
            const Colour chip = CHIPS[material];
            if (away < 0.2)
                return DARK;
            if (away < 0.3)
                return name == "metal" ? Colour{0.85f, 0.84f, 0.78f} : chip.darkened(0.55f);
            // Chips thin out outwards: the chance is 0.8 at a share of 0.3, 0.4 at 0.4 and nothing
            // at 0.5.
            if (away < 0.5 && random.chance((0.5 - away) * 4))
                return random.chance(0.5) ? chip.lightened(0.12f) : chip.darkened(0.3f);
            // An angle times the distance is a width in pixels, so a crack stays about 1.2 pixels
            // wide all the way out instead of spreading like a wedge.
            for (const double crack : cracks)
                if (away < 0.9 && std::abs(wrapped(from.angle() - crack)) * from.length() < 0.6)
                    return {0.9f, 0.95f, 1};
            return NOTHING;
        };
    });
}

Image scorch(int number) {
    return drawn(SCORCH_SIDE, "scorch_" + std::to_string(number), [](Random& random) {
        const double a = random.real(0, TAU), b = random.real(0, TAU), c = random.real(0, TAU);
        return [&random, a, b, c](Point from, double away) -> Colour {
            const double angle = from.angle();
            // Whole numbers of waves let the outline close where the angle jumps from PI to -PI.
            // The reach stays between 0.34 and 0.9.
            const double reach = 0.62 + 0.14 * std::sin(5 * angle + a) + 0.09 * std::sin(9 * angle + b) +
                                 0.05 * std::sin(17 * angle + c);
            if (away < reach / 2)
                return DARK;
            // The chance falls from 1 at half the reach to 0.4 at the full reach, so the edge
            // frays; a few of the outermost pixels glow. A pixel that fails here can still become
            // a speck below.
            if (away < reach && random.chance(1 - (away / reach - 0.5) * 1.2))
                return away > 0.85 * reach && random.chance(0.08) ? Colour{0.5f, 0.22f, 0.07f}
                                                                  : Colour{0.11f, 0.095f, 0.08f};
            return away < reach + 0.3 && random.chance(0.1) ? Colour{0.14f, 0.12f, 0.1f} : NOTHING;
        };
    });
}

// How long and thick each style cuts, in shares of half a cell.
constexpr Size CUTS[] = {{0.92, 0.07}, {0.55, 0.16}, {0.2, 0.17}, {0.42, 0.42}};

Image cut(size_t style, size_t material) {
    const std::string name =
        std::string(retro_mark_art::CUT_STYLES[style]) + "_" + std::string(retro_mark_art::MATERIALS[material]);
    return drawn(HOLE_SIDE, name, [style, material](Random& random) {
        const double bend = random.real(-0.14, 0.14);
        return [&random, style, material, bend](Point from, double) -> Colour {
            constexpr double HALF = HOLE_SIDE / 2.0;
            const bool metal = retro_mark_art::MATERIALS[material] == "metal";
            const Colour chip = CHIPS[material];
            const double length = CUTS[style].x * HALF, thick = CUTS[style].y * HALF;
            // The middle line is a parabola: shifted by bend at the centre, at most 2.24 pixels,
            // and back at zero at both ends.
            const double along = from.x / length, across = from.y - bend * HALF * (1 - along * along);
            // The width follows an ellipse and tapers to nothing at the ends; past them the max
            // keeps the root from a negative number.
            const double width = thick * std::sqrt(std::max(0.0, 1 - along * along)), off = std::abs(across);
            if (std::abs(along) < 1 && off < 0.62 * width)
                return metal ? Colour{0.2f, 0.2f, 0.2f} : DARK;
            if (std::abs(along) < 1 && off < width + 1) {
                // One side of the rim is light throughout, the other mostly dark, which makes the
                // cut look deep.
                if (across < 0 || random.chance(0.4))
                    return metal ? Colour{0.92f, 0.92f, 0.88f} : chip.lightened(0.28f);
                return chip.darkened(0.42f);
            }
            const bool blunt = retro_mark_art::CUT_STYLES[style] == "blunt";
            // The sine crosses zero eight times in a turn, which gives eight thin rays around the
            // dent; bend turns them.
            if (blunt && from.length() > length && from.length() < 0.9 * HALF &&
                std::abs(std::sin(4 * from.angle() + 40 * bend)) < 0.09)
                return chip.darkened(0.5f);
            if (std::abs(along) < 1.3 && off < width + 0.3 * HALF && random.chance(0.05))
                return random.chance(0.6) ? chip.lightened(0.15f) : chip.darkened(0.35f);
            return NOTHING;
        };
    });
}

// What an artist drew, or what the program draws.
Image decal(const std::string& name, int side, const std::function<Image()>& otherwise) {
    const std::string path = "Data/Art/Retro/textures/decals/" + name + ".png";
    const Image own = Picture::exists(path) ? Image::load(path) : Image();
    // Brought to the cell's size, since the sheet copies cells side by side without scaling.
    return own.empty() ? otherwise() : own.resized_hard(side, side);
}

Picture sheet(int columns, int rows, int side, const std::function<Image(int cell)>& cell) {
    Image all(columns * side, rows * side);
    // Row by row: with four columns of 32 pixels, cell 6 goes to column 2 of row 1, at 64, 32.
    for (int i = 0; i < columns * rows; i++)
        all.copy(cell(i), i % columns * side, i / columns * side);
    return Picture(all);
}

}

int retro_mark_art::material(std::string_view surface) {
    const auto known = std::ranges::find(MATERIALS, surface);
    return known == MATERIALS.end() ? 0 : static_cast<int>(known - MATERIALS.begin());
}

const Picture& retro_mark_art::holes() {
    // Four by two must equal the number of materials, as the cell number is used as an index into
    // them.
    static const Picture all = sheet(4, 2, HOLE_SIDE, [](int i) {
        return decal("bullet_" + std::string(MATERIALS[static_cast<size_t>(i)]), HOLE_SIDE, [i] { return hole(i); });
    });
    return all;
}

const Picture& retro_mark_art::scorches() {
    static const Picture all = sheet(2, 2, SCORCH_SIDE, [](int i) {
        return decal("scorch_" + std::to_string(i), SCORCH_SIDE, [i] { return scorch(i); });
    });
    return all;
}

const Picture& retro_mark_art::cuts() {
    static const Picture all = sheet(8, 4, HOLE_SIDE, [](int i) {
        // Cell 19 is style 2 on material 3, a stab in metal; retro_marks::swing counts the same
        // way.
        return cut(static_cast<size_t>(i) / MATERIALS.size(), static_cast<size_t>(i) % MATERIALS.size());
    });
    return all;
}
