#include "Systems/Inventory/camp_environment.h"

#include <cmath>

namespace {

constexpr int FRAMES = 4;
constexpr double FRAME_SECONDS = 1.0 / 6, PAINTED_SECONDS = 1.0 / 24;
// Where the fire stands on the picture, and how far from the left edge it is at least seen, in pixels of the picture.
constexpr Point FIRE{0.14, 0.82};
constexpr double IN_SIGHT = 64;

// The ground beneath the character, and the sides behind the slots.
void draw_shadows(Canvas& canvas, Size size) {
    constexpr double EDGE = 80;
    const double radius = 0.13 * size.x;
    {
        const Canvas::Scope scope(canvas);
        canvas.shift({size.x / 2, 0.943 * size.y});
        canvas.scale(1, 0.16);
        canvas.disc({0, 0}, radius, {0.01f, 0.015f, 0.016f, 0.38f});
    }
    const Colour dark{0.015f, 0.022f, 0.024f, 0.38f};
    canvas.rect({0, 0, EDGE, size.y}, dark);
    canvas.rect({size.x - EDGE, 0, EDGE, size.y}, dark);
}

}

camp_environment::camp_environment(bool effects_enabled)
    : _burns(effects_enabled),
      // A fire that is out lights nothing.
      _ground(Picture::load(effects_enabled ? "Data/Art/Retro/ui/kit/character_backdrop.png"
                                            : "Data/Art/Retro/ui/kit/character_backdrop_cold.png")),
      _fire(Picture::load("Data/Art/Retro/ui/kit/campfire_strip.png")) {
    set_name("CampEnvironment");
    set_pointer(Pointer::ignores);
    if (!_ground.exists() || !_fire.exists())
        _painting.emplace();
}

void camp_environment::visibility_changed() {
    Control::visibility_changed();
    _follow_sight();
}

// Nobody's fire costs nothing.
void camp_environment::_follow_sight() {
    set_updating(_burns && visible_in_tree());
}

void camp_environment::update(double seconds) {
    const double frame = _painting ? PAINTED_SECONDS : FRAME_SECONDS;
    _time += seconds;
    _since += seconds;
    if (_since < frame)
        return;
    _since = std::fmod(_since, frame);
    _frame = (_frame + 1) % FRAMES;
    redraw();
}

// The picture grows by whole steps until it covers all, stands on the lower edge, and keeps its fire in sight.
void camp_environment::draw(Canvas& canvas) {
    const Size whole = _ground.size();
    if (size().x <= 0 || size().y <= 0)
        return;
    const Canvas::Scope scope(canvas);
    canvas.clip(inside());
    if (_painting) {
        _painting->draw_ground(canvas, size());
        draw_shadows(canvas, size());
        if (_burns)
            _painting->draw_fire(canvas, size(), _time);
        return;
    }
    const double scale = std::max(1.0, std::ceil(std::max(size().x / whole.x, size().y / whole.y)));
    const Size shown = whole * scale;
    const Point fire{FIRE.x * shown.x, FIRE.y * shown.y};
    const double left = std::min((shown.x - size().x) / 2, std::max(0.0, fire.x - IN_SIGHT * scale));
    const Point corner{-std::floor(left), -std::floor(shown.y - size().y)};
    canvas.picture(_ground, {corner, shown}, {.hard = true});
    draw_shadows(canvas, size());
    if (!_burns)
        return;
    const Size frame{std::floor(_fire.size().x / FRAMES), _fire.size().y};
    const Size flame = frame * scale;
    canvas.picture(_fire.part({frame.x * _frame, 0, frame.x, frame.y}),
                   {corner + fire - Point{flame.x / 2, flame.y}, flame}, {.hard = true});
}
