#include "Systems/Field/anomaly_capture.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/anomaly_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Interface/style_box.h"
#include "Systems/Field/field_sounds.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int LETTERS = 16;
constexpr double FLASH = 0.9;
// A thumb may miss the bar by so much.
constexpr double AROUND = 8;
constexpr float GROUND = 0.8f;

struct Outcome {
    std::string_view kind;
    Colour colour;
};
constexpr Outcome OUTCOMES[] = {{"step", rgb(0x8be07a)}, {"captured", rgb(0xffd36a)}, {"escaped", rgb(0xff5a4a)}};

}

void paint_green(soft_button& button) {
    const Box up{.fill = rgb(0x2b3a26, GROUND), .border = rgb(0x8be07a), .border_width = 2, .radius = 9};
    Box over = up, down = up, off = up;
    over.fill = rgb(0x3a5032, GROUND);
    down.fill = rgb(0x4f7143, 0.95f);
    off.border = rgb(0x4c5f46);
    const auto wear = [&button](std::initializer_list<const char*> states, const Box& box) {
        for (const char* state : states)
            button.override(state, std::make_shared<FlatStyle>(box, 10));
    };
    wear({"normal"}, up);
    wear({"hover"}, over);
    wear({"pressed", "hover_pressed"}, down);
    wear({"disabled"}, off);
}

anomaly_capture::anomaly_capture() : anomaly_capture(Words()) {}

anomaly_capture::anomaly_capture(Words words) : _words(std::move(words)) {
    set_name("AnomalyCapture");
    set_visible(false);
    set_updating(true);
    _button = add<soft_button>(_words.button);
    _button->set_name("CaptureButton");
    _button->override("font_size", 24.0);
    _button->set_eager(true);
    paint_green(*_button);
    _button->pressed.connect(this, &anomaly_capture::press_now);
}

void anomaly_capture::set_key(const std::string& caption) {
    _button->set_text(worded("[%s] %s", caption, _words.button));
}

void anomaly_capture::restyle() {
    _plate = FieldTheme::plaque(10);
}

void anomaly_capture::arrange() {
    const Size button{std::min(220.0, 0.5 * size().x), std::max(48.0, 0.42 * size().y)};
    place(*_button, {(size().x - button.x) / 2, size().y - button.y, button.x, button.y});
}

Rect anomaly_capture::_bar() const {
    return {0.06 * size().x, 0.3 * size().y, 0.88 * size().x, std::max(22.0, 0.2 * size().y)};
}

void anomaly_capture::update_state(const Value& record, double now, const Colour& zone) {
    if (record["step"].whole() != _step)
        _waits = false;
    _step = record["step"].whole();
    _record = record.is_record() ? record : Value::record();
    _now = now;
    _zone = zone;
    set_visible(running() || _flash > 0);
}

void anomaly_capture::result(std::string_view kind) {
    const auto known = std::ranges::find(OUTCOMES, kind, &Outcome::kind);
    _flash_colour = known == std::end(OUTCOMES) ? Colour() : known->colour;
    _flash = FLASH;
    _waits = false;
    set_visible(true);
}

void anomaly_capture::press_now() {
    if (!running() || _waits || !_started())
        return;
    _waits = true;
    field_sounds::play(_words.sound, -12);
    pressed_capture.emit(_step, _now - _record["started_at"].real());
}

bool anomaly_capture::press(const Touch& touch) {
    if (!_bar().grown(AROUND).holds(touch.place))
        return false;
    press_now();
    return true;
}

void anomaly_capture::update(double seconds) {
    if (!visible_in_tree())
        return;
    _now += seconds;
    _flash = std::max(0.0, _flash - seconds);
    _button->set_enabled(running() && !_waits && _started());
    if (!running() && _flash <= 0)
        set_visible(false);
    redraw();
}

void anomaly_capture::draw(Canvas& canvas) {
    {
        const Canvas::Scope plate(canvas);
        canvas.tint(Colour().with_alpha(GROUND));
        _plate->draw(canvas, {0, 0, size().x, 0.58 * size().y});
    }
    const Rect bar = _bar();
    _draw_head(canvas, bar);
    canvas.rect(bar, rgb(0, 0.65f));
    canvas.outline(bar, {0.62f, 0.55f, 0.42f, 0.6f}, 1.5);
    const auto flash = static_cast<float>(_flash / FLASH);
    if (running()) {
        _draw_zone(canvas, bar);
        _draw_marker(canvas, bar);
        canvas.rect(bar, _flash_colour.with_alpha(0.5f * flash));
    } else {
        canvas.rect(bar, _flash_colour.with_alpha(0.55f * flash));
    }
}

void anomaly_capture::_draw_head(Canvas& canvas, const Rect& bar) const {
    const Font& font = FieldTheme::tier_font(LETTERS);
    const int points = FieldTheme::font_size(LETTERS);
    const int64_t steps = _record["steps"].whole();
    const std::string title = running() ? worded("%s  ·  ШАГ %d из %d", _words.caption, _step, steps) : _words.caption;
    FieldTheme::draw_text(canvas, font, {bar.x, bar.y - 6}, title, Align::left, 0, points, FieldTheme::GOLD);
    for (int64_t i = 0; i < steps; i++) {
        const Point at{bar.right() - 16 * static_cast<double>(steps - i) + 6, bar.y - 0.45 * points - 4};
        canvas.disc(at, 5,
                    i < _step - 1 ? _zone.with_alpha(0.95f) : Colour().with_alpha(i == _step - 1 ? 0.85f : 0.22f));
    }
}

void anomaly_capture::_draw_zone(Canvas& canvas, const Rect& bar) const {
    const double width = _record["width"].real() * bar.width;
    const Rect zone{bar.x + _record["center"].real() * bar.width - width / 2, bar.y, width, bar.height};
    const auto pulse = static_cast<float>(0.5 + 0.5 * std::sin(7 * _now));
    canvas.rect(zone.grown(2), _zone.with_alpha(0.18f + 0.1f * pulse));
    canvas.rect(zone, _zone.with_alpha(0.55f));
    canvas.outline(zone, _zone.lightened(0.3f).with_alpha(0.95f), 2);
}

void anomaly_capture::_draw_marker(Canvas& canvas, const Rect& bar) const {
    const double elapsed = std::max(0.0, _now - _record["started_at"].real());
    const double x = bar.x + anomaly_model::marker(_record, elapsed) * bar.width;
    canvas.rect({x - 5, bar.y - 6, 10, bar.height + 12}, Colour().with_alpha(0.22f));
    canvas.line({x, bar.y - 6}, {x, bar.bottom() + 6}, Colour().with_alpha(_started() ? 1 : 0.45f), 3);
    if (_started())
        return;
    constexpr std::string_view READY = "ГОТОВЬСЯ";
    const Font& font = FieldTheme::tier_font(LETTERS);
    const int points = FieldTheme::font_size(LETTERS);
    const double width = FieldTheme::text_width(font, READY, points);
    FieldTheme::draw_outlined(canvas, font, bar.center() + Point{-width / 2, 0.35 * points}, READY, points,
                              FieldTheme::GOLD);
}
