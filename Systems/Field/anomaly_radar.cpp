/*
 * Draws a round detector scope and, under it, the readings of radiation and psyche. update_state()
 * stores what the profile says and notices a new scan; between profiles update() runs the clocks
 * on, so that the sweep and the fading stay smooth. draw() lays out the scope from the size of the
 * control and paints from back to front: shadow, screen, grid, sweep, blip, bezel. The helpers
 * share that layout and the design looked up by style.
 */
#include "Systems/Field/anomaly_radar.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/points.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Systems/Field/field_sounds.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Field units from the middle of the screen to its edge.
constexpr double RANGE = 1500;
constexpr int LETTERS = 16;
// Seconds for which a ring spreads from a new reading.
constexpr double PING = 0.7;
// A reading never fades quite away.
constexpr double FAINTEST = 0.25;

enum class Grid { rings, dial, square, hex };

struct Design {
    std::string_view style;
    Colour screen, ink, dim;
    Grid grid = Grid::rings;
    bool sweeps = true;
    Colour accent;
};
// The first one also serves for an unknown style, so its place matters.
constexpr Design DESIGNS[] = {
    {"signal", rgb(0x051108), rgb(0x6cff8a), rgb(0x1d5a2a), Grid::rings, true, rgb(0x6cff8a)},
    {"proton", rgb(0x120b03), rgb(0xffb54d), rgb(0x5a3a12), Grid::dial, false, rgb(0xffb54d)},
    {"vector", rgb(0x030d17), rgb(0x66ceff), rgb(0x16405c), Grid::square, true, rgb(0x66ceff)},
    {"peleng", rgb(0x130803), rgb(0xff8c3a), rgb(0x5c2a10), Grid::rings, true, rgb(0xff8c3a)},
    {"svarog", rgb(0x080514), rgb(0x86f3ff), rgb(0x3a2a6a), Grid::hex, true, rgb(0xc47dff)},
};

const Design& design_of(std::string_view style) {
    const auto known = std::ranges::find(DESIGNS, style, &Design::style);
    return known == std::end(DESIGNS) ? DESIGNS[0] : *known;
}

// A missing one is remembered, too.
const Picture& bezel(const std::string& style) {
    static std::map<std::string, Picture> known;
    // Only the first request for a style looks for the file, since draw() asks in every frame.
    // Entries of a std::map don't move, so a reference given out stays good when another style is
    // added.
    const auto [found, is_new] = known.try_emplace(style);
    const std::string path = worded("Data/Art/Anomaly/Radar/%s.png", style);
    if (is_new && Picture::exists(path))
        found->second = Picture::load(path);
    return found->second;
}

// Degrees run clockwise from the right, as y grows downwards: 90 is the bottom.
Point on_rim(double degrees, double radius) {
    return Point{radius, 0}.turned(degrees * PI / 180);
}

// The text is centred on the point: half its width to the left, and the baseline 0.35 of the
// letter size below.
void caption(Canvas& canvas, Point at, std::string_view text, const Colour& colour) {
    const Font& font = FieldTheme::tier_font(LETTERS);
    const int points = FieldTheme::font_size(LETTERS);
    const double width = FieldTheme::text_width(font, text, points);
    FieldTheme::draw_text(canvas, font, at + Point{-width / 2, 0.35 * points}, text, Align::left, 0, points, colour);
}

void hexagon(Canvas& canvas, Point middle, double radius, const Colour& colour) {
    std::array<Point, 6> corners;
    // Starting at 30 degrees puts a corner at the top and one at the bottom, in line with the
    // spokes that _draw_grid() adds.
    for (size_t i = 0; i < corners.size(); i++)
        corners[i] = middle + on_rim(30 + 60 * static_cast<double>(i), radius);
    canvas.lines(corners, colour, 1, true);
}

}

anomaly_radar::anomaly_radar() {
    set_name("AnomalyRadar");
    set_pointer(Pointer::ignores);
    set_updating(true);
}

