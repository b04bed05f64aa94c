#include "Systems/Field/field_motion.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "Data/Models/field_fight.h"
#include "Data/Models/geometry.h"
#include "Data/Models/server_time.h"
#include "Data/Models/transport_model.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Core/number.h"
#include "Systems/Field/canvas.h"
#include "Systems/Retro/View/retro_field.h"

namespace {

// Whoever has got his breath back so far may run again.
constexpr double RUN_RESTART = 10;
// A longer correction isn't a glide but a jump, in field units.
constexpr double LONGEST_GLIDE = 320;
// With so many steps waiting, the way is no longer mixed finely.
constexpr size_t CROWDED = 20;
// So far the stick may leave one of the eight directions before another one is taken.
constexpr double HYSTERESIS = PI / 8 + 0.06;
constexpr double NOTE_SECONDS = 1.2;
// Whoever looks so far aside steers as sharply as he can.
constexpr double SHARP_TURN = 0.5;

double regeneration() {
    const Value& rules = world_geometry::world()["movement"];
    return 0.9 * rules["regeneration_per_second"].real(1) * rules["regeneration_in_places"].real(1);
}

// A lever as commands carry it: in twentieths, and still where it is hardly moved.
double notched(double lever) {
    const double notch = std::round(std::clamp(lever, -1.0, 1.0) * 20) / 20;
    return std::abs(notch) < 0.1 - 1e-9 ? 0 : notch;
}

}

// What the profile says ----------------------------------------------------------------------------------------------

void field_motion::take(const Value& profile) {
    const Value before = std::exchange(_profile, profile);
    const Value &travel = profile["travel"], &field = travel["cordon"];
    const std::string_view room = field["room"].view(), map = travel["map_id"].view();
    const bool was_riding = std::exchange(_riding, field["riding"].boolean());
    // Whoever mounts turns from where he looks to where it stands.
    if (_riding && !was_riding)
        _drive.heading = _eyes.forward2d().angle();
    const double faster = field["running"].boolean() ? geometry::run_multiplier(room, map) : 1;
    _scale = field["speed_multiplier"].real(1) / std::max(1.0, faster);

    _obstacles = field_fight::bodies(profile);
    double uncounted = 0;
    for (const std::vector<FieldStep>* part : {&steps.under_way(), &steps.waiting()})
        for (const FieldStep& step : *part)
            uncounted += step.running ? step.seconds : 0;
    _most_stamina = std::max(1.0, profile["stats"]["stamina"].real(100));
    _stamina = std::max(0.0, profile["stamina"].real() + travel["stamina_remainder"].real() - uncounted * _drain());

    if (before.is_null())
        _running = field["running"].boolean();
    if (_stamina <= 0 || !can_run() || (_riding && !was_riding) ||
        (!before.is_null() && before["travel"]["map_id"] != travel["map_id"]))
        _running = false;
}

void field_motion::replay(const Value& profile, bool glides) {
    const Point drawn = _scene.point + _scene.visual_offset;
    const Value& drive = profile["travel"]["cordon"]["drive"];
    const double heading = _drive.heading;
    Point point = geometry::position(profile);
    if (_riding && drive.is_record()) {
        const Value rules = transport_model::rules(profile);
        _drive = vehicle_motion::to_drive(drive);
        _handling = vehicle_motion::to_handling(rules);
        _fuel_reach = transport_model::needs_fuel(rules)
                          ? transport_model::fuel(profile) / rules["liters_per_km"].real() * 1000
                          : std::numeric_limits<double>::infinity();
    }
    for (const std::vector<FieldStep>* part : {&steps.under_way(), &steps.waiting()})
        for (const FieldStep& step : *part) {
            if (step.drives != _riding)
                continue;
            if (!step.drives) {
                point = geometry::move(point, _scene.room, step.direction, step.seconds, _scene.map_id,
                                       _pace(step.running), _obstacles, _in_first_person());
                continue;
            }
            const auto driven =
                vehicle_motion::advance(point, _drive, {step.seconds, step.throttle, 0, step.steering}, _handling,
                                        _top_speed(), _scene.room, _scene.map_id, _obstacles, _fuel_reach);
            point = driven.point;
            _drive = driven.state;
            _fuel_reach = std::max(0.0, _fuel_reach - driven.distance);
        }
    if (_riding && _placed && glides)
        _eyes.ease_yaw(-wrapped(_drive.heading - heading));
    const Point correction = drawn - point;
    _scene.point = point;
    _scene.visual_offset = _placed && glides && correction.length() < LONGEST_GLIDE ? correction : Point{};
    _placed = true;
}

// On foot ------------------------------------------------------------------------------------------------------------

bool field_motion::_in_first_person() const {
    return _eyes.active() && eyes_count;
}

double field_motion::_pace(bool running) const {
    return _scale * (running ? geometry::run_multiplier(_scene.room, _scene.map_id) : 1);
}

