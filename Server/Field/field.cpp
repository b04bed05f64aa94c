// field.cpp
// Walking through a room. The client has walked already; the same steps by the same rules must end at the same point.
#include "Server/Field/field.h"

#include <algorithm>

#include "Data/Models/geometry.h"
#include "Data/Models/survival_model.h"
#include "Platform/Core/number.h"
#include "Server/Travel/whereabouts.h"
#include "Server/areas.h"

namespace {

constexpr size_t MOST_STEPS = 24;
// Seconds of walking in one command, and what a connection that was held up may make up for.
constexpr double MOST_SECONDS = 2.5;
constexpr double LONGEST_DELAY = 5;
constexpr double HAIR = 1e-6;

const Value& field_of(const Value& profile) {
    return profile["travel"]["cordon"];
}

bool is_first_person(const Value& payload) {
    return payload["view"].view() == "3d";
}

// What running adds in the character's room; 1 where nobody runs.
double running(const Value& profile) {
    return std::max(1.0,
                    geometry::run_multiplier(field_of(profile)["room"].view(), profile["travel"]["map_id"].view()));
}

// The character's pace as the client knows it, without the part of running.
double pace(const Value& profile) {
    const Value& field = field_of(profile);
    return field["speed_multiplier"].real(1) / (field["running"].boolean() ? running(profile) : 1);
}

geometry::Obstacles bodies(const Value& profile) {
    const Value& encounter = profile["adventure"]["encounter"];
    if (encounter["phase"].view() == "field")
        return geometry::obstacles(encounter["field"]);
    Value bodies = Value::record();
    for (const Value& body : field_of(profile)["population"].items())
        bodies.set(body["enemy_id"].view(), body);
    return geometry::obstacles(Value::record({{"bodies", bodies}}));
}

bool valid_steps(const Value& steps) {
    double seconds = 0;
    for (const Value& step : steps.items()) {
        if (step.size() != 3 || !step[0].is_whole(0, 7) || !step[1].is_number(0, MOST_SECONDS) || !step[2].is_boolean())
            return false;
        seconds += step[1].real();
    }
    return steps.is_list() && !steps.empty() && steps.size() <= MOST_STEPS && seconds <= MOST_SECONDS + HAIR;
}

double seconds_of(const Value& steps) {
    double seconds = 0;
    for (const Value& step : steps.items())
        seconds += step[1].real();
    return seconds;
}

// Nobody walks faster than time goes by, but for what a delay has saved up.
bool is_too_soon(turn& now, double seconds) {
    double& spent = now.who.walked_until;
    const double from = std::max(spent, now.now - LONGEST_DELAY);
    if (from + seconds > now.now + MOST_SECONDS)
        return true;
    spent = from + seconds;
    return false;
}

// How the character stands, as far as the client tells.
Refusal take_stance(turn& now) {
    const Value& payload = now.payload;
    for (const char* key : {"direction", "facing"})
        if (payload.has(key) && !payload[key].is_whole(0, 7))
            return "invalid_payload";
    if ((payload.has("aim") && !payload["aim"].is_number()) ||
        (payload.has("running") && !payload["running"].is_boolean()))
        return "invalid_payload";
    if (payload.has("aim"))
        now.profile.set({"travel", "cordon", "aim"}, payload["aim"]);
    if (payload.has("direction"))
        now.profile.set({"travel", "cordon", "direction"}, payload["direction"]);
    if (payload.has("facing"))
        now.profile.set({"travel", "cordon", "direction"}, payload["facing"]);
    if (payload.has("running"))
        now.profile.set({"travel", "cordon", "running"},
                        payload["running"].boolean() && running(now.profile) > 1 && now.profile["stamina"].whole() > 0);
    now.profile.set({"travel", "cordon", "at"}, now.now);
    field::keep_pace(now.profile, now.now);
    return nullptr;
}

void walk(turn& now) {
    const std::string map = now.profile["travel"]["map_id"].text(), room = field_of(now.profile)["room"].text();
    const double scale = pace(now.seen), faster = running(now.profile);
    const double cost = geometry::rules()["run_stamina_per_second"].real();
    const geometry::Obstacles around = bodies(now.profile);
    double stamina = now.profile["stamina"].real() + now.profile["travel"]["stamina_remainder"].real();
    Point point = geometry::position(now.profile);
    for (const Value& step : now.payload["steps"].items()) {
        const bool runs = step[2].boolean() && faster > 1 && stamina > 0;
        point = geometry::move(point, room, static_cast<int>(step[0].whole()), step[1].real(), map,
                               scale * (runs ? faster : 1), around, is_first_person(now.payload));
        if (runs)
            stamina = std::max(0.0, stamina - step[1].real() * cost);
    }
    now.profile.set("stamina", cut(stamina));
    now.profile.set({"travel", "stamina_remainder"}, stamina - std::floor(stamina));
    whereabouts::move(now.profile, point);
}

// --- The commands

Refusal cordon_move(turn& now) {
    if (!geometry::active_profile(now.profile))
        return "cordon_resync";
    const Value& payload = now.payload;
    if (!payload["seq"].is_whole() || !valid_steps(payload["steps"]))
        return "invalid_payload";
    // Steps that were counted already, or that follow others which never came, change nothing: the answer tells the
    // client where it stands.
    if (payload["seq"].whole() != field_of(now.profile)["seq"].whole() + 1)
        return nullptr;
    if (is_too_soon(now, seconds_of(payload["steps"])))
        return "slow_down";
    walk(now);
    now.profile.set({"travel", "cordon", "seq"}, payload["seq"].whole());
    if (is_first_person(payload))
        now.profile.set({"travel", "cordon", "view"}, "3d");
    else
        now.profile.remove({"travel", "cordon", "view"});
    return take_stance(now);
}

Refusal cordon_sync(turn& now) {
    return geometry::active_profile(now.profile) ? take_stance(now) : "cordon_resync";
}

}

void field::keep_pace(Value& profile, double now) {
    if (field_of(profile).is_null())
        return;
    const std::string map = profile["travel"]["map_id"].text(), room = field_of(profile)["room"].text();
    const double speed = survival_model::speed_multiplier(profile, now) * geometry::room_speed(room, map);
    profile.set({"travel", "cordon", "speed_multiplier"},
                speed * (field_of(profile)["running"].boolean() ? running(profile) : 1));
}

Commands field_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {"cordon_move", cordon_move, {"invalid_payload", "cordon_resync", "slow_down"}, anything},
        {"cordon_sync", cordon_sync, {"invalid_payload", "cordon_resync"}, anything},
    };
    return TABLE;
}
