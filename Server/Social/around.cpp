// Who is around, how others look, and a closer look at one of them.
#include <algorithm>
#include <functional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "Data/Models/points.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/vision_model.h"
#include "Platform/Core/number.h"
#include "Server/Arena/duels.h"
#include "Server/Social/bot_body.h"
#include "Server/Social/bots.h"
#include "Server/Social/groups.h"
#include "Server/Social/social.h"
#include "Server/Travel/whereabouts.h"

namespace {

constexpr size_t MOST_NEARBY = 24;

// Somebody as he stands in the field. Numbers that hardly change are rounded, so that answers stay short.
Value make_look(const character& other) {
    const Value& profile = other.profile;
    const Value& field = profile["travel"]["cordon"];
    Value worn = Value::record();
    for (const Entry& slot : profile["equipment"].entries())
        if (slot.value.is_record())
            worn.set(slot.name(), slot.value);
    Value there = Value::record({{"room", field["room"]},
                                 {"point", field["point"]},
                                 {"seq", field["seq"]},
                                 {"sample_at", field["at"].real()},
                                 {"aim", social::hundredths(field["aim"].real())},
                                 {"riding", field["riding"].boolean()}});
    for (const char* key : {"weapon", "shot_id", "shot_at", "shot_kind", "projectiles"})
        if (!field[key].is_null())
            there.set(key, field[key]);
    // Nobody is shown more than his last shot.
    if (const Value last = rows::find(field["shot_traces"], "id", field["shot_id"]); !last.is_null())
        there.set("shot_traces", Value::list({last}));
    if (field["riding"].boolean())
        there.set("drive_heading", field["drive"]["heading"]);
    Value lights = Value::record();
    for (const char* kind : {"flashlight", "nvg"})
        if (vision_model::active(profile, kind))
            lights.set(kind, vision_model::spec(profile, kind));
    there.set("vision", lights);
    return Value::record({{"id", other.id},
                          {"name", profile["display_name"]},
                          {"level", profile["level"]},
                          {"online", true},
                          {"map_id", profile["travel"]["map_id"]},
                          {"equipment", worn},
                          {"health", profile["health"]},
                          {"max_health", profile["stats"]["health"]},
                          {"pvp", pvp_model::state(profile)["enabled"].boolean()},
                          {"gang_name", profile["gang"]["name"].text()},
                          {"gang_color", profile["gang"]["color"].whole()},
                          {"name_color", profile["name_color"].text()},
                          {"field", there}});
}

// Where the last answer told of somebody, by id.
using Places = std::unordered_map<std::string_view, size_t>;

// Everybody keeps his place in the list, whoever comes and goes: so the next answer holds only what has changed.
Value in_place(std::vector<Value> rows, const Places& places) {
    std::vector<Value> list(rows.size());
    for (Value& row : rows)
        if (const auto known = places.find(row["id"].view()); known != places.end() && known->second < list.size())
            list[known->second] = std::exchange(row, {});
    auto free = list.begin();
    for (Value& row : rows) {
        if (row.is_null())
            continue;
        free = std::ranges::find_if(free, list.end(), &Value::is_null);
        *free = std::move(row);
    }
    return Value::list(std::move(list));
}

// What the figure with its slots reads of somebody else; his purse and his bag are nobody's business.
Value inspected(const character& other) {
    const Value& profile = other.profile;
    Value shown = Value::record({{"id", other.id},
                                 {"name", profile["display_name"]},
                                 {"gang_name", profile["gang"]["name"].text()},
                                 {"gang_color", profile["gang"]["color"].whole()}});
    for (const char* key : {"level", "equipment", "health", "stamina", "stats", "base_stats", "needs", "radiation"})
        shown.set(key, profile[key]);
    Value worn = Value::list();
    for (const Entry& slot : profile["equipment"].entries())
        if (slot.value.is_record())
            worn.add(slot.value);
    shown.set("inventory", worn);
    return shown;
}

const char* inspect(social_turn& now) {
    character* other = now.all.people.by_id(now.target);
    if (!other || other->world != now.who.world)
        return "player_not_found";
    if (!social::is_present(now.all, *other))
        return "player_offline";
    const auto group = groups::members(now.all, now.who.id);
    if (rows::find(social::nearby(now.all, now.who), "id", now.target).is_null() &&
        std::ranges::find(group, now.target) == group.end())
        return "player_not_visible";
    now.reply.set("inspected", inspected(*other));
    return nullptr;
}

}

