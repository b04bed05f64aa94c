#include "Server/Social/boss_ready.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "Data/Models/adventure_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/random.h"
#include "Server/Arena/duels.h"
#include "Server/Social/bot_body.h"
#include "Server/Social/bots.h"
#include "Server/Social/groups.h"
#include "Server/Social/social.h"
#include "Server/Social/talk.h"
#include "Server/Travel/whereabouts.h"

namespace {

constexpr double HOLDS = 60;
// Of the leader's state.
constexpr std::string_view STATE = "boss_ready";

// A place where nobody lives but a great boss.
bool is_lair(std::string_view map, std::string_view room) {
    const Value patrols = geometry::room_data(room, map)["patrols"];
    return !patrols.empty() &&
           std::ranges::all_of(patrols.items(), [](const Value& band) { return band["boss"].boolean(); });
}

bool is_in(const Value& profile, std::string_view map, std::string_view room) {
    return profile["travel"]["map_id"].view() == map && profile["travel"]["cordon"]["room"].view() == room;
}

// He has killed it, and it isn't back yet.
bool is_empty(const field_run& run, const boss_ready::Way& way, double now) {
    const Value away = run.killed_in(way.map, way.room);
    return std::ranges::any_of(away.entries(), [&](const Entry& killed) { return killed.value.real() > now; });
}

// Those of his group whom one can ask; nobody when he is alone. Whoever is played by the server is
// asked while he goes along.
std::vector<character*> comrades(game& all, const character& who) {
    std::vector<character*> found;
    for (const std::string& id : groups::members(all, who.id))
        if (character* one = all.people.by_id(id);
            one && (one->account ? social::is_present(all, *one) : bot_body::is_out(*one, all.now())))
            found.push_back(one);
    return found.size() > 1 ? found : std::vector<character*>();
}

// With beasts, with players or in the pit: nobody is called away from there. Or he has just found something.
bool fights(game& all, const character& who) {
    return adventure_model::locked(who.profile) || pvp_model::fights(who.profile, all.now()) ||
           duels::active(all, who.id);
}

// Why somebody can't come along, as the leader is told; the first that holds.
struct Hindrance {
    const char* code;
    const char* told;
    bool (*holds)(game& all, const character& who, const Value& request);
};
constexpr Hindrance HINDRANCES[] = {
    {"boss_ready_location", " сейчас не рядом с вами.",
     [](game&, const character& who, const Value& request) {
         const Value& travel = who.profile["travel"];
         return travel["map_id"] != request["from"] || !travel["journey"].is_null() ||
                who.profile["health"].real() <= 0;
     }},
    {"player_busy", " сейчас не может: там бой или находка.",
     [](game& all, const character& who, const Value&) { return fights(all, who); }},
    {"location_level_required", " ещё не дотягивает до этого места.",
     [](game&, const character& who, const Value& request) {
         return request["map"] != request["from"] &&
                travel_model::too_dangerous(who.profile,
                                            travel_model::map_definition(request["map"].view())["level"].whole(1));
     }},
};

const Hindrance* hindrance(game& all, const character& who, const Value& request) {
    const auto* found =
        std::ranges::find_if(HINDRANCES, [&](const Hindrance& one) { return one.holds(all, who, request); });
    return found == std::end(HINDRANCES) ? nullptr : found;
}

void end(game& all, character& leader) {
    all.people.put_state(leader, STATE, {});
}

// What the group is asked just now, with whoever led it then. An attack ends it, and so does whoever leaves.
struct Request {
    character* leader = nullptr;
    Value asked;
    std::vector<character*> members;
};
Request standing(game& all, const character& who) {
    const std::vector<std::string> group = groups::members(all, who.id);
    for (const std::string& id : group) {
        character* leader = all.people.by_id(id);
        if (!leader || leader->state[STATE].is_null())
            continue;
        Request found{leader, leader->state[STATE], {}};
        const Value ready = found.asked["ready"];
        bool holds = found.asked["expires"].real() > all.now() && social::is_present(all, *leader);
        for (const Entry& member : ready.entries()) {
            character* one = all.people.by_id(member.name());
            holds = holds && one && std::ranges::count(group, one->id) &&
                    (!one->account || !hindrance(all, *one, found.asked));
            found.members.push_back(one);
        }
        if (holds && ready.has(who.id))
            return found;
        if (!holds)
            end(all, *leader);
    }
    return {};
}

const char* accept(social_turn& now) {
    const Request request = standing(now.all, now.who);
    if (!request.leader || request.asked["id"].view() != now.target)
        return "stale_command";
    Value asked = request.asked;
    asked.set({"ready", now.who.id}, true);
    now.all.people.put_state(*request.leader, STATE, asked);
    return nullptr;
}

const char* decline(social_turn& now) {
    const Request request = standing(now.all, now.who);
    if (!request.leader || request.asked["id"].view() != now.target)
        return "stale_command";
    end(now.all, *request.leader);
    for (const character* one : request.members)
        if (one != &now.who)
            social::notify(now.all, one->id, "group", now.who.profile["display_name"].text() + " пока не идёт в бой.",
                           now.who.id);
    return nullptr;
}

const char* enter(social_turn& now) {
    const Request request = standing(now.all, now.who);
    if (!request.leader || request.asked["id"].view() != now.target)
        return "stale_command";
    const auto ready = request.asked["ready"].entries();
    if (request.leader != &now.who || !std::ranges::all_of(ready, [](const Entry& one) { return one.value.boolean(); }))
        return "boss_ready_required";
    std::vector<changed_character> changed;
    for (character* one : request.members)
        changed.push_back(
            {*one, boss_ready::brought_in(one == &now.who ? characters::present(*one, now.all.now()) : one->profile,
                                          request.asked, static_cast<int>(changed.size()), now.all.now())});
    if (!now.all.people.put_all(std::move(changed)))
        return "invalid_profile";
    end(now.all, now.who);
    for (const character* one : request.members)
        if (one != &now.who)
            social::notify(now.all, one->id, "boss_ready_entered",
                           "Группа вошла: " + request.asked["name"].text() + ".", request.asked["id"].view());
    now.reply.set("joined_battle", true);
    return nullptr;
}

}

