#include "Server/Field/walking.h"

#include <algorithm>
#include <utility>

#include "Data/Models/field_fight.h"
#include "Data/Models/points.h"
#include "Data/Models/survival_model.h"
#include "Data/Models/transport_model.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/number.h"
#include "Server/Field/weapons.h"
#include "Server/Field/wear.h"
#include "Server/Progress/deeds.h"
#include "Server/Travel/whereabouts.h"
#include "Server/areas.h"

namespace {

constexpr size_t MOST_STEPS = 24;
// What a connection that was held up may make up for.
constexpr double LONGEST_DELAY = 5;
// The same for whoever is hunted: nobody saves up his steps to vanish from a fight.
constexpr double DELAY_IN_FIGHT = 2;
constexpr double HAIR = 1e-6;
// Kilometres: not every step is worth a line in the journal.
constexpr double TOLD_AFTER = 0.1;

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

bool is_step(const Value& step) {
    return step.size() == 3 && step[0].is_whole(0, 7) && step[1].is_number(0, walking::MOST_SECONDS) &&
           step[2].is_boolean();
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
        now.field.set("aim", wrapped(payload["aim"].real()));
    if (payload.has("direction"))
        now.field.set("direction", payload["direction"]);
    if (payload.has("facing"))
        now.field.set("direction", payload["facing"]);
    if (payload.has("running"))
        now.field.set("running", payload["running"].boolean() && running(now.profile) > 1 &&
                                     now.profile["stamina"].whole() > 0 && !field_of(now.profile)["riding"].boolean());
    now.field.set("at", now.now);
    walking::keep_pace(now.profile, now.now);
    return nullptr;
}

void walk(turn& now) {
    const std::string map = now.profile["travel"]["map_id"].text(), room = field_of(now.profile)["room"].text();
    const double scale = walking::pace(now.seen), faster = running(now.profile);
    const double cost = travel_model::running_cost(now.profile, now.now);
    const geometry::Obstacles around = field_fight::bodies(now.seen);
    const double all = walking::seconds_of(now.payload["steps"], 1);
    double stamina = now.profile["stamina"].real() + now.profile["travel"]["stamina_remainder"].real(), walked = 0,
           way = 0;
    Point point = geometry::position(now.profile);
    for (const Value& step : now.payload["steps"].items()) {
        const bool runs = step[2].boolean() && faster > 1 && stamina > 0;
        const Point from = point;
        point = geometry::move(point, room, static_cast<int>(step[0].whole()), step[1].real(), map,
                               scale * (runs ? faster : 1), around, is_first_person(now.payload));
        way += from.distance(point);
        if (runs)
            stamina = std::max(0.0, stamina - step[1].real() * cost);
        walked += step[1].real();
        walking::note(now, point, walked, all);
    }
    now.profile.set("stamina", cut(stamina));
    now.profile.set({"travel", "stamina_remainder"}, stamina - std::floor(stamina));
    walking::arrive(now, point, way * geometry::meters_per_pixel());
}

// --- The commands

Refusal cordon_move(turn& now) {
    if (!geometry::active_profile(now.profile))
        return "cordon_resync";
    const Value& payload = now.payload;
    if (!payload["seq"].is_whole() || !walking::valid_steps(payload["steps"], is_step))
        return "invalid_payload";
    // Steps that were counted already, or that follow others which never came, change nothing: the answer tells the
    // client where it stands. So does one to steps of somebody who has fallen meanwhile.
    const bool is_next = payload["seq"].whole() == field_of(now.profile)["seq"].whole() + 1;
    if (!is_next || field_of(now.profile)["riding"].boolean() || now.profile["health"].whole() <= 0) {
        field::go_on(now.field);
        return nullptr;
    }
    if (walking::is_too_soon(now, walking::seconds_of(payload["steps"], 1)))
        return "slow_down";
    const Point before = geometry::position(now.profile);
    walk(now);
    if (geometry::position(now.profile) != before)
        now.run.walk(now.now);
    now.field.set("seq", payload["seq"].whole());
    if (is_first_person(payload))
        now.field.set("view", "3d");
    else
        now.profile.remove({"travel", "cordon", "view"});
    field::go_on(now.field);
    if (const Refusal refused = take_stance(now))
        return refused;
    weapons::pull(now.field, {payload["fire"].boolean(), payload["ads"].boolean()}, now.seen);
    return nullptr;
}

Refusal cordon_sync(turn& now) {
    if (!geometry::active_profile(now.profile))
        return "cordon_resync";
    if (const Refusal refused = take_stance(now))
        return refused;
    weapons::pull(now.field, {}, now.seen);
    return nullptr;
}

}

bool walking::valid_steps(const Value& steps, bool (*is_step)(const Value& step)) {
    if (!steps.is_list() || steps.empty() || steps.size() > MOST_STEPS || !std::ranges::all_of(steps.items(), is_step))
        return false;
    const size_t seconds_at = steps[0].size() == 3 ? 1 : 0;
    return seconds_of(steps, seconds_at) <= MOST_SECONDS + HAIR;
}

double walking::seconds_of(const Value& steps, size_t seconds_at) {
    double seconds = 0;
    for (const Value& step : steps.items())
        seconds += step[seconds_at].real();
    return seconds;
}

bool walking::is_too_soon(turn& now, double seconds) {
    double& spent = now.who.walked_until;
    const bool fights = now.profile["adventure"]["encounter"]["phase"].view() == "field" || field::is_duel(now.profile);
    const double from = std::max(spent, now.now - (fights ? DELAY_IN_FIGHT : LONGEST_DELAY));
    if (from + seconds > now.now + MOST_SECONDS)
        return true;
    spent = from + seconds;
    return false;
}

double walking::pace(const Value& profile) {
    const Value& field = field_of(profile);
    return field["speed_multiplier"].real(1) / (field["running"].boolean() ? running(profile) : 1);
}

// The steps end now. They began when they took so long, or when the client was last heard of.
void walking::note(turn& now, Point point, double after, double all) {
    const double from = std::max(now.run.heard_at, now.now - all);
    now.run.way.add(from + (now.now - from) * after / std::max(HAIR, all), point);
}

void walking::arrive(turn& now, Point point, double metres) {
    whereabouts::move(now.profile, point);
    const bool rides = field_of(now.profile)["riding"].boolean();
    double& way = rides ? now.run.driven : now.run.walked;
    way += metres / 1000;
    if (way < TOLD_AFTER)
        return;
    if (!rides)
        wear::walk(now.field, way);
    deeds::report(now.profile, {rides ? deed::Kind::drove : deed::Kind::walked, {}, std::exchange(way, 0)}, now.now);
}

void walking::keep_pace(Value& profile, double now) {
    if (field_of(profile).is_null())
        return;
    const std::string map = profile["travel"]["map_id"].text(), room = field_of(profile)["room"].text();
    const double speed = survival_model::speed_multiplier(profile, now) * geometry::room_speed(room, map);
    const bool rides = field_of(profile)["riding"].boolean();
    // What a vehicle adds, it adds to a run.
    const double vehicle = rides ? transport_model::rules(profile)["speed_multiplier"].real(1) : 1;
    const double faster = rides || field_of(profile)["running"].boolean() ? vehicle * running(profile) : 1;
    profile.set({"travel", "cordon", "speed_multiplier"}, speed * faster);
}

Commands walking_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {"cordon_move", cordon_move, {"invalid_payload", "cordon_resync", "slow_down"}, anything, true},
        {"cordon_sync", cordon_sync, {"invalid_payload", "cordon_resync"}, anything},
    };
    return TABLE;
}
