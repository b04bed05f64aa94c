/*
 * Measures a rider's speed from how far the character moves between frames, and draws it on a dial
 * with the fuel below. update() compares the current point with the last one, smooths the result
 * and asks for a redraw. draw() reads the worn vehicle from the profile afresh, so a change of
 * vehicle shows at once, and paints nothing when none is worn. The scale's end, the needle and the
 * ticks share one value from top(), which keeps them in step.
 */
#include "Systems/Retro/Hands/retro_speedometer.h"

#include "Data/Models/geometry.h"
#include "Data/Models/transport_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/visibility.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr double DEGREES = M_PI / 180;
// Clockwise from the right: from the lower left over the top to the lower right.
constexpr double FROM = 135 * DEGREES, SWEEP = 270 * DEGREES;
// Lies across the bottom, where the speed scale has its gap: 30 degrees is the full end on the
// right, 150 the empty end on the left.
constexpr double FUEL_FROM = 30 * DEGREES, FUEL_SWEEP = 120 * DEGREES;
// Metres a second in kilometres an hour.
constexpr double HOURLY = 3.6;

Point on(Point center, double angle, double radius) {
    return center + Point{radius, 0}.turned(angle);
}

void write_centred(Canvas& canvas, Point at, std::string_view text, const Colour& colour) {
    const Font& font = FieldTheme::BODY_FONT;
    FieldTheme::draw_text(canvas, font, at + Point{-FieldTheme::text_width(font, text, 24) / 2, 8}, text, Align::left,
                          0, 24, colour);
}

}

double retro_speedometer::top(const Value& rules) {
    const Value& movement = geometry::rules();
    const double running =
        movement["speed"].real(180) * movement["running_multiplier"].real(1) * geometry::meters_per_pixel() * HOURLY;
    // Leaves 30 % beyond the expected speed and rounds up to a multiple of 10, which the ticks
    // rely on. Running at 20 km/h with a multiplier of 1.6 gives 41.6, so the scale ends at 50.
    return std::max(20.0, std::ceil(running * rules["speed_multiplier"].real(1.6) * 1.3 / 10) * 10);
}

void retro_speedometer::assemble() {
    set_pointer(Pointer::ignores);
    set_updating(true);
}

void retro_speedometer::update(double seconds) {
    // Forgetting the last point keeps a way covered while hidden from counting as one frame's
    // movement. It also keeps a frame of no length out of the division below.
    if (!visible_in_tree() || !state || seconds <= 0) {
        _last.reset();
        return;
    }
    if (_last) {
        const double measured = state->point.distance(*_last) * geometry::meters_per_pixel() / seconds * HOURLY;
        // Takes a tenth of the difference in a frame of 1/60 second: from 0 towards 30 it shows 3,
        // then 5.7. The clamp stops a frame longer than 1/6 second from overshooting.
        _speed += (measured - _speed) * std::clamp(6 * seconds, 0.0, 1.0);
    }
    _last = state->point;
    redraw();
}

void retro_speedometer::draw(Canvas& canvas) {
    const Value profile = state ? state->profile() : Value();
    const Value& worn = profile["equipment"]["transport"];
    if (!worn.is_record())
        return;
    const Value rules = transport_model::vehicle_rules(worn);
    const Dial dial{size() / 2, std::min(size().x, size().y) / 2 - 2};
    const double end = top(rules);
    _draw_scale(canvas, dial, end);
    // Half of the scale puts the needle at 270 degrees, straight up. Beyond the end it rests
    // there, while the number below still tells the measured speed.
    const double angle = FROM + SWEEP * std::clamp(_speed / end, 0.0, 1.0);
    canvas.line(dial.center, on(dial.center, angle, dial.radius - 14), {0.95f, 0.42f, 0.18f}, 3);
    canvas.disc(dial.center, 6, {0.25f, 0.22f, 0.18f});

    const Font& font = FieldTheme::BODY_FONT;
    const std::string speed = std::to_string(std::lround(_speed));
    const double width = FieldTheme::text_width(font, speed, 30);
    // Number, gap of 8 and unit are centred as one line, so it shifts as the number gains digits.
    const Point start = dial.center - Point{(width + 8 + FieldTheme::text_width(font, "КМ/Ч", 24)) / 2, 14};
    FieldTheme::draw_text(canvas, font, start, speed, Align::left, 0, 30);
    FieldTheme::draw_text(canvas, font, start + Point{width + 8, 0}, "КМ/Ч", Align::left, 0, 24, FieldTheme::MUTED);
    if (transport_model::needs_fuel(rules))
        _draw_fuel(canvas, dial, worn["fuel_liters"].real(), rules["tank_liters"].real(80));
}

