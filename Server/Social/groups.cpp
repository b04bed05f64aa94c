/*
 * Carries out the group commands and builds the group's part of the snapshot. An invitation passes
 * through the invitations with the asker's group number attached; accepting takes it back out and
 * enters people into the group book. Leadership is stored nowhere: it is worked out from the order
 * of joining and from who is present whenever it is needed. Groups begun by players bear the
 * number of an invitation, those made by gather a negative one, and 0 means none.
 */
#include "Server/Social/groups.h"

#include <algorithm>

#include "Data/Models/social_limits.h"
#include "Server/Social/bots.h"
#include "Server/Social/invitations.h"
#include "Server/Social/social.h"

namespace {

void tell_others(game& all, const std::vector<std::string>& members, const character& who, std::string_view what) {
    for (const std::string& other : members)
        if (other != who.id)
            social::notify(all, other, "group", who.profile["display_name"].text() + std::string(what), who.id);
}

// Somebody without a group may invite; within one, only its present leader. The group's number
// goes along as `about`, "0" if he has none, so that accept can later tell whether he is still in
// the same group.
const char* invite(social_turn& now) {
    const std::vector<std::string> own = groups::members(now.all, now.who.id);
    if (!own.empty() && groups::leader(now.all, own) != &now.who)
        return "leader_only";
    if (own.size() >= social_limits::GROUP)
        return "group_full";
    if (!groups::members(now.all, now.target).empty())
        return "already_in_group";
    return invitations::ask(now.all, now.who, now.target, "group", std::to_string(now.all.groups.number(now.who.id)));
}

// The group begins with the first who comes.
const char* accept(social_turn& now) {
    if (!groups::members(now.all, now.who.id).empty())
        return "already_in_group";
    const Value invitation = invitations::take(now.all, now.who, "group", now.target);
    const character* asking = now.all.people.by_id(invitation["asking"].view());
    if (!asking || !social::is_present(now.all, *asking))
        return "invite_expired";
    // An asker who leads his group now is good enough. If he doesn't lead, the invitation holds
    // only while he is still in the group he asked for: with "7" noted it counts in group 7 and
    // has expired if he merely follows in group 9.
    const std::vector<std::string> theirs = groups::members(now.all, asking->id);
    // Whoever led them when he asked may have given way to an earlier leader since.
    if (!theirs.empty() && groups::leader(now.all, theirs) != asking &&
        invitation["about"].view() != std::to_string(now.all.groups.number(asking->id)))
        return "invite_expired";
    if (theirs.size() >= social_limits::GROUP)
        return "group_full";
    // The asker is entered before the newcomer, so he comes first in the order that decides who
    // leads. If he was left alone in an old group, join takes him out of it, and the invitation's
    // id becomes the new number.
    if (theirs.empty())
        now.all.groups.join(invitation["id"].whole(), asking->id);
    now.all.groups.join(now.all.groups.number(asking->id), now.who.id);
    tell_others(now.all, groups::members(now.all, now.who.id), now.who, " теперь в вашей группе.");
    return nullptr;
}

const char* decline(social_turn& now) {
    return invitations::decline(now.all, now.who, "group", now.target);
}

const char* leave(social_turn& now) {
    // The list is copied before he goes, since afterwards his own group is empty and nobody could
    // be told.
    const std::vector<std::string> members = groups::members(now.all, now.who.id);
    groups::part(now.all, now.who.id);
    tell_others(now.all, members, now.who, " больше не в группе.");
    return nullptr;
}

const char* kick(social_turn& now) {
    const std::vector<std::string> members = groups::members(now.all, now.who.id);
    if (members.empty() || groups::leader(now.all, members) != &now.who)
        return "leader_only";
    // The leader can't remove himself this way; he has to leave. Only the one removed is told.
    if (now.target == now.who.id || std::ranges::find(members, now.target) == members.end())
        return "player_not_in_group";
    groups::part(now.all, now.target);
    social::notify(now.all, now.target, "group", now.who.profile["display_name"].text() + " исключает вас из группы.",
                   now.who.id);
    return nullptr;
}

// One member as the reader sees him: the distance is measured from the reader's profile, so the
// same member's row differs from one snapshot to the next.
Value member(game& all, const character& who, character& other) {
    Value row = social::look(other);
    const Value& travel = other.profile["travel"];
    const bool is_here = social::is_present(all, other);
    row.set("online", is_here);
    row.set("connected", is_here);
    row.set("distance_km", social::distance_km(who.profile, other.profile));
    row.set("position", travel["position"]);
    row.set("world_position", travel["world_position"]);
    row.set("weapon", row["field"]["weapon"]);
    return row;
}

}

// Returns a copy on purpose of use: callers keep the list while they change the groups, which
// would empty the book's own.
std::vector<std::string> groups::members(game& all, std::string_view character) {
    return all.groups.of(character);
}

// The first in joining order who is a player and present. With a bot, an absent player and a
// present one, the third leads; as soon as the second is back, he does.
character* groups::leader(game& all, const std::vector<std::string>& members) {
    for (const std::string& id : members)
        if (character* one = bots::is_one(id) ? nullptr : all.people.by_id(id); one && social::is_present(all, *one))
            return one;
    return nullptr;
}

// The number is one below the lowest in use, and below zero in any case: an empty table or a
// lowest of 5 gives -1, a lowest of -3 gives -4. So it can't meet the number of a later
// invitation. Each person leaves his former group, and the order of the list is the order of
// joining.
void groups::gather(game& all, const std::vector<std::string>& people) {
    // Others are numbered by the invitation that they began with.
    const int64_t team =
        all.kept.row("SELECT min(coalesce(min(team), 0), 0) - 1 AS next FROM comrades")["next"].whole();
    for (const std::string& one : people)
        all.groups.join(team, one);
}

void groups::part(game& all, std::string_view character) {
    all.groups.part(character);
}

// When no player is present, the first of the group is named as leader, so that the field is
// always filled.
Value groups::shown(game& all, const character& who) {
    const std::vector<std::string> ids = members(all, who.id);
    if (ids.empty())
        return Value::record();
    Value people = Value::list();
    for (const std::string& id : ids)
        if (character* one = all.people.by_id(id))
            people.add(member(all, who, *one));
    const character* leads = leader(all, ids);
    return Value::record({{"leader", leads ? leads->id : ids.front()}, {"members", people}});
}

SocialCommands group_actions() {
    // Most codes of invite_group come from invitations::ask and its hindrances, so a new hindrance
    // brings a further code to this row.
    static const SocialCommand TABLE[] = {
        {"invite_group",
         invite,
         {"leader_only", "group_full", "already_in_group", "too_many_invites", "player_busy", "player_not_found",
          "player_offline", "player_dead", "player_travelling", "player_searching", "player_in_fight", "player_at_well",
          "player_crafting", "player_trading", "player_in_duel"}},
        {"accept_invite", accept, {"already_in_group", "invite_expired", "group_full"}},
        {"decline_invite", decline, {}},
        {"leave_group", leave, {}},
        {"kick_group", kick, {"leader_only", "player_not_in_group"}},
    };
    return TABLE;
}