void anomaly_radar::update_state(const Value& profile, double now, Point player) {
    const Value detector = anomaly_model::detector(profile);
    _equipped = !detector.empty();
    _style = detector["style"].text("signal");
    // Several shares are divided by the period, so it is kept from reaching 0.
    _period = std::max(0.5, detector["scan_seconds"].real(8));
    const Value& scan = profile["anomaly"]["scan"];
    // A profile may bring the same scan again; only another slot or seq counts as new. This has to
    // be compared before _scan is overwritten below, or the ping would never start.
    const bool is_new =
        !scan.empty() && (_scan.empty() || scan["slot"] != _scan["slot"] || scan["seq"] != _scan["seq"]);
    if (is_new) {
        // The reading turns fresh even when the radar can't be seen or no detector is worn; only
        // the sound is left out then.
        _ping = 0;
        if (visible_in_tree() && _equipped)
            field_sounds::play("radar_" + _style, scan.has("center") ? -10 : -18);
    }
    _scan = scan.is_record() ? scan : Value::record();
    _player = player;
    // Replaces the clock that update() ran on by itself, so errors between profiles don't add up.
    _now = now;
    _radiation = profile["radiation"].real();
    _dose = profile["anomaly"]["dose"].real();
    _psyche = profile["needs"]["psyche"].real();
}

void anomaly_radar::update(double seconds) {
    if (!visible_in_tree())
        return;
    _ping += seconds;
    _now += seconds;
    redraw();
}

void anomaly_radar::draw(Canvas& canvas) {
    // The scope takes at most 0.82 of the height, which leaves room for the dosimeter. At 200 by
    // 250 the side is 200, the outer radius 100 and the screen's radius 62.
    const double side = std::min(size().x, 0.82 * size().y);
    const Scope scope{{size().x / 2, side / 2}, side / 2, 0.62 * side / 2};
    const Design& its = design_of(_style);
    const Picture& device = bezel(_style);
    const Size half{scope.outer, scope.outer};
    // The device's own picture, tinted black and shifted a little, makes its shadow; without one a
    // plain disc does.
    if (_equipped && device)
        canvas.picture(device, {scope.middle - half + Point{3, 4}, half * 2}, {.tint = rgb(0, 0.45f), .hard = true});
    else
        canvas.disc(scope.middle, 0.98 * scope.outer, rgb(0, 0.55f));
    canvas.disc(scope.middle, scope.radius, _equipped ? its.screen : Colour{0.05f, 0.05f, 0.05f});
    if (_equipped) {
        // Discs from the full radius down to 0.4 of it lie over each other, so the glow gathers in
        // the middle although the smaller ones are fainter.
        for (int i = 0; i < 6; i++)
            canvas.disc(scope.middle, scope.radius * (1 - 0.12 * i),
                        its.ink.with_alpha(0.018f * static_cast<float>(6 - i)));
        _draw_grid(canvas, scope);
        if (its.sweeps)
            _draw_sweep(canvas, scope);
        _draw_blip(canvas, scope);
        canvas.disc(scope.middle, 3.2, its.ink);
        canvas.ring(scope.middle, 6.5, its.ink.with_alpha(0.6f), 1.2);
        // The little map's mark of north: that one turns with the player, this scope doesn't.
        const Point rim = scope.middle - Point{0, scope.radius - 9};
        const Point north[] = {rim - Point{0, 6}, rim + Point{5, 4}, rim + Point{-5, 4}};
        canvas.polygon(north, rgb(0xd9483b));
        // The share of the period still to wait. With a period of 8 and the next scan in 2 s it is
        // 0.25, so the arc covers three quarters of the rim, clockwise from the top. Without
        // next_at the arc is full.
        const double left = std::clamp((_scan["next_at"].real(_now) - _now) / _period, 0.0, 1.0);
        canvas.arc(scope.middle, scope.radius - 3, -PI / 2, -PI / 2 + (1 - left) * TAU, its.ink.with_alpha(0.55f), 2);
    } else {
        const Colour pale{0.7f, 0.7f, 0.66f, 0.8f};
        caption(canvas, scope.middle - Point{0, 11}, "ДЕТЕКТОР", pale);
        caption(canvas, scope.middle + Point{0, 15}, "НЕ НАДЕТ", pale);
    }
    // Comes after the screen, so that the frame lies over whatever reaches the rim.
    _draw_bezel(canvas, scope);
    _draw_dosimeter(canvas, side + 2);
}

