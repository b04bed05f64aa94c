/*
 * Shows the current level, the experience gathered and the next level over a bar. update_profile
 * turns the profile and the progression rules into a few limited numbers, and draw uses only
 * those, scaled to the size the control has.
 */
#include "Systems/Field/experience_hud.h"

#include <cmath>

#include "Data/Models/adventure_model.h"
#include "Platform/Core/format.h"
#include "Systems/Field/hud_look.h"

namespace {

// It is drawn for this size, and fits itself to any other.
constexpr Size DESIGN{330, 38};
constexpr Colour LETTERS = rgb(0xd9ccff), BAR = rgb(0x9a6cf0), TRACK = rgb(0x1c1530, 0.8f);

}

experience_hud::experience_hud() {
    set_name("ExperienceHUD");
    set_pointer(Pointer::ignores);
}

void experience_hud::update_profile(const Value& profile) {
    const Value& rules = adventure_model::rules()["progression"];
    _level = profile["level"].whole(1);
    // At least 1, because draw divides by it.
    _required = std::max<int64_t>(1, adventure_model::xp_required(_level));
    _experience = std::clamp<int64_t>(profile["xp"].whole(), 0, _required);
    // At the region's cap the bar is drawn full and words replace the numbers; at the highest
    // level of all the whole control is hidden.
    _capped = _level >= rules["region_cap"].whole();
    set_visible(_level < rules["max_level"].whole());
    redraw();
}

void experience_hud::draw(Canvas& canvas) {
    // The tighter side decides. At 330 by 38 the bar is 8 high with letters of 20; at 165 by 38
    // the scale is 0.5, which gives a bar of 4 and letters held at 11.
    const double scale = std::min(size().x / DESIGN.x, size().y / DESIGN.y), bar = std::max(4.0, 8 * scale);
    const int points = std::max(11, static_cast<int>(std::round(20 * scale)));
    // The share spreads the free width: 0 puts the text at the left, 0.5 in the middle, 1 at the
    // right.
    const auto write = [&](const std::string& text, double share) {
        const double free = size().x - hud_look::width(text, points);
        hud_look::write(canvas, {free * share, size().y - bar - 3 - 0.2 * points}, text, points, LETTERS);
    };
    write(worded("Ур. %d", _level), 0);
    write(_capped ? "Предел уровня" : worded("%d / %d", _experience, _required), 0.5);
    write(_capped ? "МАКС." : worded("Ур. %d", _level + 1), 1);

    const Rect track{0, size().y - bar, size().x, bar};
    const double share = _capped ? 1 : static_cast<double>(_experience) / static_cast<double>(_required);
    canvas.rect(track, TRACK);
    canvas.rect({track.place(), {track.width * share, bar}}, BAR);
    canvas.rect({track.place(), {track.width * share, 1}}, BAR.lightened(0.35f));
}
