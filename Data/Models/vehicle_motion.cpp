/*
 * Works out where one step of throttle, brake and steering takes a vehicle. velocity uses ramp to
 * turn the step into an end speed and signed distances, and advance follows these in short arcs,
 * testing each piece against walls and obstacles and stopping at the first that is blocked.
 * Nothing is kept between calls; what the next step needs is in the returned state.
 */
#include "Data/Models/vehicle_motion.h"

#include <cmath>

#include "Platform/Core/number.h"

namespace {

// Field units; no part of a drive is checked in longer pieces.
constexpr double STRIDE = 5;
constexpr double DEGREE = PI / 180;

// The way along an arc that leaves in direction `heading` and turns by `curve` radians a metre.
Point arc(double heading, double length, double curve) {
    // The radius is 1 / curve, so a curve near zero has to be taken as a straight line.
    if (std::abs(curve) < 1e-9)
        return Point{std::cos(heading), std::sin(heading)} * length;
    const double end = heading + length * curve;
    return {(std::sin(end) - std::sin(heading)) / curve, (std::cos(heading) - std::cos(end)) / curve};
}

}

vehicle_motion::Drive vehicle_motion::to_drive(const Value& drive) {
    return {drive["speed"].real(), drive["heading"].real(), drive["steering"].real()};
}

vehicle_motion::Intent vehicle_motion::to_intent(const Value& step) {
    return {step[0].real(), step[1].real(), step[2].real(), step[3].real()};
}

vehicle_motion::Handling vehicle_motion::to_handling(const Value& rules) {
    return {rules["acceleration"].real(),    rules["braking"].real(),       rules["drag"].real(),
            rules["reverse_ratio"].real(),   rules["max_steer_deg"].real(), rules["turn_radius_m"].real(),
            rules["sidecar_pull_deg"].real()};
}

// From 10 to 0 at a rate of 4 takes 2.5 of 5 seconds and 12.5 m; the remaining time passes at the
// target speed. Without a rate the speed holds throughout.
vehicle_motion::Ramp vehicle_motion::ramp(double speed, double target, double rate, double seconds) {
    const double change = std::abs(target - speed);
    const double elapsed = rate > 0 ? std::min(seconds, change / rate) : 0;
    // Reached is reached: no rounding error stays behind.
    const double end = elapsed < seconds && rate > 0 ? target : speed + std::copysign(rate * elapsed, target - speed);
    return {end, (speed + end) / 2 * elapsed + end * (seconds - elapsed)};
}

vehicle_motion::Velocity vehicle_motion::velocity(double speed, double throttle, double brake, double seconds,
                                                  const Handling& rules, double top) {
    const double reverse = -top * rules.reverse_ratio;
    speed = std::max(reverse, std::min(speed, top));
    // The brake wins over the throttle. With neither, drag alone slows the vehicle.
    if (brake > 0 || std::abs(throttle) < 1e-6) {
        const Ramp slower = ramp(speed, 0, (brake > 0 ? rules.braking * brake : 0) + rules.drag, seconds);
        return {slower.speed, {slower.distance}};
    }
    Velocity result;
    // Throttle against the motion stops the vehicle first and drives off in the time left. At
    // speed 6 with a rate of 12, stopping takes 0.5 seconds and 1.5 m; a step of 2 seconds leaves
    // 1.5 for the other direction.
    if (speed * throttle < 0) {
        const double rate = rules.braking * std::abs(throttle) + rules.drag;
        const double stopping = rate > 0 ? std::min(seconds, std::abs(speed) / rate) : seconds;
        const Ramp stop = ramp(speed, 0, rate, stopping);
        result.distances.push_back(stop.distance);
        seconds -= stopping;
        if (seconds <= 1e-9)
            return {stop.speed, result.distances};
        speed = 0;
    }
    const Ramp faster = ramp(speed, throttle > 0 ? top : reverse, rules.acceleration * std::abs(throttle), seconds);
    result.speed = faster.speed;
    result.distances.push_back(faster.distance);
    return result;
}

vehicle_motion::Driven vehicle_motion::advance(Point point, const Drive& state, const Intent& intent,
                                               const Handling& rules, double top, std::string_view room,
                                               std::string_view map, const geometry::Obstacles& obstacles,
                                               double most) {
    const Velocity speeds = velocity(state.speed, intent.throttle, intent.brake, intent.seconds, rules, top);
    const double steering = intent.steering * rules.max_steer_deg;
    const double full = std::tan(rules.max_steer_deg * DEGREE) * rules.turn_radius_m;
    // Full steering without a pull gives a curve of exactly 1 / turn_radius_m. The sidecar bends
    // the way even when the steering is straight.
    const double curve = full > 0 ? std::tan((steering + rules.sidecar_pull_deg) * DEGREE) / full : 0;
    const double scale = geometry::meters_per_pixel();
    const geometry::Walls& walls = geometry::walls(room, map);

    double planned = 0;
    for (const double distance : speeds.distances)
        planned += std::abs(distance);
    // If the fuel ends within the step, the vehicle stands at its end.
    Driven driven{point, {planned > most ? 0 : speeds.speed, state.heading, steering}, 0};
    if (!std::isfinite(planned))
        return {point, {0, state.heading, steering}, 0};

    const auto drive = [&](double distance) {
        // At 0.5 m per unit, 12 m are 24 units and make 5 pieces of 2.4 m.
        const double pieces = std::max(1.0, std::ceil(std::abs(distance) / scale / STRIDE));
        const double piece = distance / pieces;
        for (double i = 0; i < pieces; i++) {
            const Point next = driven.point + arc(driven.state.heading, piece, curve) / scale;
            // A blocked piece isn't taken at all, so the vehicle stays at the last point that
            // passed.
            if (!geometry::clear(next, walls) || !geometry::separated(driven.point, next, obstacles)) {
                driven.state.speed = 0;
                return false;
            }
            driven.point = next;
            driven.state.heading += piece * curve;
            driven.distance += std::abs(piece);
        }
        return true;
    };
    for (const double distance : speeds.distances)
        if (!drive(std::copysign(std::min(std::abs(distance), std::max(0.0, most - driven.distance)), distance)))
            break;
    driven.state.heading = wrapped(driven.state.heading);
    return driven;
}
