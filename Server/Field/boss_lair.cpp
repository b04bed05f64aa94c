#include "Server/Field/boss_lair.h"

#include <algorithm>

#include "Data/Models/ecology_model.h"
#include "Data/Models/geometry.h"
#include "Server/Travel/whereabouts.h"

namespace {

constexpr double LOOKS_AROUND = 90;

}

void boss_lair::begin_departure(field_moment& moment, const enemy& boss, std::string_view site) {
    // Nobody needs to be led out of the open.
    if (moment.run.room == "yard")
        return;
    moment.profile.set({"travel", "boss_departure"},
                       Value::record({{"departed", false},
                                      {"encounter", boss.corpse},
                                      {"site", site},
                                      {"boss", ecology_model::kind(boss.id)},
                                      {"map_id", moment.run.map},
                                      {"room", moment.run.room},
                                      {"deadline", moment.now + LOOKS_AROUND}}));
}

bool boss_lair::may_leave(const Value& profile) {
    const Value &departure = profile["travel"]["boss_departure"], &encounter = profile["adventure"]["encounter"];
    const std::string_view phase = encounter["phase"].view();
    return departure.is_record() && !departure["departed"].boolean() &&
           departure["map_id"] == profile["travel"]["map_id"] && departure["room"] == profile["travel"]["cordon"]["room"] &&
           phase != "field" && phase != "defeat";
}

void boss_lair::leave(Value& profile, double now) {
    profile.set({"travel", "boss_departure", "departed"}, true);
    profile.set({"adventure", "encounter"}, {});
    whereabouts::put(profile, profile["travel"]["map_id"].text(), "yard", now);
}

void boss_lair::go_on(field_moment& moment) {
    if (may_leave(moment.profile) && moment.profile["travel"]["boss_departure"]["deadline"].real() <= moment.now)
        return leave(moment.profile, moment.now);
    const auto fallen = std::ranges::find_if(moment.run.enemies, [](const enemy& one) {
        return !one.alive() && one.spec["world_boss"].boolean();
    });
    const bool has_timer = moment.cordon().has("boss_timer");
    if (fallen == moment.run.enemies.end()) {
        const bool is_over = moment.cordon()["boss_timer"]["respawn_at"].real() <= moment.now;
        if (has_timer && is_over)
            moment.profile.remove({"travel", "cordon", "boss_timer"});
    } else if (!has_timer) {
        moment.set("boss_timer", Value::record({{"respawn_at", moment.run.back[fallen->id]},
                                                {"corpse_until", fallen->died_at + enemy::LIES}}));
    }
}