int field_motion::_direction_for(Point way, double push, bool eyes, double seconds) {
    if (eyes) {
        _mix.plan(way, push, _scene.room, _scene.map_id, _in_first_person());
        return _mix.choose(seconds * _mix.rate(), steps.waiting().size() >= CROWDED);
    }
    const bool keeps =
        _direction >= 0 && std::abs(wrapped(way.angle() - geometry::direction(_direction).angle())) <= HYSTERESIS;
    return keeps ? _direction : geometry::facing(way);
}

bool field_motion::walk(Point stick, double seconds, bool held_up) {
    if (!_running)
        _rest(seconds);
    const bool eyes = _eyes.active();
    const Point way = eyes ? _eyes.world_move(stick) : stick;
    const bool moving = way.length() > (eyes ? 0.02 : 0.1);
    _scene.running = _running && can_run();
    _scene.walking = false;
    if (!moving) {
        _direction = -1;
        _mix.stop();
        return false;
    }
    _direction = _direction_for(way, std::min(1.0, stick.length()), eyes, seconds);
    const FieldStep step{std::min(seconds * (eyes ? _mix.rate() : 1), steps.room()), _direction, _running};
    if (!held_up && step.seconds > 0 && steps.takes(step))
        _step(step, seconds);
    return true;
}

void field_motion::_step(FieldStep step, double frame) {
    const Point before = _scene.point;
    _scene.point = geometry::move(before, _scene.room, step.direction, step.seconds, _scene.map_id, _pace(step.running),
                                  _obstacles, _in_first_person());
    const double moved = before.distance(_scene.point);
    _scene.gait_distance += moved;
    _scene.walking = moved > 0.01 * std::min(1.0, step.seconds / std::max(1e-6, frame));
    if (_eyes.active())
        _mix.walked(step.direction, step.seconds);
    steps.record(step);
    if (step.running)
        _tire(step.seconds);
}

void field_motion::stand() {
    _scene.walking = false;
    _direction = -1;
    _mix.stop();
}

// Running ------------------------------------------------------------------------------------------------------------

bool field_motion::can_run() const {
    return !_riding && geometry::run_multiplier(_scene.room, _scene.map_id) > 1;
}

double field_motion::_drain() const {
    const double rule = travel_model::running_cost(_profile, server_time(_profile));
    return rule > 0 ? std::max(0.0, rule - regeneration()) : 0;
}

bool field_motion::rested() const {
    return _stamina >= std::min(RUN_RESTART, _most_stamina);
}

void field_motion::set_running(bool wanted) {
    const bool can_begin = _running || rested();
    if (wanted && can_run() && !can_begin)
        explain("Нет сил бежать — отдышитесь", NOTE_SECONDS);
    _running = wanted && can_run() && can_begin;
}

void field_motion::_tire(double seconds) {
    if (_drain() <= 0)
        return;
    _stamina = std::max(0.0, _stamina - seconds * _drain());
    if (_stamina > 0)
        return;
    _running = false;
    explain("Выдохлись: шагом", NOTE_SECONDS);
}

void field_motion::_rest(double seconds) {
    _stamina = std::min(std::max(_most_stamina, _stamina), _stamina + seconds * regeneration());
}

double field_motion::shown_stamina(double seconds) {
    if (_shown_stamina < 0)
        _shown_stamina = _stamina;
    const double rate = std::max(6.0, 5 * std::abs(_stamina - _shown_stamina));
    _shown_stamina = toward(_shown_stamina, _stamina, rate * seconds);
    return _shown_stamina / _most_stamina;
}

// In a vehicle -------------------------------------------------------------------------------------------------------

double field_motion::_top_speed() const {
    return geometry::rules()["speed"].real() * _scale * geometry::meters_per_pixel();
}

bool field_motion::drive(Point stick, double seconds, bool held_up, bool by_eyes) {
    _rest(seconds);
    _scene.running = _scene.walking = false;
    FieldStep step;
    step.drives = true;
    step.seconds = std::min(seconds, steps.room());
    step.throttle = notched(-stick.y);
    step.steering = notched(stick.x);
    const bool follows = by_eyes && _eyes.active() && step.steering == 0 && step.throttle > 0;
    if (follows)
        step.steering = notched(wrapped(_eyes.forward2d().angle() - _drive.heading) / SHARP_TURN);
    const bool moving = step.throttle != 0 || step.steering != 0;
    const bool stands = std::abs(_drive.speed) < 1e-6 && std::abs(_drive.steering) < 1e-6;
    if (held_up || step.seconds <= 0 || (!moving && stands) || !steps.takes(step))
        return moving;
    const Point before = _scene.point;
    const double heading = _drive.heading;
    const auto driven =
        vehicle_motion::advance(before, _drive, {step.seconds, step.throttle, 0, step.steering}, _handling,
                                _top_speed(), _scene.room, _scene.map_id, _obstacles, _fuel_reach);
    _scene.point = driven.point;
    _drive = driven.state;
    _fuel_reach = std::max(0.0, _fuel_reach - driven.distance);
    if (!follows)
        _eyes.yaw = wrapped(_eyes.yaw - wrapped(_drive.heading - heading));
    _scene.walking = before.distance(_scene.point) > 0.01;
    steps.record(step);
    return moving;
}
