#include "Server/Arena/finder.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/social_limits.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Platform/Files/packaged.h"
#include "Server/Arena/arena.h"
#include "Server/Arena/hall.h"
#include "Server/Field/ways.h"
#include "Server/Social/boss_ready.h"
#include "Server/Social/bot_body.h"
#include "Server/Social/bots.h"
#include "Server/Social/groups.h"
#include "Server/Social/invitations.h"
#include "Server/Social/trades.h"
#include "Server/Travel/whereabouts.h"

namespace {

constexpr std::string_view AREA = "finder";
// Seconds: for an answer, and between two of the server's people.
constexpr double ANSWERS = 20, SOONEST = 1.5, LATEST = 4;
// For so long after a fight the way back stays open. A long fight is noted only now and then.
constexpr double WAY_BACK = 600, NOTED = 30;
// Field units from the boss at which the group arrives.
constexpr double AWAY = 800;

const Value& bosses() {
    static const Value all = json::read(packaged::text("Data/Server/arena.json")).value_or(Value())["bosses"];
    return all;
}

const Value& kind_of(const Value& boss) {
    return adventure_model::rules()["enemies"][boss["id"].view()];
}

bool is_closed(const Value& profile, const Value& boss) {
    return boss.has("quest") && !campaign_model::done(profile, boss["quest"].view());
}

bool is_of_level(const Value& profile, const Value& boss) {
    const int64_t level = profile["level"].whole(1);
    return level >= boss["from"].whole() && level <= boss["to"].whole();
}

bool is_in_lair(const Value& profile, const Value& boss) {
    const Value& travel = profile["travel"];
    return travel["map_id"] == boss["map"] && travel["cordon"]["room"] == boss["room"];
}

// When it will live again for him; 0 while it does.
double back_at(const character& who, const Value& boss) {
    double at = 0;
    for (const Entry& killed : who.run.killed_in(boss["map"].view(), boss["room"].view()).entries())
        if (adventure_model::rules()["enemies"][ecology_model::kind(killed.name())]["world_boss"].boolean())
            at = std::max(at, killed.value.real());
    return at;
}

std::vector<gathering>& gatherings(game& all) {
    return arena_hall::of(all).gatherings;
}

gathering* gathering_of(game& all, std::string_view who) {
    if (!all.hall)
        return nullptr;
    const auto found =
        std::ranges::find_if(all.hall->gatherings, [who](const gathering& one) { return one.since.contains(who); });
    return found == all.hall->gatherings.end() ? nullptr : &*found;
}

// Of the players alone: of the others nobody knows that they look for company.
int64_t waiting(game& all, std::string_view world, const Value& boss) {
    int64_t count = 0;
    if (all.hall)
        for (const gathering& one : all.hall->gatherings)
            if (one.world == world && one.boss == boss["id"].view())
                count += std::ranges::count_if(one.people, [](const auto& who) { return !bots::is_one(who); });
    return count;
}

// --- Who comes along

// People of about the boss's level who have nothing else to do. Whoever has no gun of his own counts as weaker, and
// those to whom the boss is closed come only when there is nobody else.
std::string next_companion(game& all, const gathering& its, const Value& boss) {
    constexpr size_t CHOICE = 5;
    constexpr int64_t BARE_HANDS = 8;
    const int64_t level = kind_of(boss)["level"].whole(1);
    struct Companion {
        bool is_closed_out;
        int64_t apart;
        std::string id;
        auto operator<=>(const Companion&) const = default;
    };
    std::vector<Companion> free;
    for (const std::string& id : bots::everybody(its.world)) {
        const Value person = bots::person(id);
        character* one = person["pvp"].boolean() || its.since.contains(id) ? nullptr : all.people.by_id(id);
        if (!one || bot_body::is_out(*one, all.now()) || !groups::members(all, id).empty() || duels::active(all, id) ||
            trades::active(all, id) || gathering_of(all, id))
            continue;
        const bool is_armed = person["wears"].has("primary_weapon") || person["wears"].has("secondary_weapon");
        free.push_back(
            {!is_of_level(person, boss), std::abs(person["level"].whole() - level) + (is_armed ? 0 : BARE_HANDS), id});
    }
    if (free.empty())
        return {};
    std::ranges::sort(free);
    if (!free.front().is_closed_out)
        std::erase_if(free, [](const Companion& one) { return one.is_closed_out; });
    Random chance = Random::free();
    return free[static_cast<size_t>(chance.whole(0, static_cast<int64_t>(std::min(CHOICE, free.size())) - 1))].id;
}

// What keeps him from going there just now; null when nothing does.
const char* obstacle(game& all, const character& who) {
    const Value& travel = who.profile["travel"];
    if (travel["cordon"]["riding"].boolean())
        return "finder_riding";
    const bool is_away = !geometry::active(travel["map_id"].view()) || invitations::occupation(who.profile) ||
                         pvp_model::fights(who.profile, all.now()) || duels::active(all, who.id) ||
                         trades::active(all, who.id);
    return is_away ? "finder_refused_here" : nullptr;
}

// Somebody else takes his place after a moment.
void leave(game& all, gathering& its, const std::string& who) {
    its.next_at = std::max(its.next_at, all.now() + SOONEST);
    its.since.erase(who);
    std::erase(its.people, who);
    its.ready.clear();
    its.expires = 0;
}

// Whoever has gone, or goes with others now, isn't waited for.
void tidy(game& all, gathering& its) {
    for (const std::string& id : std::vector(its.people)) {
        const character* who = bots::is_one(id) ? nullptr : all.people.by_id(id);
        if (!bots::is_one(id) && (!who || !social::is_present(all, *who) || !groups::members(all, who->id).empty()))
            leave(all, its, id);
    }
    // The server's people come for players only.
    if (std::ranges::all_of(its.people, bots::is_one))
        its.people.clear();
}

bool is_busy(game& all, const std::string& id) {
    const character* who = bots::is_one(id) ? nullptr : all.people.by_id(id);
    return who && obstacle(all, *who);
}

// Nobody is asked, and nobody taken away, in the middle of a fight.
bool are_free(game& all, const gathering& its) {
    return std::ranges::none_of(its.people, [&](const std::string& id) { return is_busy(all, id); });
}

void begin(game& all, std::string_view world, std::string_view boss, const std::string& who, double since) {
    gatherings(all).push_back({.id = random_hex(8),
                               .world = std::string(world),
                               .boss = std::string(boss),
                               .people = {who},
                               .since = {{who, since}},
                               .next_at = all.now() + LATEST,
                               .ready = {}});
}

// When five are together and one of them is busy, somebody else takes his place, and he looks on by himself.
void give_way(game& all) {
    for (size_t i = 0; i < gatherings(all).size(); i++) {
        const gathering its = gatherings(all)[i];
        const auto waits = [&](const std::string& id) { return !bots::is_one(id) && !is_busy(all, id); };
        if (its.expires > 0 || its.people.size() < social_limits::GROUP || std::ranges::none_of(its.people, waits))
            continue;
        for (const std::string& id : its.people)
            if (is_busy(all, id)) {
                leave(all, gatherings(all)[i], id);
                begin(all, its.world, its.boss, id, its.since.find(id)->second);
            }
    }
}

void fill(game& all, gathering& its, const Value& boss) {
    const double now = all.now();
    Random chance = Random::free();
    while (its.people.size() < social_limits::GROUP && now >= its.next_at) {
        its.next_at += chance.real(SOONEST, LATEST);
        const std::string next = next_companion(all, its, boss);
        if (next.empty())
            return;
        its.people.push_back(next);
        its.since[next] = now;
    }
    if (its.people.size() < social_limits::GROUP || !are_free(all, its))
        return;
    // Others may have been asked before: this is another question.
    its.id = random_hex(8);
    its.expires = now + ANSWERS;
}

// --- To the lair

// On the way that one would come there, so that nothing parts them from the boss.
Point on_the_way(Point home, Point spawn, std::string_view room, std::string_view map) {
    double left = AWAY;
    Point place = home;
    for (const Point corner : ways::route(home, spawn, room, map)) {
        const Point way = corner - place;
        if (way.length() >= left)
            return place + way.direction() * left;
        left -= way.length();
        place = corner;
    }
    return place;
}

Value arrival(const Value& boss) {
    const std::string map = boss["map"].text(), room = boss["room"].text();
    const Value& lair = geometry::room_data(room, map);
    const Point spawn = to_point(lair["spawn"]);
    Point home = spawn;
    for (const Value& band : lair["patrols"].items())
        if (band["enemy"] == boss["id"])
            home = ways::spot(to_point(band["home"]), room, map);
    const Point arrival = whereabouts::free_point(on_the_way(home, spawn, room, map), room, map);
    return Value::record(
        {{"map", map}, {"room", room}, {"arrival", to_value(arrival)}, {"ahead", to_value(home - arrival)}});
}

void take_there(game& all, const gathering& its, const Value& boss) {
    const Value where = arrival(boss);
    std::vector<std::string> group = its.people;
    // A player leads: the others go where he goes.
    std::ranges::stable_partition(group, [](const std::string& id) { return !bots::is_one(id); });
    groups::gather(all, group);
    int place = 0;
    for (const std::string& id : group) {
        character* who = all.people.by_id(id);
        if (!who || bots::is_one(id))
            continue;
        const Value from = whereabouts::mark(who->profile);
        if (!all.people.put(*who,
                            boss_ready::brought_in(characters::present(*who, all.now()), where, place++, all.now())))
            continue;
        all.people.put_state(*who, AREA,
                             Value::record({{"boss", boss["id"]}, {"from", from}, {"until", all.now() + WAY_BACK}}));
        social::notify(all, id, "boss_ready_entered", "Группа на месте: " + kind_of(boss)["name"].text() + ".", its.id);
    }
}

// True as long as it goes on.
bool go_on_with(game& all, gathering& its) {
    const double now = all.now();
    const Value boss = rows::find(bosses(), "id", its.boss);
    tidy(all, its);
    if (its.people.empty())
        return false;
    if (its.expires == 0) {
        fill(all, its, boss);
        return true;
    }
    // They make up their minds one after the other.
    for (size_t i = 0; i < its.people.size(); i++)
        if (bots::is_one(its.people[i]) && now > its.expires - ANSWERS + 1.5 + 0.9 * static_cast<double>(i))
            its.ready.insert(its.people[i]);
    if (its.ready.size() == its.people.size() && are_free(all, its)) {
        take_there(all, its, boss);
        return false;
    }
    if (now >= its.expires) {
        const std::set ready = std::exchange(its.ready, {});
        its.expires = 0;
        for (const std::string& id : std::vector(its.people)) {
            if (ready.contains(id))
                continue;
            if (!bots::is_one(id))
                social::notify(all, id, "declined", "Вы не ответили: группа ищет другого. Ваш поиск окончен.", its.id);
            leave(all, its, id);
        }
    }
    return true;
}

// --- Back again

bool fights_there(const Value& profile, const Value& boss) {
    return is_in_lair(profile, boss) && adventure_model::locked(profile);
}

// Those of the server's people who came along go their own ways again.
void say_goodbye(game& all, character& who) {
    all.people.put_state(who, AREA, {});
    for (const std::string& id : groups::members(all, who.id))
        if (bots::is_one(id))
            groups::part(all, id);
}

// The way back closes ten minutes after the last blow.
void watch_way_back(game& all, character& who) {
    Value its = who.state[AREA];
    if (!its.is_record())
        return;
    const double now = all.now();
    if (fights_there(who.profile, rows::find(bosses(), "id", its["boss"]))) {
        if (its["until"].real() > now + WAY_BACK - NOTED)
            return;
        its.set("until", now + WAY_BACK);
        return all.people.put_state(who, AREA, its);
    }
    if (its["until"].real() <= now)
        say_goodbye(all, who);
}

// --- Actions

const char* look_for_company(social_turn& now) {
    const Value boss = rows::find(bosses(), "id", now.target);
    const Value& profile = now.who.profile;
    if (boss.is_null() || !is_of_level(profile, boss))
        return "finder_level";
    if (is_closed(profile, boss))
        return "finder_quest";
    // Whoever looks again has done with those who came along last time.
    if (now.who.state[AREA].is_record() &&
        !fights_there(profile, rows::find(bosses(), "id", now.who.state[AREA]["boss"])))
        say_goodbye(now.all, now.who);
    if (!groups::members(now.all, now.who.id).empty())
        return "finder_in_group";
    if (const char* busy = obstacle(now.all, now.who)) {
        arena::tell_of_fight(now.all, now.who);
        return busy;
    }
    if (gathering_of(now.all, now.who.id))
        return "arena_already_queued";
    if (back_at(now.who, boss) > now.all.now())
        return "boss_unavailable";
    auto& open = gatherings(now.all);
    auto its = std::ranges::find_if(open, [&](const gathering& one) {
        return one.world == now.who.world && one.boss == now.target && one.expires == 0 &&
               one.people.size() < social_limits::GROUP;
    });
    if (its == open.end()) {
        begin(now.all, now.who.world, now.target, now.who.id, now.all.now());
        return nullptr;
    }
    its->people.push_back(now.who.id);
    its->since[now.who.id] = now.all.now();
    return nullptr;
}

const char* stop_looking(social_turn& now) {
    finder::part(now.all, now.who.id);
    return nullptr;
}

const char* show_board(social_turn& now) {
    Value rows = Value::list();
    for (const Value& boss : bosses().items()) {
        const double back = back_at(now.who, boss);
        bool is_fought = false;
        now.all.people.each([&](const character& one) {
            is_fought |=
                one.world == now.who.world && fights_there(one.profile, boss) && social::is_present(now.all, one);
        });
        Value row = Value::record({{"id", boss["id"]},
                                   {"name", kind_of(boss)["name"]},
                                   {"place", travel_model::map_definition(boss["map"].view())["name"]},
                                   {"min_level", boss["from"]},
                                   {"max_level", boss["to"]},
                                   {"status", back > now.all.now() ? "respawn"
                                              : is_fought          ? "battle"
                                                                   : "there"},
                                   {"until", back},
                                   {"waiting", waiting(now.all, now.who.world, boss)},
                                   {"fits", is_of_level(now.who.profile, boss) && !is_closed(now.who.profile, boss) &&
                                                back <= now.all.now()}});
        if (is_closed(now.who.profile, boss))
            row.set("closed", true);
        rows.add(row);
    }
    now.reply.set("finder_board", Value::record({{"server_time", now.all.now()}, {"rows", rows}}));
    return nullptr;
}

const char* go_back(social_turn& now) {
    const Value its = now.who.state[AREA];
    if (!its.is_record() || its["until"].real() <= now.all.now())
        return "finder_no_way_back";
    Value profile = characters::present(now.who, now.all.now());
    if (adventure_model::locked(profile) || profile["health"].real() <= 0 || duels::active(now.all, now.who.id) ||
        pvp_model::fights(profile, now.all.now()))
        return "finder_fight_first";
    whereabouts::go_back(profile, its["from"], now.all.now());
    if (!now.all.people.put(now.who, profile))
        return "invalid_profile";
    say_goodbye(now.all, now.who);
    now.reply.set("inventory_changed", true);
    return nullptr;
}

// --- What he sees of it

Value shown_match(game& all, const gathering& its, std::string_view self) {
    Value cards = Value::list(), ready = Value::list();
    for (const std::string& id : its.people)
        cards.add(arena::card(all, *all.people.by_id(id)));
    for (const std::string& id : its.ready)
        ready.add(id);
    return Value::record({{"id", its.id},
                          {"mode", "boss"},
                          {"self", self},
                          {"cards", cards},
                          {"ready", ready},
                          {"name", adventure_model::rules()["enemies"][its.boss]["name"]},
                          {"expires", its.expires},
                          {"seconds", ANSWERS},
                          {"server_time", all.now()}});
}

}

