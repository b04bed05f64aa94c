// retro_player.h
// Whoever walks through the preview: a body with eyes, a rifle, grenades and medkits. Nothing of it reaches the server.
#pragma once
#include "Platform/Core/random.h"
#include "Platform/Space/camera.h"
#include "Platform/Space/lights.h"

class RetroPlace;
class Solids;

class retro_voice;

class RetroPlayer : public Thing {
public:
    static constexpr std::string_view GROUP = "player";
    // Metres, and metres a second.
    static constexpr double WALK = 4.3, RUN = 6.8, EYE = 1.6;
    // Radians for a pixel of the mouse or of a finger.
    static constexpr double MOUSE_SENSITIVITY = 0.0022, TOUCH_SENSITIVITY = 0.0042;
    static constexpr int64_t MAG_SIZE = 30;
    static constexpr double RELOAD_TIME = 2;

    int64_t health = 100, armor = 50, mag = MAG_SIZE, reserve = 120, medkits = 2, grenades = 2;
    double yaw = 0, pitch = 0;
    // Seconds left.
    double reloading = 0;
    // The share of its fastest run.
    double speed_ratio = 0;
    bool controls_enabled = true;
    Camera* camera = nullptr;

    // What is held down at present; forward is up.
    struct Held {
        Point way = {};
        bool run = false;
        bool fire = false;
    };
    Held keys, touch;

    // Where it walks from now on; null for nowhere.
    void enter_place(RetroPlace* its_place);
    void stand_at(Point3 place, double yaw);
    void look(Point pixels, bool by_touch = false);
    void look_at(Point3 place);
    void reload();
    void use_medkit();
    void throw_grenade();
    void take_damage(int64_t amount);
    // An explosion somewhere.
    void feel_blast(Point3 at);
    void revive();

    Signal<> stats_changed, died, fired, hit_confirmed;
    Signal<int64_t> damaged;

protected:
    void assemble() override;
    void step() override;

private:
    void _walk();
    void _sway();
    void _use_weapon();
    void _shoot();
    void _puff(Point3 at);

    const Solids* _solids() const;

    Weak<RetroPlace> _place;
    PointLight* _muzzle = nullptr;
    retro_voice* _voice = nullptr;
    Point _velocity;
    double _until_shot = 0, _bob = 0, _recoil = 0, _shake = 0;
    Random _random = Random::free();
};
