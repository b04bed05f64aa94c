/*
 * Draws a speaker button that switches the music and follows its state. A press only tells
 * `game_audio`; the signal `volume_changed` then calls `_follow`, which reads the state back, so a
 * change made elsewhere shows here as well. Without a `game_audio` a press does nothing and the
 * music counts as on.
 */
#include "Systems/UI/music_toggle.h"

#include <numbers>

#include "Systems/Audio/game_audio.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/ui_theme.h"

music_toggle::music_toggle() {
    set_name("MusicToggle");
    set_least(64, 64);
    pressed.connect(this, [] {
        if (game_audio* audio = game_audio::current())
            audio->toggle_music();
    });
}

Rect music_toggle::corner() {
    constexpr double EDGE = 24, SIDE = 64;
    const Rect room = safe_layout::rect().grown(-EDGE);
    return {room.right() - SIDE, room.y, SIDE, SIDE};
}

void music_toggle::enter() {
    if (game_audio* audio = game_audio::current())
        audio->volume_changed.connect(this, &music_toggle::_follow);
    // The signal tells only of changes, so the state at the start is read here.
    _follow();
}

void music_toggle::_follow() {
    const game_audio* audio = game_audio::current();
    _muted = audio && audio->music_muted();
    set_tooltip(_muted ? "Включить музыку" : "Выключить музыку");
    redraw();
}

void music_toggle::draw(Canvas& canvas) {
    soft_button::draw(canvas);
    constexpr Point SPEAKER[] = {{2, 15}, {10, 15}, {20, 6}, {20, 34}, {10, 25}, {2, 25}};
    const Colour gold = chrome_palette::color(FieldTheme::GOLD);
    // The icon is drawn in a box of 40 by 40, whose middle this puts at the button's middle.
    canvas.shift(size() / 2 - Point{20, 20});
    canvas.polygon(SPEAKER, _muted ? chrome_palette::color(FieldTheme::MUTED) : gold);
    if (_muted)
        return canvas.line({1, 1}, {39, 39}, gold, 3);
    constexpr double SPREAD = 0.36 * std::numbers::pi;
    for (const double radius : {10.0, 18.0})
        canvas.arc({20, 20}, radius, -SPREAD, SPREAD, gold, 2);
}