void anomaly_radar::_draw_grid(Canvas& canvas, const Scope& scope) const {
    const Design& its = design_of(_style);
    const double r = scope.radius;
    const Point c = scope.middle;
    if (its.grid == Grid::rings) {
        for (int i = 1; i <= 3; i++)
            canvas.ring(c, r * i / 3, its.dim.with_alpha(0.9f), 1);
        canvas.line(c - Point{r, 0}, c + Point{r, 0}, its.dim.with_alpha(0.8f));
        canvas.line(c - Point{0, r}, c + Point{0, r}, its.dim.with_alpha(0.8f));
    } else if (its.grid == Grid::dial) {
        for (int i = 0; i < 36; i++) {
            // A long stroke every 30 degrees, two short ones between.
            const bool is_long = i % 3 == 0;
            canvas.line(c + on_rim(10 * i, r * (is_long ? 0.86 : 0.92)), c + on_rim(10 * i, 0.98 * r),
                        its.ink.with_alpha(is_long ? 0.55f : 0.3f), is_long ? 1.4 : 1);
        }
        canvas.ring(c, 0.5 * r, its.dim.with_alpha(0.8f), 1);
    } else if (its.grid == Grid::square) {
        for (int i = -2; i <= 2; i++) {
            // Half the chord at this distance from the middle, so that the lines end on the
            // circle. With r = 60 and off = 40 it is about 44.7; off reaches 2/3 of r at most, so
            // the root stays real.
            const double off = i * r / 3, half = std::sqrt(r * r - off * off);
            canvas.line(c + Point{off, -half}, c + Point{off, half}, its.dim.with_alpha(0.85f));
            canvas.line(c + Point{-half, off}, c + Point{half, off}, its.dim.with_alpha(0.85f));
        }
    } else {
        for (int i = 1; i <= 3; i++)
            hexagon(canvas, c, r * i / 3, its.accent.with_alpha(0.45f));
        for (int i = 0; i < 6; i++)
            canvas.line(c, c + on_rim(30 + 60 * i, r), its.dim.with_alpha(0.6f));
    }
}

// Points up at the moment of each scan.
void anomaly_radar::_draw_sweep(Canvas& canvas, const Scope& scope) const {
    constexpr int WEDGES = 14;
    constexpr double WEDGE = 0.07;
    const Colour& ink = design_of(_style).ink;
    // Periods since the scan, of which only the fraction counts: 10 s after it with a period of 8
    // gives 1.25, a quarter turn, and the line points right. If the next scan is late, the sweep
    // just goes round again. Without a scan time it stands still, pointing up.
    const double turns = (_now - _scan["at"].real(_now)) / _period;
    const double angle = -PI / 2 + TAU * (turns - std::floor(turns));
    const auto rim = [&](double at) { return scope.middle + Point{scope.radius, 0}.turned(at); };
    // The tail lies behind the line, against its turn: 14 wedges of 0.07 make about one radian,
    // fading from 0.16 towards nothing.
    for (int i = 0; i < WEDGES; i++) {
        const Point corners[] = {scope.middle, rim(angle - WEDGE * i), rim(angle - WEDGE * (i + 1))};
        canvas.polygon(corners, ink.with_alpha(0.16f * (1 - static_cast<float>(i) / WEDGES)));
    }
    canvas.line(scope.middle, rim(angle), ink.with_alpha(0.85f), 1.5);
}

void anomaly_radar::_draw_blip(Canvas& canvas, const Scope& scope) const {
    if (_scan.empty())
        return;
    const Design& its = design_of(_style);
    if (_scan["empty"].boolean()) {
        // One line would run under the ring.
        caption(canvas, scope.middle + Point{0, 0.3 * scope.radius}, "НЕТ", its.ink.with_alpha(0.6f));
        return caption(canvas, scope.middle + Point{0, 0.3 * scope.radius + 20}, "СИГНАЛА", its.ink.with_alpha(0.6f));
    }
    // Measured from where the player is now, not from where the scan was made, so the mark shifts
    // as the player walks. RANGE units make one screen radius: at a radius of 62, 750 units are
    // 31.
    Point off = (to_point(_scan["center"], _player) - _player) * (scope.radius / RANGE);
    const double farthest = 0.9 * scope.radius;
    const bool is_beyond = off.length() > farthest;
    // Beyond 0.9 of the radius, that is 1350 units, the mark is held at that distance and only its
    // direction is true. The arrow outside it says so.
    if (is_beyond)
        off = off.direction() * farthest;
    const Point at = scope.middle + off;
    // With a period of 8 the reading would be gone after 9.2 s: at 4.6 s it is at half, and from
    // 6.9 s on it stays at FAINTEST.
    const auto fade = static_cast<float>(std::clamp(1 - _ping / (1.15 * _period), FAINTEST, 1.0));
    if (is_beyond) {
        const Point way = off.direction(), side{-way.y, way.x}, tip = scope.middle + way * (0.97 * scope.radius);
        canvas.disc(at, 5.5, its.accent.with_alpha(fade));
        canvas.disc(at, 2.6, Colour().with_alpha(fade));
        const Point arrow[] = {tip, tip - way * 12 + side * 6, tip - way * 12 - side * 6};
        canvas.polygon(arrow, its.ink.with_alpha(0.9f));
    } else {
        // The radius of the find is scaled like the distance, so the circle covers the right
        // ground.
        _draw_found(canvas, at, _scan["radius"].real() / RANGE * scope.radius, fade);
    }
    // The ring starts at 6 and grows by 0.35 of the screen's radius while it fades out.
    if (_ping < PING) {
        const double share = _ping / PING;
        canvas.ring(at, 6 + share * 0.35 * scope.radius, its.ink.with_alpha(0.8f * static_cast<float>(1 - share)), 2);
    }
}

