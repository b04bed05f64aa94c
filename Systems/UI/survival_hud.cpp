#include "Systems/UI/survival_hud.h"

#include <cmath>

#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Systems/UI/kit_style.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/ui_theme.h"

namespace {

enum { HEALTH, STAMINA, HUNGER, THIRST };
constexpr const char* KEYS[] = {"health", "stamina", "hunger", "thirst"};
constexpr Colour FRESH{0.95f, 0.8f, 0.36f};
constexpr Colour EXHAUSTED{0.92f, 0.36f, 0.3f};
constexpr Colour GAINED{0.55f, 1, 0.5f};
// Seconds that a gain is seen.
constexpr double GAIN_TIME = 2.2;
// Percent that nobody sees.
constexpr double UNSEEN = 0.05;

const Picture& icon(size_t reading) {
    static const auto load = [](const char* key) {
        const std::string path = worded("Data/Art/Retro/ui/hud/vital_%s.png", key);
        return Picture::exists(path) ? Picture::load(path) : FieldTheme::icon(key);
    };
    static const std::array<Picture, 4> icons = {load(KEYS[0]), load(KEYS[1]), load(KEYS[2]), load(KEYS[3])};
    return icons[reading];
}

}

survival_hud::survival_hud() {
    set_name("SurvivalHUD");
    set_pointer(Pointer::ignores);
}

void survival_hud::update_profile(const Value& profile) {
    const Value &stats = profile["stats"], &needs = profile["needs"];
    const double most[] = {std::max(1.0, stats["health"].real(100)), std::max(1.0, stats["stamina"].real(100)), 100,
                           100};
    const double amounts[] = {profile["health"].real(0), profile["stamina"].real(100), needs["hunger"].real(100),
                              needs["thirst"].real(100)};
    for (size_t i = 0; i < _readings.size(); i++) {
        Reading& reading = _readings[i];
        const int64_t gain = rounded(amounts[i] - reading.amount);
        if (_knows_player && i != STAMINA && gain >= 2)
            _gains.push_back({i, gain});
        reading.amount = amounts[i];
        // Who fights below his level, beside others, has as much as he can lose there.
        const Value& here = profile["combat_sync"];
        const bool is_levelled = i == HEALTH && !here.empty();
        reading.most = is_levelled ? here["max_health"].real() : most[i];
        reading.target =
            std::clamp(100 * (is_levelled ? here["health"].real() : amounts[i]) / reading.most, 0.0, 100.0);
        if (!_knows_player)
            reading.shown = reading.target;
    }
    _knows_player = true;
    set_updating(true);
    redraw();
}

void survival_hud::set_stamina(double percent) {
    percent = std::clamp(percent, 0.0, 100.0);
    if (std::abs(percent - _readings[STAMINA].target) < UNSEEN)
        return;
    _readings[STAMINA].target = percent;
    set_updating(true);
}

Colour survival_hud::value_color(double percent) {
    constexpr float GREEN = 0.33f, SATURATION = 0.62f, VALUE = 0.91f;
    // Of the way from red over yellow to green.
    const float hue = 6 * GREEN * static_cast<float>(std::clamp(percent / 100, 0.0, 1.0));
    const auto part = [](float full) { return VALUE * (1 - SATURATION + SATURATION * std::clamp(full, 0.0f, 1.0f)); };
    return {part(2 - hue), part(hue), part(0)};
}

void survival_hud::update(double seconds) {
    double away = 0;
    for (Reading& reading : _readings) {
        reading.shown = mix(reading.shown, reading.target, approach(14, seconds));
        away = std::max(away, std::abs(reading.shown - reading.target));
    }
    for (Gain& gain : _gains)
        gain.age += seconds / GAIN_TIME;
    std::erase_if(_gains, [](const Gain& gain) { return gain.age >= 1; });
    if (away < UNSEEN)
        for (Reading& reading : _readings)
            reading.shown = reading.target;
    set_updating(away >= UNSEEN || !_gains.empty());
    redraw();
}

void survival_hud::draw(Canvas& canvas) {
    static const Box GROUND{.fill = rgb(0, 0.16f), .radius = 12, .shadow = rgb(0, 0.55f), .shadow_size = 12};
    if (!kit_style::draw(canvas, inside(), "panel_inset", {1, 1, 1, 0.74f}))
        canvas.box(inside(), GROUND);
    const double scale = std::min(size().x / DESIGN.x, size().y / DESIGN.y), width = size().x / 4 - scale;
    // "57/120" in the largest letters that leave room for "120/120" everywhere, or "57" alone.
    const auto fits = [&](int points) {
        return std::ranges::all_of(_readings, [&](const Reading& reading) {
            const std::string widest = worded("%d/%d", reading.most, reading.most);
            return FieldTheme::text_width(FieldTheme::BODY_FONT, widest, points) <= width - 31 * scale;
        });
    };
    int points = FieldTheme::font_size(static_cast<int>(rounded(28 * scale)));
    while (points > FieldTheme::TIERS[0] && !fits(points))
        points = FieldTheme::shifted_size(points, -1);
    const bool tells_most = fits(points);
    const Font& font = FieldTheme::tier_font(points);
    const double baseline = (size().y + font.ascent(points) - font.descent(points)) / 2;
    for (size_t i = 0; i < _readings.size(); i++) {
        const Reading& reading = _readings[i];
        const double left = static_cast<double>(i) * width, side = 22 * scale;
        canvas.set_material(even_pixels());
        canvas.picture(icon(i), {left + 5 * scale, (size().y - side) / 2, side, side});
        canvas.set_material({});

        std::string text = worded("%d", std::ceil(reading.shown * reading.most / 100 - 0.001));
        if (tells_most)
            text += worded("/%d", reading.most);
        const Colour color =
            i == STAMINA ? EXHAUSTED.mixed(FRESH, static_cast<float>(reading.shown / 100)) : value_color(reading.shown);
        FieldTheme::draw_text(canvas, font, {left + 29 * scale, baseline}, text, Align::left, 0, points, color);
    }
    for (const Gain& gain : _gains) {
        const Point place{static_cast<double>(gain.reading) * width + 36 * scale, -6 - 18 * scale * gain.age};
        FieldTheme::draw_text(canvas, font, place, worded("+%d", gain.amount), Align::left, 0, points,
                              GAINED.with_alpha(static_cast<float>(1 - gain.age * gain.age)));
    }
}
