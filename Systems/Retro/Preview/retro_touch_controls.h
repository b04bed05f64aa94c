// retro_touch_controls.h
// Fingers in the preview of 3D places: a stick on the left, fire and more on the right, looking around everywhere else.
#pragma once
#include <map>
#include <string>

#include "Platform/Interface/control.h"

class RetroHud;
class RetroPlayer;

class RetroTouchControls : public Control {
public:
    RetroTouchControls(RetroPlayer& player, const RetroHud& hud) : _player(player), _hud(hud) {}

    // The use button is there, with that caption.
    bool show_use = false;
    std::string use_label = "ВОЙТИ";

    Signal<> use_pressed;
    // A quick slot: 0 or 1.
    Signal<int> slot_pressed;

protected:
    void assemble() override;
    void update(double) override { redraw(); }
    void draw(Canvas& canvas) override;
    bool press(const Touch& touch) override;
    void drag(const Touch& touch) override;
    void release(const Touch& touch) override { _lift(touch.finger); }
    void cancel(const Touch& touch) override { _lift(touch.finger); }

private:
    enum class Role { move, look, fire, button };
    struct Disc {
        Point at = {};
        double touched = 0;
        double drawn = 0;
    };
    Disc _fire() const { return {{size().x - 190, size().y - 330}, 95, 90}; }
    Disc _use() const { return {{size().x - 380, size().y - 420}, 75, 70}; }
    Disc _reload() const { return {{size().x - 110, size().y - 500}, 60, 56}; }
    Role _role_of(Point place);
    void _lift(int finger);

    RetroPlayer& _player;
    const RetroHud& _hud;
    std::map<int, Role> _roles;
    Point _stick_from, _stick_to;
};
