// field_motion.h
// The character's way through the field as this client foresees it: walking, running with what stamina is left,
// driving. All of it is written down as steps for the server; what the server counts comes back and is walked on from
// there.
#pragma once
#include <functional>
#include <string_view>

#include "Data/Models/vehicle_motion.h"
#include "Systems/Field/field_steps.h"
#include "Systems/Field/heading_mix.h"

class RetroField;
class canvas;

class field_motion {
public:
    field_motion(::canvas& scene, RetroField& eyes) : _scene(scene), _eyes(eyes) {}

    field_steps steps;
    // Off for a server that doesn't know how one walks through his own eyes.
    bool eyes_count = true;
    // Why he doesn't run, and for how many seconds that is read.
    std::function<void(std::string_view, double)> explain;

    // Pace, stamina, vehicle and who stands in the way. After the steps that it counts were taken off.
    void take(const Value& profile);
    // The confirmed place, and on from there with what isn't counted yet. The view glides to it, unless he was put
    // somewhere else.
    void replay(const Value& profile, bool glides);

    // One frame of walking or driving; true while the stick means motion. `held_up`: no step is taken now.
    bool walk(Point stick, double seconds, bool held_up);
    // `by_eyes`: as long as nobody steers, it goes where he looks.
    bool drive(Point stick, double seconds, bool held_up, bool by_eyes);
    void stand();
    // One of the eight that he walks in; -1 while he stands.
    int direction() const { return _direction; }

    bool riding() const { return _riding; }
    const vehicle_motion::Drive& vehicle() const { return _drive; }
    bool running() const { return _running; }
    bool can_run() const;
    // Enough breath to begin.
    bool rested() const;
    void set_running(bool wanted);
    // What the gauges show of it, 0 to 1; glides after the real one.
    double shown_stamina(double seconds);

private:
    bool _in_first_person() const;
    double _pace(bool running) const;
    double _drain() const;
    double _top_speed() const;
    void _rest(double seconds);
    int _direction_for(Point way, double push, bool eyes, double seconds);
    void _step(FieldStep step, double frame);
    void _tire(double seconds);

    ::canvas& _scene;
    RetroField& _eyes;
    Value _profile;
    geometry::Obstacles _obstacles;

    heading_mix _mix;
    int _direction = -1;
    // What the server makes of his pace, but for running.
    double _scale = 1;

    bool _running = false;
    double _stamina = 0;
    double _shown_stamina = -1;
    double _most_stamina = 100;

    bool _riding = false;
    bool _placed = false;
    vehicle_motion::Drive _drive;
    vehicle_motion::Handling _handling;
    // Metres.
    double _fuel_reach = 0;
};
