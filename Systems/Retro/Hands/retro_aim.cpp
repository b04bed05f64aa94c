#include "Systems/Retro/Hands/retro_aim.h"

#include <utility>

#include "Data/Models/game_data.h"
#include "Platform/Canvas/canvas.h"
#include "Platform/Core/number.h"
#include "Platform/Interface/layer.h"
#include "Platform/Space/sketch.h"
#include "Systems/Retro/Hands/retro_reticles.h"
#include "Systems/Settings/runtime_settings.h"

namespace {

constexpr double DEGREES = M_PI / 180;
// How long a blast's dullness fades at its end.
constexpr double DULL_FADE = 1.2;

Point whole(Point at) {
    return {std::floor(at.x), std::floor(at.y)};
}

}

const Value& retro_aim::scopes() {
    static const Value& parsed = game_data::parsed("scopes.json");
    return parsed;
}

std::string retro_aim::reticle_for(std::string_view item) {
    return scopes()["items"][item].text();
}

double retro_aim::aimed_fov(double base, std::string_view reticle) {
    if (reticle.empty())
        return scopes()["iron_fov"].real(58);
    const double zoom = std::max(1.0, scopes()["reticles"][reticle]["zoom"].real(3));
    return 2 * std::atan(std::tan(base * DEGREES / 2) / zoom) / DEGREES;
}

double retro_aim::mark_pixel(Size picture) {
    return Sketch::line_width(static_cast<int>(picture.y));
}

void retro_aim::assemble() {
    set_name("RetroAim");
    runtime_settings::hear(this, runtime_settings::About::crosshair, &retro_aim::refresh_preferences);
    runtime_settings::hear(this, runtime_settings::About::graphics, &retro_aim::refresh_preferences);
    fill_parent();
    set_pointer(Pointer::ignores);
    _blur = add<Layer>(1);
    _blur->set_visible(false);
    refresh_preferences();
    set_updating(true);
}

void retro_aim::refresh_preferences() {
    _style = crosshair_style::read();
    look_sensitivity = runtime_settings::setting("look_sensitivity").real();
    redraw();
}

void retro_aim::on_shot(bool firearm) {
    if (firearm)
        _squint = _flash = 1;
}

void retro_aim::concuss(double seconds) {
    _concussion = std::max(_concussion, seconds);
    _concussed_for = std::max(_concussion, 0.1);
}

double retro_aim::_dullness() const {
    return std::clamp(_concussion / std::min(_concussed_for, DULL_FADE), 0.0, 1.0);
}

void retro_aim::update(double seconds) {
    _time += seconds;
    _squint = toward(_squint, 0, 7 * seconds);
    _flash = toward(_flash, 0, 16 * seconds);
    _concussion = std::max(0.0, _concussion - seconds);
    const double dullness = _dullness();
    _blur->set_visible(std::exchange(_rehearses, false) || dullness > 0.01);
    if (_blur->visible()) {
        Material blur("retro_blur");
        blur.set("strength", dullness);
        _blur->set_filter(blur);
    }
    redraw();
}

// What is seen -------------------------------------------------------------------------------------------------------

void retro_aim::draw(Canvas& canvas) {
    const Canvas::Scope scope(canvas);
    canvas.scale(mark_pixel(size()), mark_pixel(size()));
    if (_flash > 0)
        canvas.rect(Rect{{}, _room()}, {1, 0.82f, 0.5f, static_cast<float>(0.11 * _flash)});
    if (scoped())
        _draw_scope(canvas);
    else if (crosshair_visible && aim_blend < 0.3)
        _draw_crosshair(canvas);
    if (const double strength = std::max(0.55 * _squint, 0.7 * _dullness()); strength > 0)
        _draw_vignette(canvas, strength);
    if (threat > 0)
        _draw_threat(canvas);
    if (hit_flash > 0 && !scoped())
        _draw_hit(canvas);
}