void finder::go_on(game& all) {
    // However many players ask.
    constexpr double EVERY = 0.5;
    arena_hall& hall = arena_hall::of(all);
    if (all.now() < hall.gathered_at + EVERY)
        return;
    hall.gathered_at = all.now();
    std::erase_if(hall.gatherings, [&](gathering& its) { return !go_on_with(all, its); });
    give_way(all);
    all.people.each([&](character& who) { watch_way_back(all, who); });
}

Value finder::shown(game& all, const character& who) {
    const double now = all.now();
    Value shown = Value::record();
    if (const Value& its = who.state[AREA]; its.is_record())
        shown.set("back", Value::record({{"place", travel_model::map_definition(its["from"]["map_id"].view())["name"]},
                                         {"until", its["until"]},
                                         {"server_time", now}}));
    const gathering* its = gathering_of(all, who.id);
    if (its && its->expires > 0)
        shown.set("match", shown_match(all, *its, who.id));
    else if (its)
        shown.set("queue", Value::record({{"boss", its->boss},
                                          {"name", adventure_model::rules()["enemies"][its->boss]["name"]},
                                          {"waiting", static_cast<int64_t>(its->people.size())},
                                          {"need", static_cast<int64_t>(social_limits::GROUP)},
                                          {"since", its->since.find(who.id)->second},
                                          {"server_time", now}}));
    return shown;
}

bool finder::is_called(game& all, std::string_view character) {
    const gathering* its = gathering_of(all, character);
    return its && its->expires > 0;
}

void finder::part(game& all, std::string_view character) {
    if (gathering* its = gathering_of(all, character))
        leave(all, *its, std::string(character));
}

const char* finder::answer(game& all, const character& who, std::string_view id, bool comes) {
    gathering* its = gathering_of(all, who.id);
    if (!its || its->id != id || its->expires == 0)
        return "stale_command";
    if (comes)
        its->ready.insert(who.id);
    else
        leave(all, *its, who.id);
    return nullptr;
}

SocialCommands finder_actions() {
    using enum SocialCommand::Repeated;
    static const SocialCommand TABLE[] = {
        {"finder_board", show_board, {}, asks_anew},
        {"finder_queue",
         look_for_company,
         {"finder_level", "finder_quest", "finder_in_group", "finder_riding", "finder_refused_here",
          "arena_already_queued", "boss_unavailable"}},
        {"finder_leave", stop_looking, {}},
        {"finder_return", go_back, {"finder_no_way_back", "finder_fight_first", "invalid_profile"}},
    };
    return TABLE;
}