bool boss_ready::concerns(const turn& now, const Way& way) {
    if (!is_lair(way.map, way.room) || is_empty(now.run, way, now.now))
        return false;
    const std::vector<character*> group = comrades(now.all, now.who);
    // Whoever comes later goes in to them.
    return !group.empty() && std::ranges::none_of(group, [&](const character* one) {
        return one != &now.who && is_in(one->profile, way.map, way.room);
    });
}

Refusal boss_ready::call(turn& now, const Way& way) {
    const std::vector<character*> group = comrades(now.all, now.who);
    if (groups::leader(now.all, groups::members(now.all, now.who.id)) != &now.who)
        return "boss_ready_required";
    if (adventure_model::locked(now.profile))
        return "encounter_active";
    if (pvp_model::fights(now.profile, now.now))
        return "gang_under_fire";
    if (std::ranges::any_of(group, [&](const character* one) { return standing(now.all, *one).leader; }))
        return "boss_ready_pending";
    Value asked = Value::record({{"id", random_hex(8)},
                                 {"name", way.name},
                                 {"from", now.profile["travel"]["map_id"]},
                                 {"map", way.map},
                                 {"room", way.room},
                                 {"arrival", to_value(way.arrival)},
                                 {"ahead", to_value(way.ahead)},
                                 {"expires", now.all.now() + HOLDS}});
    Value ready = Value::record();
    for (const character* one : group) {
        if (const Hindrance* found = one == &now.who || !one->account ? nullptr : hindrance(now.all, *one, asked)) {
            social::notify(now.all, now.who.id, "group", one->profile["display_name"].text() + found->told, one->id);
            return found->code;
        }
        ready.set(one->id, one == &now.who);
    }
    asked.set("ready", ready);
    now.all.people.put_state(now.who, STATE, asked);
    for (const character* one : group)
        if (bots::is_one(one->id))
            talk::hear(now.all, one->id, STATE, asked["id"].view());
    return nullptr;
}

Value boss_ready::brought_in(Value profile, const Value& where, int place, double now) {
    const Point ahead = to_point(where["ahead"]), aside = Point{-ahead.y, ahead.x}.direction();
    const Point wanted = to_point(where["arrival"]) + aside * (place % 2 ? 1 : -1) * ((place + 1) / 2) * 50;
    const std::string map = where["map"].text(), room = where["room"].text();
    whereabouts::put(profile, map, room, whereabouts::free_point(wanted, room, map), now);
    whereabouts::face(profile, ahead);
    return profile;
}

Value boss_ready::shown(game& all, const character& who) {
    const Request request = standing(all, who);
    if (!request.leader)
        return Value::record();
    Value members = Value::list();
    for (const character* one : request.members)
        members.add(Value::record(
            {{"id", one->id}, {"name", one->profile["display_name"]}, {"ready", request.asked["ready"][one->id]}}));
    return Value::record({{"id", request.asked["id"]},
                          {"name", request.asked["name"]},
                          {"members", members},
                          {"self", who.id},
                          {"leader", request.leader->id},
                          {"server_time", all.now()},
                          {"expires", request.asked["expires"]}});
}

SocialCommands boss_ready_actions() {
    static const SocialCommand TABLE[] = {
        {"boss_ready_accept", accept, {"stale_command"}},
        {"boss_ready_decline", decline, {"stale_command"}},
        {"boss_ready_enter", enter, {"stale_command", "boss_ready_required", "invalid_profile"}},
    };
    return TABLE;
}