double social::hundredths(double number) {
    return static_cast<double>(rounded(number * 100)) / 100;
}

bool social::is_present(game& all, const character& who) {
    if (bots::is_one(who.id))
        return true;
    // Whom his player has put away for another one isn't there. And nobody leaves the world in the middle of a fight
    // with players, whatever his client says.
    return all.people.played(who.account, who.world) == who.id &&
           (all.places.has_seat(who.world, who.account) || pvp_model::fights(who.profile, all.now()));
}

// Made once for all who look at him.
Value social::look(character& who) {
    if (!same(who.look.of, who.profile))
        who.look = {who.profile, reuse(make_look(who), who.look.row)};
    return who.look.row;
}

bool social::are_near(const Value& one, const Value& other, double reach) {
    const Value &here = one["travel"], &there = other["travel"];
    const Value &spot = here["cordon"], &other_spot = there["cordon"];
    return spot.is_record() && here["map_id"].view() != "world" && whereabouts::meet(one, other) &&
           spot["room"] == other_spot["room"] &&
           to_point(spot["point"]).distance(to_point(other_spot["point"])) <= reach;
}

// On one map from where they stand, else across the world.
double social::distance_km(const Value& from, const Value& to) {
    const Value &here = from["travel"], &there = to["travel"];
    if (here["map_id"] == there["map_id"])
        return hundredths(travel_model::distance_km(from, to_point(there["position"])));
    return hundredths(to_point(here["world_position"]).distance(to_point(there["world_position"])) *
                      travel_model::map_definition("world")["width_km"].real());
}

Value social::nearby(game& all, const character& who) {
    const Value &travel = who.profile["travel"], &map = travel["map_id"];
    const Point here = to_point(travel["position"]);
    // Whoever is shown stays until others are clearly nearer: in a crowd nobody shall come and go with every step.
    constexpr double SHOWN_ALREADY = 0.7;
    const Value before = who.social.last()["players"];
    Places places;
    for (size_t i = 0; i < before.size(); i++)
        places[before[i]["id"].view()] = i;
    struct Neighbour {
        double away;
        character* who;
    };
    std::vector<Neighbour> found;
    const auto add = [&](character& other) {
        const double away = to_point(other.profile["travel"]["position"]).distance(here);
        found.push_back({away * (places.contains(other.id) ? SHOWN_ALREADY : 1), &other});
    };
    all.people.each([&](character& other) {
        if ((other.account || bot_body::is_out(other, all.now())) && other.id != who.id && other.world == who.world &&
            other.profile["travel"]["map_id"] == map)
            add(other);
    });
    for (character* bot : bots::on(all, who.world, map.view()))
        add(*bot);
    // The nearest first, but in a crowd nobody asks who stands behind them.
    std::ranges::make_heap(found, std::greater(), &Neighbour::away);
    std::vector<Value> players;
    while (!found.empty() && players.size() < MOST_NEARBY) {
        std::ranges::pop_heap(found, std::greater(), &Neighbour::away);
        character& other = *found.back().who;
        found.pop_back();
        if (!whereabouts::meet(who.profile, other.profile) || !is_present(all, other) || duels::active(all, other.id))
            continue;
        Value row = look(other);
        row.set("distance_km", distance_km(who.profile, other.profile));
        players.push_back(row);
    }
    return in_place(std::move(players), places);
}

SocialCommands look_actions() {
    static const SocialCommand TABLE[] = {
        {"inspect",
         inspect,
         {"player_not_found", "player_offline", "player_not_visible"},
         SocialCommand::Repeated::asks_anew},
    };
    return TABLE;
}
