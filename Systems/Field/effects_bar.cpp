/*
 * Keeps a list of timed effects and draws it as centred lines of tiles that count down. The
 * profile brings the server's effects and add_client those noticed here; both go through _set,
 * which finds an effect by its id or makes it. Between profiles tick carries _now forward and
 * drops what has run out. A change of the list passes through _refresh, since the number of lines
 * decides the height. Measuring and drawing share _lines, so both break the tiles at the same
 * places for the same width.
 */
#include "Systems/Field/effects_bar.h"

#include <array>

#include "Data/Models/server_time.h"
#include "Data/Models/survival_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Systems/Field/field_icons.h"
#include "Systems/Field/hud_look.h"
#include "Systems/UI/kit_style.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/text_scale.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Decides only the colours: an effect whose id is not here is drawn as a good one.
constexpr std::array<std::string_view, 5> DEBUFFS = {"intoxicated", "pain", "delirium", "tachycardia", "concussion"};
constexpr std::string_view CONCUSSION = "concussion";
constexpr double POINTS = 24, LINE = 23, COLUMN_GAP = 14;
// Below the tile: two lines of text and a gap.
constexpr double TILE_GAP = 6;
// A new effect shows itself; one that is about to end blinks.
constexpr double POP_SECONDS = 0.35, GLOW_SECONDS = 0.6, BLINK_SECONDS = 5, BLINK = 0.25;
constexpr Colour BAD = rgb(0xd4503f), GOOD = rgb(0x79a45a);
constexpr Colour BAD_TEXT = rgb(0xffa28c);

// As large as the player wants his letters. On a phone larger ones would lie over one another.
double growth() {
    return safe_layout::phone() ? 1 : text_scale::factor();
}

double points() {
    return POINTS * growth();
}

double line() {
    return LINE * growth();
}

// With growth 1 this is 2 * 23 + 6 = 52 below each tile.
double under_tile() {
    return 2 * line() + TILE_GAP;
}

}

effects_bar::effects_bar() {
    set_name("EffectsBar");
    set_pointer(Pointer::ignores);
    set_visible(false);
}

std::string effects_bar::time_left(double seconds) {
    const int64_t whole = countdown_seconds(seconds);
    return whole < 60 ? worded("%d с", whole) : worded("%d:%02d", whole / 60, whole % 60);
}

// An id has one tile at most. Name, picture and the client mark are settled when it is first
// added; later calls move only its end and, if that counts as a renewal, its birth.
void effects_bar::_set(std::string_view id, double ends, bool client) {
    auto found = std::ranges::find(_effects, id, &Effect::id);
    const bool known = found != _effects.end();
    if (!known) {
        const Value& rule = survival_model::definitions()["effects"][id];
        const std::string icon = rule["icon"].text();
        _effects.push_back({.id = std::string(id),
                            .name = id == CONCUSSION ? "Контузия" : rule["name"].text(id),
                            .icon = id == CONCUSSION                         ? hud_icon(id)
                                    : !icon.empty() && Picture::exists(icon) ? Picture::load(icon)
                                                                             : Picture(),
                            .debuff = std::ranges::find(DEBUFFS, id) != DEBUFFS.end(),
                            .client = client});
        found = _effects.end() - 1;
    }
    constexpr double LONGER = 0.5;
    // Small shifts of the end are no renewal: from 100 to 100.4 the tile stays calm, from 100 to
    // 101 it pops and glows again.
    if (!known || ends > found->ends + LONGER)
        found->born = Clock::now();
    found->ends = ends;
    found->listed = true;
}

void effects_bar::update_profile(const Value& profile, double now) {
    _now = now;
    // Mark and sweep: the server's effects lose their mark here and get it back only if the
    // profile still names them. Client effects keep theirs, as the profile may know nothing of
    // them; tick ends them.
    for (Effect& effect : _effects)
        effect.listed = effect.client;
    for (const Value& effect : profile["needs"]["effects"].items())
        if (effect["expires_at"].real() > now)
            _set(effect["id"].view(), effect["expires_at"].real(), false);
    std::erase_if(_effects, [](const Effect& effect) { return !effect.listed; });
    _refresh();
}

void effects_bar::add_client(std::string_view id, double seconds) {
    if (id != CONCUSSION)
        return;
    // Counts from the server time last known, so _now has to be set by a profile before this end
    // means anything.
    _set(id, _now + seconds, true);
    _refresh();
}

