#include "Server/Worlds/presence.h"

#include <cmath>

#include "Data/Models/pvp_model.h"
#include "Data/Models/travel_model.h"
#include "Server/Gangs/under_flags.h"

namespace {

// Who leaves in the middle of a fight with players stays where he is for a while.
bool must_stay(const character* who, double now) {
    return who && pvp_model::fights(who->profile, now);
}

}

answer presence::hear(game& all, const call& request) {
    if (request.body["mode"].view() != "closed") {
        all.places.hear(request.account, all.now());
        return {};
    }
    const character* who = all.people.find(request.account, request.world);
    if (must_stay(who, all.now()))
        return {};
    all.places.leave(request.world, request.account, request.token);
    if (who && !all.places.has_seat(request.world, request.account))
        under_flags::leave(all, *who);
    return {};
}

answer presence::poll_journey(game& all, const call& request) {
    all.places.hear(request.account, all.now());
    character* who = all.people.find(request.account, request.world);
    if (!who)
        return refusal("player_not_found");
    all.people.put(*who, characters::present(*who, all.now()));
    const Value& profile = who->profile;
    const double left = travel_model::arrival_seconds(profile);
    return {200, Value::record({{"travelling", !profile["travel"]["journey"].is_null()},
                                {"seconds_left", std::isfinite(left) ? Value(left) : Value()},
                                {"attacked", !profile["adventure"]["encounter"].is_null()}})};
}

void presence::settle(game& all) {
    const Value fighting = all.kept.rows(
        "SELECT character FROM sections WHERE name = 'pvp' AND json_extract(value, '$.combat_until') > ?", {all.now()});
    for (const Value& row : fighting.items())
        if (character* who = all.people.by_id(row["character"].view()))
            who->used_at = all.now();
}
