// retro_core.h
// The core of the Hive's laboratory: a heart that watches, in a shell that turns. It lives, bursts when somebody sees
// it die, and lies there broken until it comes back. Whoever shows the field tells it in every frame which of these
// holds.
#pragma once
#include <vector>

#include "Platform/Space/lights.h"
#include "Platform/Space/model.h"
#include "Platform/Space/particles.h"

class PlacedPlayer;

class retro_core : public Thing {
public:
    // How high the heart's middle hangs.
    static constexpr double CENTRE = 8.9;

    explicit retro_core(Point3 at);

    // What shines in its hall; some may be missing or gone.
    std::vector<Weak<Model>> owned_parts;
    void set_alive(bool alive, bool bursts = false);
    bool alive() const { return _alive; }
    bool bursting() const { return _burst_left > 0; }

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    Model* _add_part(const char* name, const Finish& finish, double height);
    void _show_state();
    void _burst(double seconds);
    void _end_burst();
    void _turn_shell(double angle);

    bool _alive = true;
    double _burst_left = 0;
    double _clock = 0, _turned = 0;
    Model *_heart = nullptr, *_shell = nullptr, *_cradle = nullptr, *_broken = nullptr, *_wound = nullptr;
    Model* _glow = nullptr;
    Finish _beating;
    PointLight* _light = nullptr;
    Particles *_sparks = nullptr, *_blast = nullptr;
    PlacedPlayer* _hum = nullptr;
};
