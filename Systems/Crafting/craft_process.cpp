/*
 * Draws a progress plate: scan lines, corner marks, a track and a wandering glint. The owner sets
 * a target share, and `update` moves the shown share towards it frame by frame, asking for a
 * redraw while work goes on or the share still moves. Becoming visible starts the updates and a
 * fade-in; hiding stops both.
 */
#include "Systems/Crafting/craft_process.h"

#include <cmath>
#include <utility>

#include "Platform/Core/number.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Of the whole track, a second.
constexpr double SPEED = 1.2;
constexpr double FADE = 0.28;
constexpr double GLINTS = 0.3;

constexpr Colour BEGUN = rgb(0x986852), DONE = rgb(0x91a677);

void draw_screen(Canvas& canvas, Size size) {
    for (double y = 3; y < size.y - 3; y += 4)
        canvas.line({2, y}, {size.x - 2, y}, {0.6f, 0.64f, 0.46f, 0.035f});
    constexpr double TICK = 7;
    for (const double x : {0.0, size.x - TICK})
        for (const double y : {0.0, size.y - 1})
            canvas.rect({x, y, TICK, 1}, rgb(0x8f8662));
    for (const double x : {0.0, size.x - 1})
        for (const double y : {0.0, size.y - TICK})
            canvas.rect({x, y, 1, TICK}, rgb(0x8f8662));
}

void draw_track(Canvas& canvas, Size size, double share) {
    constexpr double INSET = 11;
    // At least 1 wide, so a plate narrower than both insets gives no negative width.
    const double width = std::max(1.0, size.x - 2 * INSET), top = size.y - 16;
    canvas.rect({INSET, top, width, 3}, rgb(0x30382b));
    canvas.rect({INSET, top, width * share, 3}, BEGUN.mixed(DONE, static_cast<float>(share)));
    for (int tenth = 1; tenth < 10; tenth++)
        canvas.rect({INSET + width * tenth / 10, top - 2, 1, 7}, rgb(0x111813));
}

}

craft_process::craft_process() {
    set_pointer(Pointer::ignores);
    set_style(FieldTheme::box(rgb(0x171b15), rgb(0x877858), 3, 6));
}

void craft_process::visibility_changed() {
    Panel::visibility_changed();
    // An older fade would go on writing the opacity beside the new one.
    _fade.stop();
    set_updating(visible_in_tree());
    if (!visible_in_tree())
        return;
    set_opacity(0);
    _fade = tween().to(this, OPACITY, 1.0, FADE, Curve::sine_out);
}

void craft_process::update(double seconds) {
    _elapsed += seconds;
    // At most 1.2 of the track a second: a jump from 0 to 0.6 is shown in half a second.
    const double before = std::exchange(_displayed, toward(_displayed, _progress, SPEED * seconds));
    if (_working || _displayed != before)
        redraw();
}

void craft_process::draw(Canvas& canvas) {
    Panel::draw(canvas);
    draw_screen(canvas, size());
    draw_track(canvas, size(), _displayed);
    if (!_working)
        return;
    const double pass = _elapsed * GLINTS;
    // The fraction of `pass` brings the glint back to the left end after each crossing of about
    // 3.3 seconds. After 5 seconds `pass` is 1.5, and the glint stands halfway.
    const double x = 11 + (size().x - 22) * (pass - std::floor(pass));
    canvas.rect({x, 8, 4, 1}, {0.76f, 0.7f, 0.48f, 0.5f});
}