void retro_aim::_draw_crosshair(Canvas& canvas) const {
    const Point c = whole(_room() / 2);
    const Colour inner = _style.color.with_alpha(static_cast<float>(_style.alpha));
    const Colour outer{0.04f, 0.04f, 0.035f, static_cast<float>(0.75 * _style.alpha)};
    const auto mark = [&](double x, double y, double width, double height) {
        const Rect area{c.x + x, c.y + y, width, height};
        canvas.rect(area.grown(1), outer);
        canvas.rect(area, inner);
    };
    const double n = _style.size;
    if (_style.shape == "dot") {
        const double side = std::max(1.0, n), start = -std::floor(n / 2);
        return mark(start, start, side, side);
    }
    if (_style.shape == "circle") {
        std::array<Point, 32> points;
        for (size_t i = 0; i < points.size(); i++)
            points[i] = whole(c + Point{2 + 1.5 * n, 0}.turned(TAU * static_cast<double>(i) / points.size()));
        for (const Point at : points)
            canvas.rect({at.x - 1, at.y - 1, 3, 3}, outer);
        for (const Point at : points)
            canvas.rect({at.x, at.y, 1, 1}, inner);
        canvas.rect({c.x, c.y, 1, 1}, inner);
        return;
    }
    const double gap = 1 + n, arm = 1 + n;
    mark(gap + 1, 0, arm, 1);
    mark(-gap - arm, 0, arm, 1);
    mark(0, gap + 1, 1, arm);
    mark(0, -gap - arm, 1, arm);
    if (_style.shape == "cross_dot")
        mark(0, 0, 1, 1);
}

void retro_aim::_draw_scope(Canvas& canvas) const {
    const Point sway = Point{std::sin(1.7 * _time) * 1.5, std::sin(2.3 * _time)} * (0.6 + 2 * moving);
    const Point c = whole(_room() / 2 + sway);
    const double radius = std::floor(0.47 * std::min(_room().x, _room().y));
    constexpr Colour BLACK{0.01f, 0.01f, 0.01f};
    for (double y = 0; y < _room().y; y++) {
        const double up = y + 0.5 - c.y;
        const double half = std::abs(up) >= radius ? 0 : std::floor(std::sqrt(radius * radius - up * up));
        canvas.rect({0, y, c.x - half, 1}, BLACK);
        canvas.rect({c.x + half, y, _room().x - c.x - half, 1}, BLACK);
    }
    for (int ring = 1; ring <= 4; ring++)
        canvas.ring(c, radius - ring + 0.5, {0, 0, 0, static_cast<float>(0.39 - 0.07 * ring)}, 1);
    retro_reticles::draw(canvas, reticle, c, radius);
}

void retro_aim::_draw_vignette(Canvas& canvas, double strength) const {
    constexpr int BANDS = 6;
    const double reach = 0.22 * std::min(_room().x, _room().y);
    for (int i = 0; i < BANDS; i++) {
        // Each reaches to the next: a gap would be a pale frame.
        const double share = static_cast<double>(i) / BANDS, inset = std::floor(reach * share);
        const double thick = std::floor(reach * (i + 1) / BANDS) - inset;
        const Colour shade{0, 0, 0, static_cast<float>(strength * (1 - share) * 0.45)};
        const Rect frame = Rect{{}, _room()}.grown(-inset);
        canvas.rect({frame.x, frame.y, frame.width, thick}, shade);
        canvas.rect({frame.x, frame.bottom() - thick, frame.width, thick}, shade);
        canvas.rect({frame.x, frame.y + thick, thick, frame.height - 2 * thick}, shade);
        canvas.rect({frame.right() - thick, frame.y + thick, thick, frame.height - 2 * thick}, shade);
    }
}

// The ground that will be struck lies below the picture: its glow rises over the lower edge.
void retro_aim::_draw_threat(Canvas& canvas) const {
    constexpr int BANDS = 5;
    const double band = std::max(1.0, std::floor(0.1 * threat * _room().y / BANDS));
    for (int i = 0; i < BANDS; i++) {
        const double strength = 0.6 * threat * (BANDS - i) / BANDS;
        canvas.rect({0, _room().y - (i + 1) * band, _room().x, band}, {1, 0.28f, 0.1f, static_cast<float>(strength)});
    }
}

void retro_aim::_draw_hit(Canvas& canvas) const {
    const Point c = whole(_room() / 2);
    const auto alpha = static_cast<float>(std::clamp(hit_flash / 0.12, 0.0, 1.0));
    // A dark foot under the strokes keeps them apart from sky and autumn leaves.
    const auto strokes = [&](double lower, const Colour& colour) {
        for (const int x : {-1, 1})
            for (const int y : {-1, 1})
                for (int away = 4; away <= 6; away++)
                    canvas.rect({c.x + x * away, c.y + y * away + lower, 1, 1}, colour);
    };
    strokes(1, {0.08f, 0.01f, 0.01f, 0.7f * alpha});
    strokes(0, {1, 0.32f, 0.2f, alpha});
}
