#include "Systems/Field/run_toggle.h"

#include <cmath>

#include "Systems/Field/field_icons.h"
#include "Systems/Field/hud_look.h"
#include "Systems/UI/kit_style.h"

run_toggle::run_toggle() {
    set_name("RunToggle");
    set_toggle(true);
    set_tooltip("Бег");
    set_icon(hud_icon("run"), 32);
    hud_look::see_through(*this);
}

void run_toggle::show(bool running, double share, bool rested) {
    constexpr double UNSEEN = 0.002;
    if (running != _running) {
        _running = running;
        set_on(running);
        set_tooltip(running ? "Вернуться к ходьбе" : "Бег");
        set_icon(hud_icon(running ? "walk" : "run"), 32);
    }
    if (std::abs(share - _share) < UNSEEN && rested == _rested)
        return;
    _share = share;
    _rested = rested;
    redraw();
}

void run_toggle::draw_above(Canvas& canvas) {
    constexpr double FULL = 0.999, HEIGHT = 12, GAP = 3;
    if (_share >= FULL && !_running)
        return;
    const Rect strip{0, size().y + GAP, size().x, HEIGHT};
    kit_style::draw(canvas, strip, "progress_track");
    kit_style::draw_fill(canvas, {strip.place(), {strip.width * _share, HEIGHT}},
                         _rested ? "progress_fill_stamina" : "progress_fill_health");
}
