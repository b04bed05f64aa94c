// Vehicles in the field. The client has driven already; the same steps by the same rules end at the same place.
#include <algorithm>
#include <limits>

#include "Data/Models/field_fight.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/transport_model.h"
#include "Data/Models/vehicle_motion.h"
#include "Platform/Core/number.h"
#include "Server/Field/walking.h"
#include "Server/Inventory/backpack.h"
#include "Server/areas.h"

namespace {

constexpr double METRES = 1000;

bool is_step(const Value& step) {
    return step.size() == 4 && step[0].is_number(0, walking::MOST_SECONDS) && step[1].is_number(-1, 1) &&
           step[2].is_number(0, 1) && step[3].is_number(-1, 1);
}

// How far the tank still takes it, in metres.
double range(const Value& profile, const Value& rules) {
    return transport_model::needs_fuel(rules) ? transport_model::fuel(profile) / rules["liters_per_km"].real() * METRES
                                              : std::numeric_limits<double>::infinity();
}

void burn(Value& profile, const Value& rules, double metres) {
    if (!transport_model::needs_fuel(rules) || metres <= 0)
        return;
    Value vehicle = transport_model::vehicle(profile);
    const double used = metres / METRES * rules["liters_per_km"].real();
    vehicle.set("fuel_liters", std::max(0.0, vehicle["fuel_liters"].real() - used));
    backpack::replace(profile, vehicle);
}

Refusal cordon_drive(turn& now) {
    const Value& payload = now.payload;
    if (!payload["seq"].is_whole() || !walking::valid_steps(payload["steps"], is_step))
        return "invalid_payload";
    const Value cordon = now.field.cordon();
    if (!cordon["riding"].boolean() || !cordon["drive"].is_record() ||
        payload["seq"].whole() != cordon["seq"].whole() + 1) {
        field::go_on(now.field);
        return nullptr;
    }
    const double seconds = walking::seconds_of(payload["steps"], 0);
    if (walking::is_too_soon(now, seconds))
        return "slow_down";
    const Value rules = transport_model::rules(now.profile);
    const vehicle_motion::Handling handling = vehicle_motion::to_handling(rules);
    const double top = geometry::rules()["speed"].real() * walking::pace(now.seen) * geometry::meters_per_pixel();
    const geometry::Obstacles around = field_fight::bodies(now.seen);
    vehicle_motion::Drive drive = vehicle_motion::to_drive(cordon["drive"]);
    Point point = geometry::position(now.profile);
    double left = range(now.profile, rules), covered = 0, walked = 0;
    for (const Value& step : payload["steps"].items()) {
        const vehicle_motion::Driven driven =
            vehicle_motion::advance(point, drive, vehicle_motion::to_intent(step), handling, top, cordon["room"].view(),
                                    now.profile["travel"]["map_id"].view(), around, left);
        point = driven.point;
        drive = driven.state;
        left -= driven.distance;
        covered += driven.distance;
        walked += step[0].real();
        walking::note(now, point, walked, seconds);
    }
    burn(now.profile, rules, covered);
    now.field.set("drive", Value::record({{"vehicle_id", cordon["drive"]["vehicle_id"]},
                                          {"speed", drive.speed},
                                          {"heading", drive.heading},
                                          {"steering", drive.steering}}));
    now.field.set("aim", drive.heading);
    now.field.set("seq", payload["seq"].whole());
    if (covered > 0)
        now.run.walk(now.now);
    walking::arrive(now, point, covered);
    field::go_on(now.field);
    return nullptr;
}

Refusal cordon_ride(turn& now) {
    const Value& on = now.payload["on"];
    const Value vehicle = transport_model::vehicle(now.profile), cordon = now.field.cordon();
    if (!on.is_boolean())
        return "invalid_payload";
    if (on.boolean() == cordon["riding"].boolean())
        return nullptr;
    if (!on.boolean()) {
        now.profile.remove({"travel", "cordon", "drive"});
    } else {
        if (cordon["room"].view() != "yard")
            return "cordon_exit_required";
        if (!vehicle.is_record())
            return "transport_required";
        if (now.profile["level"].whole(1) < item_catalog::definition_of(vehicle)["required_level"].whole(1))
            return "level_required";
        now.field.set("drive", Value::record({{"vehicle_id", item_catalog::definition_of(vehicle)["vehicle"]},
                                              {"speed", 0.0},
                                              {"heading", wrapped(cordon["aim"].real())},
                                              {"steering", 0.0}}));
        now.field.set("running", false);
        now.run.held = false;
    }
    now.field.set("riding", on);
    walking::keep_pace(now.profile, now.now);
    return nullptr;
}

}

Commands driving_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {"cordon_drive", cordon_drive, {"invalid_payload", "slow_down"}, anything, true},
        {"cordon_ride",
         cordon_ride,
         {"invalid_payload", "cordon_exit_required", "transport_required", "level_required"},
         anything},
    };
    return TABLE;
}
