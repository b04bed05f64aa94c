/*
 * Compares a character's profile before and after a step and passes on two kinds of news. A fight
 * that has just begun is told to those of his group who are elsewhere; a world boss that has just
 * died goes into the profiles of the present players of his world. What was told already is
 * remembered in `called` and `world_event_seq`, so repeated calls with the same fight or boss stay
 * quiet.
 */
#include "Server/Social/tidings.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/adventure_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/pvp_model.h"
#include "Server/Social/groups.h"
#include "Server/Social/social.h"

namespace {

// Whoever hunts alone isn't heard of again and again.
constexpr double QUIET = 180;
constexpr size_t MOST_EVENTS = 5;

bool is_in_fight(const Value& profile) {
    return profile["adventure"]["encounter"]["phase"].view() == "field";
}

// Measured by the profile's own clock rather than the server's, so an older profile is judged as
// of its own moment.
bool fights_players(const Value& profile) {
    return pvp_model::state(profile)["combat_until"].real() > profile["travel"]["updated_at"].real();
}

bool are_together(const Value& one, const Value& other) {
    const Value &here = one["travel"], &there = other["travel"];
    return here["map_id"] == there["map_id"] && here["cordon"]["room"] == there["cordon"]["room"];
}

// Only the step into a fight counts, hence both profiles are asked. An attack by a player is told
// at once, even within `QUIET`; it sets `called` all the same and so delays the next news of an
// ordinary fight.
void call_the_group(game& all, character& who, const Value& before) {
    const bool by_players = fights_players(who.profile) && !fights_players(before);
    const double now = who.profile["travel"]["updated_at"].real();
    if (!by_players && (!is_in_fight(who.profile) || is_in_fight(before) || now < who.state["called"].real() + QUIET))
        return;
    who.state.set("called", now);
    const Value& travel = who.profile["travel"];
    const Value place = geometry::room_data(travel["cordon"]["room"].view(), travel["map_id"].view())["name"];
    const std::string told = who.profile["display_name"].text() + (by_players ? ": бой с игроком · " : ": бой · ") +
                             place.text("Сектор") + ".";
    for (const std::string& id : groups::members(all, who.id)) {
        const character* other = all.people.by_id(id);
        if (other && other->account && other != &who && !are_together(other->profile, who.profile))
            social::notify(all, id, "group_attack", told, who.id);
    }
}

// A boss that rises again in another shape isn't beaten yet.
const enemy* beaten_boss(const character& who) {
    // A death is news for ten seconds. Its time rounded up serves as the event's number: a boss
    // who died at 1000.2 gets 1001, and a profile that already holds 1001 doesn't report him
    // again.
    constexpr double NEWS = 10;
    const double now = who.profile["travel"]["updated_at"].real();
    const Value& rules = adventure_model::rules()["enemies"];
    const auto found = std::ranges::find_if(who.run.enemies, [&](const enemy& one) {
        return !one.alive() && one.spec["world_boss"].boolean() && !rules[one.group].has("followed_by") &&
               std::ceil(one.died_at) > who.profile["world_event_seq"].real() && now < one.died_at + NEWS;
    });
    return found == who.run.enemies.end() ? nullptr : &*found;
}

void tell_the_world(game& all, character& who) {
    const enemy* boss = beaten_boss(who);
    if (!boss)
        return;
    // Whoever fought beside him has heard of it by then, and tells it no more.
    const auto seq = static_cast<int64_t>(std::ceil(boss->died_at));
    const Value event =
        Value::record({{"seq", seq}, {"boss_name", boss->spec["name"]}, {"player_name", who.profile["display_name"]}});
    all.people.each([&](character& other) {
        if (!other.account || other.world != who.world || !social::is_present(all, other))
            return;
        Value profile = other.profile;
        Value events = profile["world_events"].is_list() ? profile["world_events"] : Value::list();
        events.add(event);
        // The sixth event pushes out the oldest, which stands first.
        if (events.size() > MOST_EVENTS)
            events.remove(0);
        profile.set("world_events", events);
        // The teller is among those visited, so this also keeps his next call from telling it
        // anew.
        profile.set("world_event_seq", seq);
        all.people.put(other, std::move(profile));
    });
}

}

void tidings::spread(game& all, character& who, const Value& before) {
    call_the_group(all, who, before);
    tell_the_world(all, who);
}
