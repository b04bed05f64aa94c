#include "Server/Field/encounters.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/area_progress.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Server/Field/crosses.h"

namespace {

// How long a cross stands.
constexpr double CROSS = 900;

}

std::string encounters::site(const field_run& run, const enemy& one) {
    const std::string own = run.map + "/" + geometry::room_data(run.room, run.map)["patrols"][one.band]["site"].text();
    return area_progress::definition(own).empty() ? run.map + "/roaming" : own;
}

bool encounters::is_beaten(const field_run& run, std::string_view site, std::string_view enemy) {
    const auto lives_there = [&](const Value& band) {
        return band["enemy"].view() == enemy && run.map + "/" + band["site"].text() == site;
    };
    const auto stands_there = [&](const ::enemy& one) {
        return one.alive() && one.group == enemy && encounters::site(run, one) == site;
    };
    return std::ranges::any_of(geometry::room_data(run.room, run.map)["patrols"].items(), lives_there) &&
           std::ranges::none_of(run.enemies, stands_there);
}

Value encounters::make(field_moment& moment, std::string_view phase, std::string_view site, const Value& enemy) {
    const int64_t number = moment.profile["adventure"]["sequence"].whole() + 1;
    moment.profile.set({"adventure", "sequence"}, number);
    Value made = Value::record({
        {"id", "field_" + std::to_string(number)},
        {"phase", phase},
        {"site", site},
        {"enemy_health", 0},
        {"hits", 0},
        {"enemy_hits", 0},
        {"round", 0},
        {"event_seq", 0},
        {"last_damage", 0},
        {"last_target", ""},
        {"incoming_damage", 1},
        {"deadline", moment.now},
        {"next_attack", moment.now},
        {"search_end", moment.now},
        {"updated_at", moment.now},
        {"weapons", Value::list()},
        {"loot", Value::list()},
        {"damage_events", Value::list()},
    });
    if (!enemy.is_null()) {
        Value spec = enemy;
        spec.remove("targets");
        spec.remove("merge");
        spec.remove("habit");
        made.set("enemy_spec", spec);
    }
    return made;
}

void encounters::defeat(field_moment& moment) {
    constexpr double JUST_NOW = 3;
    const Point here = geometry::position(moment.profile);
    Value spec = moment.profile["adventure"]["encounter"]["enemy_spec"];
    if (spec.is_null())
        spec = adventure_model::rules()["enemy"];
    moment.profile.set({"adventure", "encounter"}, make(moment, "defeat", moment.run.map + "/roaming", spec));
    moment.profile.set(
        {"adventure", "death_marker"},
        Value::record({{"id", "fallen_" + std::to_string(moment.profile["adventure"]["sequence"].whole())},
                       {"map_id", moment.run.map},
                       {"room", moment.run.room},
                       {"point", to_value(here)},
                       {"position", moment.profile["travel"]["position"]},
                       {"at", moment.now},
                       {"until", moment.now + CROSS}}));
    const enemy* killer = moment.run.find(moment.run.hurt.by);
    if (killer && moment.now < moment.run.hurt.last_at + JUST_NOW)
        moment.profile.set(
            {"adventure", "death_marker", "killer"},
            Value::record(
                {{"id", killer->id}, {"name", killer->spec["name"]}, {"level", killer->spec["level"].whole(1)}}));
    crosses::raise(moment);
    field::tell_deeds(moment);
    moment.set("riding", false);
    moment.set("running", false);
    moment.run.held = false;
}
