#include "Data/Models/creature_rig.h"

#include <algorithm>

#include "Data/Models/ecology_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"

namespace {

// How far a torn-off limb flies.
constexpr double FLIGHT = 208.001;

std::vector<std::string> legs_and_arms(const Value& rig) {
    std::vector<std::string> names;
    for (const char* side : {"left", "right"})
        for (int64_t number = 0; number < rig["leg_pairs"].whole(); number++)
            names.push_back(worded("%s_leg_%d", side, number));
    if (rig["has_arms"].boolean(true))
        names.insert(names.end(), {"left_arm", "right_arm"});
    return names;
}

bool valid_event(const Value& event, int64_t generation) {
    return event.is_record() && event.size() == 8 && event["part"].is_text() &&
           event["id"].text() == worded("%d:%s", generation, event["part"].text()) && event["at"].is_number() &&
           event["at"].real() >= 0 && event["angle"].is_number(0, TAU) && event["lift"].is_number(18, 34) &&
           event["direction"].is_whole(0, 7) && is_point(event["point"], 0, geometry::MAX_COORD) &&
           is_point(event["landing"], 0, geometry::MAX_COORD) &&
           to_point(event["point"]).distance(to_point(event["landing"])) <= FLIGHT;
}

}

const Value& creature_rig::rules() {
    static const Value& parsed = game_data::parsed("creature_rigs.json");
    return parsed;
}

const Value& creature_rig::definition(std::string_view enemy) {
    const Value &all = rules()["entities"], &own = all[enemy];
    return own.is_null() ? all[ecology_model::kind(enemy)] : own;
}

bool creature_rig::flies(std::string_view enemy) {
    return definition(enemy)["kind"].view() == "flying";
}

std::vector<std::string> creature_rig::limbs(const Value& rig) {
    const std::string_view kind = rig["kind"].view();
    if (kind == "biped")
        return {"left_arm", "right_arm", "left_leg", "right_leg"};
    if (kind == "quadruped" || kind == "swarm")
        return {"front_left", "front_right", "hind_left", "hind_right"};
    if (kind == "arthropod" || kind == "walker" || kind == "centipede")
        return legs_and_arms(rig);
    std::vector<std::string> names;
    if (kind == "flying")
        for (const Value& limb : rig["limbs"].items())
            names.push_back(limb.text());
    return names;
}

bool creature_rig::valid_events(const Value& body) {
    if (!body.has("limb_state"))
        return true;
    const Value& state = body["limb_state"];
    const Value& generation = state["generation"];
    if (!state.is_record() || state.size() != 2 || !generation.is_whole() ||
        generation.real() != body["generation"].real())
        return false;
    std::vector<std::string> left = limbs(definition(body["enemy_id"].view()));
    const Value& events = state["events"];
    if (!events.is_list() || events.empty() || events.size() > std::min<size_t>(3, left.size()))
        return false;
    for (const Value& event : events.items()) {
        // Each limb comes off once.
        if (!valid_event(event, generation.whole()) || std::erase(left, event["part"].text()) == 0)
            return false;
    }
    return true;
}
