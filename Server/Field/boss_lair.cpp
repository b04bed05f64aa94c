#include "Server/Field/boss_lair.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "Data/Models/adventure_model.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/geometry.h"
#include "Server/Travel/whereabouts.h"

namespace {

constexpr double LOOKS_AROUND = 90;

// When the room's boss is back, and how long it lies there. Null while it lives, in whatever shape.
Value timer_of(const field_run& run, double now) {
    if (!run.joining.empty())
        return {};
    double back = std::numeric_limits<double>::infinity(), lies = 0;
    for (const enemy& one : run.enemies)
        if (one.spec["world_boss"].boolean()) {
            if (one.alive())
                return {};
            lies = std::max(lies, one.died_at + enemy::LIES);
        }
    for (const Entry& killed : run.back.entries())
        if (killed.value.real() > now && enemies::is_boss(killed.name()))
            back = std::min(back, killed.value.real());
    return std::isfinite(back) ? Value::record({{"respawn_at", back}, {"corpse_until", lies}}) : Value();
}

}

void boss_lair::begin_departure(field_moment& moment, const enemy& boss, std::string_view site) {
    // Nobody needs to be led out of the open, nor whoever has been carried out or waits for the boss's next shape.
    if (moment.run.room == "yard" || moment.cordon()["room"].view() != moment.run.room ||
        adventure_model::rules()["enemies"][boss.group].has("followed_by"))
        return;
    moment.profile.set({"travel", "boss_departure"}, Value::record({{"departed", false},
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
           departure["map_id"] == profile["travel"]["map_id"] &&
           departure["room"] == profile["travel"]["cordon"]["room"] && phase != "field" && phase != "defeat";
}

void boss_lair::leave(Value& profile, double now) {
    profile.set({"adventure", "encounter"}, {});
    whereabouts::put(profile, profile["travel"]["map_id"].text(), "yard", now);
}

void boss_lair::go_on(field_moment& moment) {
    if (may_leave(moment.profile) && moment.profile["travel"]["boss_departure"]["deadline"].real() <= moment.now)
        return leave(moment.profile, moment.now);
    const Value timer = timer_of(moment.run, moment.now);
    if (timer == moment.cordon()["boss_timer"])
        return;
    if (timer.is_null())
        moment.profile.remove({"travel", "cordon", "boss_timer"});
    else
        moment.set("boss_timer", timer);
}