void retro_speedometer::_draw_scale(Canvas& canvas, const Dial& dial, double top) const {
    canvas.disc(dial.center, dial.radius, {0.07f, 0.07f, 0.06f, 0.92f});
    canvas.ring(dial.center, dial.radius, FieldTheme::GOLD, 3);
    canvas.arc(dial.center, dial.radius - 5, FROM, FROM + SWEEP, {0.55f, 0.5f, 0.4f}, 2);
    // The top is a multiple of 10 and at least 20, so there are at least two steps and the
    // division by them holds.
    const int steps = static_cast<int>(top / 10);
    for (int i = 0; i <= steps; i++) {
        const double angle = FROM + SWEEP * i / steps;
        const bool even = i % 2 == 0;
        canvas.line(on(dial.center, angle, dial.radius - 6), on(dial.center, angle, dial.radius - (even ? 16 : 11)),
                    FieldTheme::TEXT, even ? 2 : 1);
        // Labels stand at every 20, but not at the two ends: a scale to 50 shows 20 and 40.
        if (even && i > 0 && i < steps)
            write_centred(canvas, on(dial.center, angle, dial.radius - 36), std::to_string(i * 10), FieldTheme::MUTED);
    }
}

void retro_speedometer::_draw_fuel(Canvas& canvas, const Dial& dial, double liters, double tank) const {
    // The lower bound of 1 keeps a tank of size 0 from dividing by zero.
    const double fill = std::clamp(liters / std::max(1.0, tank), 0.0, 1.0);
    const Colour colour = fill < 0.15 ? Colour{0.9f, 0.25f, 0.18f} : Colour{0.45f, 0.85f, 0.4f};
    const Point center = dial.center + Point{0, 0.18 * dial.radius};
    const double radius = 0.52 * dial.radius, empty = FUEL_FROM + FUEL_SWEEP;
    canvas.arc(center, radius, FUEL_FROM, empty, {0.3f, 0.28f, 0.24f}, 5);
    // Grows from the empty end towards the full one: half a tank runs from 90 to 150 degrees.
    if (fill > 0)
        canvas.arc(center, radius, empty - FUEL_SWEEP * fill, empty, colour, 5);
    write_centred(canvas, on(center, empty, radius + 10), "E", FieldTheme::MUTED);
    write_centred(canvas, on(center, FUEL_FROM, radius + 10), "F", FieldTheme::MUTED);

    // 12.5 becomes "12,5", and 40.0 becomes "40,0" and then "40".
    std::string left = text::replace(worded("%.1f", liters), ".", ",");
    if (left.ends_with(",0"))
        left.resize(left.size() - 2);
    left += " Л";
    const Font& font = FieldTheme::BODY_FONT;
    const std::string can = "Data/Art/Retro/icons/fuel_can_10.png";
    // Without the icon's picture no room is kept for it, and the text is centred alone.
    const double icon = Picture::exists(can) ? 24 : 0;
    const Point start = center + Point{-(icon + FieldTheme::text_width(font, left, 24)) / 2, 0.45 * radius};
    if (icon > 0)
        canvas.picture(Picture::load(can), {start - Point{0, 16}, {20, 20}},
                       {.tint = colour.mixed({}, 0.4f), .hard = true});
    FieldTheme::draw_text(canvas, font, start + Point{icon, 0}, left, Align::left, 0, 24, colour);
}