void anomaly_radar::_draw_found(Canvas& canvas, Point at, double radius, float fade) const {
    const Design& its = design_of(_style);
    const std::string mode = _scan["mode"].text("area");
    // A scan without a mode counts as an area. A mode that is neither area nor point gets the
    // accent mark.
    if (mode == "area") {
        // A small area keeps a radius of 6, or it would shrink to a speck.
        canvas.disc(at, std::max(6.0, radius), its.ink.with_alpha(0.2f * fade));
        canvas.ring(at, std::max(6.0, radius), its.ink.with_alpha(0.75f * fade), 1.6);
    } else if (mode == "point") {
        canvas.disc(at, 4.5, its.ink.with_alpha(fade));
        canvas.ring(at, 9, its.ink.with_alpha(0.55f * fade), 1.2);
    } else {
        canvas.disc(at, 5.5, its.accent.with_alpha(fade));
        canvas.disc(at, 2.6, Colour().with_alpha(fade));
    }
}

void anomaly_radar::_draw_bezel(Canvas& canvas, const Scope& scope) const {
    const Size half{scope.outer, scope.outer};
    // The picture only goes with a worn detector; otherwise two plain rings stand for the frame.
    if (const Picture& picture = bezel(_style); _equipped && picture)
        return canvas.picture(picture, {scope.middle - half, half * 2}, {.hard = true});
    canvas.ring(scope.middle, scope.radius + 0.06 * scope.outer, {0.32f, 0.31f, 0.29f}, 0.12 * scope.outer);
    canvas.ring(scope.middle, 0.97 * scope.outer, {0.08f, 0.08f, 0.08f}, 2);
}

void anomaly_radar::_draw_dosimeter(Canvas& canvas, double top) const {
    constexpr double LEAST = 14, EDGE = 4, GAP = 16, NOTICED = 0.05;
    // Too little height below the scope: no readings at all, rather than cut ones.
    if (size().y - top < LEAST)
        return;
    const Font& font = FieldTheme::tier_font(LETTERS);
    const int points = FieldTheme::font_size(LETTERS);
    // Shifts the colour over 0 to 100: at 25 the text is a quarter of the way to its alarming
    // colour.
    const auto share = [](double value) { return static_cast<float>(std::clamp(value / 100, 0.0, 1.0)); };
    const std::string level = worded("РАД %d", cut(_radiation)), psyche = worded("ПСИ %d", rounded(_psyche));
    // A dose below NOTICED would print as +0.0, so it isn't mentioned.
    const std::string rising = _dose >= NOTICED ? level + worded(" +%.1f/с", _dose) : level;
    const double right = FieldTheme::text_width(font, psyche, points);
    // Both texts share one line. If they would come closer than GAP, the rise is dropped and the
    // level stays.
    const bool fits = FieldTheme::text_width(font, rising, points) + right + GAP + 2 * EDGE <= size().x;
    const double baseline = top + points + 2;
    FieldTheme::draw_outlined(canvas, font, {EDGE, baseline}, fits ? rising : level, points,
                              rgb(0x7ee36a).mixed(rgb(0xff4b3a), share(_radiation)), 4, rgb(0, 0.8f));
    FieldTheme::draw_outlined(canvas, font, {size().x - EDGE - right, baseline}, psyche, points,
                              rgb(0x9fb3ff).mixed(rgb(0xd65cff), share(_psyche)), 4, rgb(0, 0.8f));
}