void effects_bar::tick(double seconds) {
    _now += seconds;
    // A removal changes the layout and needs the full refresh; otherwise a redraw is enough for
    // the countdown and the blinking.
    if (std::erase_if(_effects, [this](const Effect& effect) { return effect.ends <= _now; }) > 0)
        _refresh();
    else if (visible())
        redraw();
}

void effects_bar::_refresh() {
    set_visible(!_effects.empty());
    // More tiles may need another line.
    relayout();
    redraw();
}

// A larger bar has larger tiles.
double effects_bar::_side() const {
    // A least height of 80 gives tiles of 44.8; below about 64 and above 100 the limits hold.
    return std::clamp(0.56 * least().y, 36.0, 56.0);
}

double effects_bar::_column(const Effect& effect) const {
    return std::max(_side(), hud_look::width(effect.name, points())) + COLUMN_GAP;
}

// Fills each line until the next column would not fit. At width 200 three columns of 90 make a
// line of two (180) and a line of one, as 270 is too wide.
std::vector<effects_bar::Line> effects_bar::_lines(double width) const {
    std::vector<Line> lines;
    for (size_t i = 0; i < _effects.size(); i++) {
        const double column = _column(_effects[i]);
        // The check for no lines gives the first tile a line even if it is wider than the bar.
        if (lines.empty() || lines.back().width + column > width)
            lines.push_back({i, 0, 0});
        lines.back().count++;
        lines.back().width += column;
    }
    return lines;
}

double effects_bar::least_height(double width) {
    // No effects give 0. Two lines with tiles of 44.8 and growth 1 need 2 * (44.8 + 52) = 193.6.
    return static_cast<double>(_lines(width).size()) * (_side() + under_tile());
}

void effects_bar::draw(Canvas& canvas) {
    const double side = _side();
    double top = 0;
    for (const Line& line : _lines(size().x)) {
        double left = (size().x - line.width) / 2;
        for (size_t i = line.first; i < line.first + line.count; i++) {
            const double column = _column(_effects[i]);
            _draw_tile(canvas, _effects[i], {left + column / 2, top + side / 2});
            left += column;
        }
        top += side + under_tile();
    }
}

void effects_bar::_draw_tile(Canvas& canvas, const Effect& effect, Point middle) const {
    // Two clocks: the age runs on this device's clock, the time left on the server's. They must
    // not be mixed.
    const double age = Clock::now() - effect.born, left = effect.ends - _now, side = _side();
    // Dark and bright take turns every quarter of a second: 4.6 left gives 18, even and dark; 4.9
    // gives 19, bright.
    const bool dark = left < BLINK_SECONDS && static_cast<int64_t>(left / BLINK) % 2 == 0;
    // Starts a quarter larger and shrinks to its size within 0.35 seconds. The texts below are
    // placed by the plain side, so they stay still meanwhile.
    const double grown = side * (1 + 0.25 * std::clamp(1 - age / POP_SECONDS, 0.0, 1.0));
    const Rect tile{middle - Size{grown, grown} / 2, {grown, grown}};
    if (age < GLOW_SECONDS)
        canvas.box(tile.grown(4),
                   {.fill = rgb(0xffe6a0, static_cast<float>(0.5 * (1 - age / GLOW_SECONDS))), .radius = 4});
    if (!kit_style::draw(canvas, tile, "slot_occupied",
                         effect.debuff ? Colour{1.5f, 0.8f, 0.75f, 0.8f} : Colour{1, 1, 1, 0.8f}))
        canvas.rect(tile, rgb(0x141613, 0.8f));
    canvas.outline(tile, (effect.debuff ? BAD : GOOD).darkened(dark ? 0.5f : 0), 2);
    if (effect.icon) {
        canvas.set_material(even_pixels());
        canvas.picture(effect.icon, tile.grown(-0.16 * grown), {.tint = {1, 1, 1, dark ? 0.55f : 1}});
        // Taken back at once, or the texts below would be drawn with the picture's material too.
        canvas.set_material({});
    }
    const auto write = [&](const std::string& text, double below, const Colour& colour) {
        hud_look::write(canvas, {middle.x - hud_look::width(text, points()) / 2, middle.y + side / 2 + below}, text,
                        points(), colour);
    };
    write(effect.name, line(), effect.debuff ? BAD_TEXT : FieldTheme::TEXT);
    write(time_left(left), 2 * line(), effect.debuff ? BAD_TEXT : FieldTheme::GOLD);
}
