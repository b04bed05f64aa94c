// vehicle_motion.h
// How a vehicle drives through a room of the field. Client and server replay the same steps to the same end.
#pragma once
#include <limits>
#include <string_view>
#include <vector>

#include "Data/Models/geometry.h"

namespace vehicle_motion {

// `drive` of the field state: metres per second, radians from +x toward +y, degrees.
struct Drive {
    double speed = 0;
    double heading = 0;
    double steering = 0;
};

// One step of the driver: throttle and steering from -1 to 1, the brake from 0.
struct Intent {
    double seconds = 0;
    double throttle = 0;
    double brake = 0;
    double steering = 0;
};

// What a vehicle's rules say about its motion.
struct Handling {
    double acceleration = 0;
    double braking = 0;
    double drag = 0;
    double reverse_ratio = 0;
    double max_steer_deg = 0;
    double turn_radius_m = 0;
    double sidecar_pull_deg = 0;
};

Drive to_drive(const Value& drive);
Intent to_intent(const Value& step);
Handling to_handling(const Value& rules);

struct Ramp {
    double speed = 0;
    double distance = 0;
};
// Speed moving evenly toward a target, and the way covered meanwhile.
Ramp ramp(double speed, double target, double rate, double seconds);

struct Velocity {
    double speed = 0;
    // Metres, negative in reverse. Two when the step turns the direction of driving.
    std::vector<double> distances;
};
Velocity velocity(double speed, double throttle, double brake, double seconds, const Handling& rules, double top);

struct Driven {
    Point point;
    Drive state;
    // Metres covered.
    double distance = 0;
};
// Where a step ends. `top` is the top speed in metres per second, `most` how far the fuel reaches in metres.
Driven advance(Point point, const Drive& state, const Intent& intent, const Handling& rules, double top,
               std::string_view room, std::string_view map, const geometry::Obstacles& obstacles = {},
               double most = std::numeric_limits<double>::infinity());

}
