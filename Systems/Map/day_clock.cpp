/*
 * Paints a dial where a sun and a moon fade into each other with the world's darkness, over a
 * caption and the word for day or night. Time enters only through set_time, which asks for a new
 * drawing once it has moved far enough from the time last painted. draw then works everything out
 * from that stored time, giving sun and moon opacities that add up to one.
 */
#include "Systems/Map/day_clock.h"

#include <vector>

#include "Data/Models/world_clock.h"
#include "Platform/Core/number.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr Point DIAL{56, 36};

Colour shade(unsigned colour, double opacity) {
    return rgb(colour, static_cast<float>(opacity));
}

void draw_sun(Canvas& canvas, double time, double opacity) {
    if (opacity <= 0)
        return;
    // The rays make one full turn in 120 units of world time: at time 30 they stand a quarter turn
    // on.
    const double turned = std::fmod(time, 120) / 120 * TAU;
    for (int i = 0; i < 12; i++) {
        const Point way = Point{1, 0}.turned(i * TAU / 12 + turned);
        canvas.line(DIAL + way * 19, DIAL + way * 24, shade(0xe6bb62, opacity), 2);
    }
    canvas.disc(DIAL, 13, shade(0x8d6034, opacity));
    canvas.disc(DIAL - Point{1, 1}, 11, shade(0xe6bb62, opacity));
    canvas.ring(DIAL, 15, shade(0xffdfa1, 0.4 * opacity));
}

void draw_moon(Canvas& canvas, double opacity) {
    if (opacity <= 0)
        return;
    std::vector<Point> crescent;
    // The outer arc, open to the right: 41 points from about 43 to 317 degrees.
    for (int i = 0; i <= 40; i++)
        crescent.push_back(DIAL + Point{20, 0}.turned(PI * (0.24 + (1.76 - 0.24) * i / 40)));
    // Back along the straight line between the horns, pushed to the left.
    const Point upper = crescent.back(), lower = crescent.front();
    for (int i = 1; i <= 30; i++) {
        // Dividing by 31 keeps the points strictly between the horns, so neither horn is entered
        // twice.
        const double share = i / 31.0;
        crescent.push_back(upper + (lower - upper) * share - Point{17 * std::sin(share * PI), 0});
    }
    canvas.polygon(crescent, shade(0xe7dab8, opacity));
    for (const Point star : {Point{75, 19}, Point{81, 34}, Point{69, 44}}) {
        canvas.line(star - Point{2, 0}, star + Point{2, 0}, shade(0xdcc9a0, opacity));
        canvas.line(star - Point{0, 3}, star + Point{0, 3}, shade(0xdcc9a0, opacity));
    }
}

}

day_clock::day_clock() {
    set_name("SectorClock");
    set_pointer(Pointer::ignores);
    set_least(SIDE, SIDE);
}

void day_clock::set_time(double at) {
    _time = at;
    // Measured from the last painting, not the last call, so small steps add up: at 0.03 a frame
    // the fourth one repaints. The negative start of _painted lets the first call through.
    if (_painted >= 0 && std::abs(at - _painted) < 0.1)
        return;
    _painted = at;
    redraw();
}

void day_clock::draw(Canvas& canvas) {
    static const Style FRAME = FieldTheme::box({0.025f, 0.035f, 0.03f, 0.82f}, rgb(0x79673f), 10, 5);
    const double night = world_clock::darkness(_time);
    FRAME->draw(canvas, inside());
    canvas.disc(DIAL + Point{0, 2}, 30, rgb(0, 0.4f));
    canvas.ring(DIAL, 29, rgb(0x806b40), 1.5);
    draw_sun(canvas, _time, 1 - night);
    draw_moon(canvas, night);
    const auto write = [&](std::string_view text, double letters, double baseline, const Colour& colour) {
        canvas.text(FieldTheme::tier_font(24), letters, {SIDE / 2, baseline}, text,
                    {.colour = colour, .align = Align::center});
    };
    write(world_clock::caption(_time), 23, 86, FieldTheme::GOLD);
    // As the sky shows it: it grows dark before the night begins, and light only when that is over.
    write(night > 0.5 || world_clock::night(_time) ? "НОЧЬ" : "ДЕНЬ", 15, 103, FieldTheme::MUTED);
}
