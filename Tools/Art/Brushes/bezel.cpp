// The front of a round instrument, with a hole for its screen: worn paint, a metal ring with twelve ticks, screws and a
// lamp, lit from the upper left.
//   side    in pixels (120)
//   sides   of its outline: 4, 6, 8 …; 0 for a round one
//   turn    of the outline, in degrees;  round  how far its corners are rounded, in pixels (6)
//   across  how far the flat sides lie from the middle, as a share of half the picture (0.96)
//   hole    as such a share (0.62);  ring  how wide the metal around it is (0.15)
//   of      material of the body;  metal  material of the ring (steel)
//   lugs    [[degrees, share, pixels], …]: round ears beyond the outline
//   screws  [[degrees, share], …];  lamp  [degrees, share, colour]
//   worn    how much paint is off the edges, 0 to 1 (0.5)
#include <algorithm>
#include <cmath>

#include "Platform/Core/number.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/palette.h"
#include "Tools/Art/pencil.h"

namespace {

constexpr double SCREW = 3.6, LAMP = 4.6, BEVEL = 5;

Point polar(const Value& place, double half) {
    return Point{1, 0}.turned(place[0].real() * PI / 180) * (place[1].real() * half);
}

struct Front {
    const Value& row;
    double half;
    double hole = row["hole"].real(0.62) * half;
    double ring = hole + row["ring"].real(0.15) * half;

    // How deep a point lies within the outline; below 0 outside.
    double depth(Point p) const {
        const double across = row["across"].real(0.96) * half, round = row["round"].real(6);
        double inside = across - p.length();
        if (const int64_t sides = row["sides"].whole(); sides > 2) {
            const double wedge = TAU / static_cast<double>(sides);
            const double angle = p.angle() - row["turn"].real() * PI / 180;
            const double off = angle - std::round(angle / wedge) * wedge;
            const Point turned = Point{std::cos(off), std::abs(std::sin(off))} * p.length();
            const double apothem = across - round, corner = apothem * std::tan(wedge / 2);
            const Point beyond{turned.x - apothem, std::max(0.0, turned.y - corner)};
            inside =
                round - (beyond.x > 0 || beyond.y > 0 ? Point{std::max(0.0, beyond.x), beyond.y}.length() : beyond.x);
        }
        for (const Value& lug : row["lugs"].items())
            inside = std::max(inside, lug[2].real() - (p - polar(lug, half)).length());
        return inside;
    }
    double height(Point p) const {
        const double away = p.length();
        if (away < ring)
            return 4 + 4.5 * std::sin(PI * std::clamp((away - hole) / (ring - hole), 0.0, 1.0));
        for (const Value& screw : row["screws"].items())
            if (const double off = (p - polar(screw, half)).length(); off < SCREW)
                return 6 + std::sqrt(SCREW * SCREW - off * off) * 0.7;
        // The ring lies in a groove, and a seam runs along the edge.
        const double deep = depth(p), groove = std::clamp((away - ring) / 3, 0.0, 1.0);
        return std::min(deep, BEVEL) * groove + 2 - (std::abs(deep - BEVEL - 3) < 0.6 ? 1 : 0);
    }
    // How much light from the upper left a point gets, 0 to 1.
    double light(Point p) const {
        const double across = height(p + Point{0.7, 0}) - height(p - Point{0.7, 0});
        const double down = height(p + Point{0, 0.7}) - height(p - Point{0, 0.7});
        return std::clamp(0.5 + 0.15 * across + 0.2 * down, 0.0, 1.0);
    }
};

Pixel lamp_pixel(const Colour& colour, Point off) {
    const double away = off.length() / LAMP;
    if (away > 0.8)
        return OUTLINE;
    const double gleam = (off - Point{-1.2, -1.4}).length();
    return pixel(gleam < 1.2 ? colour.lightened(0.75f) : away < 0.45 ? colour.lightened(0.2f) : colour.darkened(0.3f));
}

Image paint_bezel(const Value& row, Materials& materials) {
    constexpr double TONES = 7;
    const int side = static_cast<int>(row["side"].whole(120));
    const Front front{row, side / 2.0};
    const Ramp &paint = ramp(row["of"].view(), materials), &metal = ramp(row["metal"].text("steel"), materials);
    const Patches stains{9, 9, side / 9 + 1, side / 9 + 1, 5};
    const Point lamp = polar(row["lamp"], front.half);
    const Colour glow = Colour::from_hex(row["lamp"][2].text("ffffff"));
    Image picture(side, side);
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++) {
            const Point p{x + 0.5 - front.half, y + 0.5 - front.half};
            const double away = p.length(), deep = front.depth(p);
            if (away < front.hole || deep <= 0)
                continue;
            if ((p - lamp).length() < LAMP) {
                picture.set(x, y, lamp_pixel(glow, p - lamp));
                continue;
            }
            const auto on = [&](const Value& screw) { return (p - polar(screw, front.half)).length() < SCREW; };
            const bool is_screw = std::ranges::any_of(row["screws"].items(), on);
            const double stain = stains.at(x, y), chip = stain * 0.6 + speck(x, y, 3) * 0.4;
            const bool is_bare = deep < BEVEL && chip > 1 - 0.55 * row["worn"].real(0.5);
            const bool is_metal = away < front.ring || is_screw || is_bare;
            double light = front.light(p) + (stain - 0.5) * (is_metal ? 0.1 : 0.24);
            const double step = std::remainder(p.angle(), TAU / 12) * away;
            const double along = (away - front.hole) / (front.ring - front.hole);
            if (along > 0.3 && along < 0.78 && std::abs(step) < 0.9)
                light = 0.05;
            if (is_screw && std::ranges::any_of(row["screws"].items(), [&](const Value& screw) {
                    return std::abs((p - polar(screw, front.half)).dot(Point{0.8, 0.6})) < 0.7 && on(screw);
                }))
                light = 0.08;
            const double tone = std::round(std::clamp(light, 0.0, 1.0) * (TONES - 1)) / (TONES - 1);
            picture.set(x, y, (is_metal ? metal : paint).tone(tone));
        }
    pencil::rim(picture, OUTLINE);
    return picture;
}

const Brush bezel("bezel", paint_bezel);

}
