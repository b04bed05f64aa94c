// friends.cpp
// Finding people, asking them to be friends, and who is around.
#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

#include "Data/Models/points.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/shelter_model.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/vision_model.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Server/Social/social.h"
#include "Server/Social/wanderers.h"

namespace {

constexpr int64_t MOST_FRIENDS = 50;
constexpr int MOST_FOUND = 20;
constexpr size_t MOST_NEARBY = 24;

// Their row, whoever asked; null for strangers.
Value bond(game& all, std::string_view one, std::string_view other) {
    return all.kept.row(
        "SELECT asking, asked, accepted FROM friends WHERE (asking = ?1 AND asked = ?2) OR "
        "(asking = ?2 AND asked = ?1)",
        {one, other});
}

bool is_full(game& all, std::string_view character) {
    return all.kept
               .row("SELECT count(*) AS count FROM friends WHERE accepted = 1 AND (asking = ?1 OR asked = ?1)",
                    {character})["count"]
               .whole() >= MOST_FRIENDS;
}

// A text that LIKE finds as it stands.
std::string plain_pattern(std::string_view text) {
    std::string pattern;
    for (const char c : text) {
        if (c == '%' || c == '_' || c == '\\')
            pattern += '\\';
        pattern += c;
    }
    return pattern + "%";
}

const char* search(social_turn& now) {
    const std::string wanted = text::lower(text::trim(now.text));
    if (text::length(wanted) < 2 || text::length(wanted) > 64)
        return "invalid_search";
    Value results = Value::list();
    for (const Value& row : now.all.kept
                                .rows("SELECT id FROM characters WHERE world = ? AND id <> ? AND "
                                      "name_key LIKE ? ESCAPE '\\' ORDER BY name_key LIMIT ?",
                                      {now.who.world, now.who.id, plain_pattern(wanted), MOST_FOUND})
                                .items()) {
        Value found = social::card(now.all, row["id"].view());
        if (const Value known = bond(now.all, now.who.id, row["id"].view()); !known.is_null())
            found.set("friend_state", known["accepted"].whole() ? "accepted" : "pending");
        results.add(found);
    }
    now.reply.set("results", results);
    return nullptr;
}

const char* friend_request(social_turn& now) {
    const Value other = social::card(now.all, now.target);
    if (other.is_null() || now.target == now.who.id)
        return "player_not_found";
    const Value known = bond(now.all, now.who.id, now.target);
    if (!known.is_null())
        return known["accepted"].whole() ? "already_friends" : "invite_pending";
    if (is_full(now.all, now.who.id))
        return "friends_full";
    now.all.kept.change("INSERT INTO friends (asking, asked) VALUES (?, ?)", {now.who.id, now.target});
    social::notify(now.all, now.target, "friend_invite", now.who.profile["display_name"].text() + " предлагает дружбу.",
                   now.who.id);
    return nullptr;
}

const char* accept_friend(social_turn& now) {
    const Value asked = bond(now.all, now.who.id, now.target);
    if (asked["asking"] != now.target || asked["accepted"].whole())
        return "invite_expired";
    if (is_full(now.all, now.who.id) || is_full(now.all, now.target))
        return "friends_full";
    now.all.kept.change("UPDATE friends SET accepted = 1 WHERE asking = ? AND asked = ?", {now.target, now.who.id});
    return nullptr;
}

const char* remove_friend(social_turn& now) {
    now.all.kept.change("DELETE FROM friends WHERE (asking = ?1 AND asked = ?2) OR (asking = ?2 AND asked = ?1)",
                        {now.who.id, now.target});
    return nullptr;
}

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
                                 {"aim", static_cast<double>(rounded(field["aim"].real() * 100)) / 100},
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
                          {"field", there}});
}

// Made once for all who look at him.
Value seen(const character& who, character& other) {
    if (!same(other.look.of, other.profile))
        other.look = {other.profile, reuse(make_look(other), other.look.row)};
    Value row = other.look.row;
    const double away = travel_model::distance_km(who.profile, to_point(other.profile["travel"]["position"]));
    row.set("distance_km", static_cast<double>(rounded(away * 100)) / 100);
    return row;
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

}

Value social::nearby(game& all, const character& who) {
    const Value& travel = who.profile["travel"];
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
    // Everybody's shelter is a house of its own.
    all.people.each([&](character& other) {
        const Value& there = other.profile["travel"];
        if (other.id != who.id && other.world == who.world && there["map_id"] == travel["map_id"] &&
            !shelter_model::inside(other.profile))
            found.push_back({to_point(there["position"]).distance(to_point(travel["position"])) *
                                 (places.contains(other.id) ? SHOWN_ALREADY : 1),
                             &other});
    });
    std::ranges::sort(found, {}, &Neighbour::away);
    std::vector<Value> players;
    for (const Neighbour& one : found) {
        if (players.size() >= MOST_NEARBY)
            break;
        if (all.places.has_seat(who.world, one.who->account))
            players.push_back(seen(who, *one.who));
    }
    for (const Value& person : wanderers::on(travel["map_id"].view(), all.now()).items())
        players.push_back(person);
    return in_place(std::move(players), places);
}

void social::add_friends(game& all, const character& who, Value& snapshot) {
    Value friends = Value::list(), requests = Value::list();
    for (const Value& row :
         all.kept.rows("SELECT asking, asked, accepted FROM friends WHERE asking = ?1 OR asked = ?1", {who.id})
             .items()) {
        const bool is_incoming = row["asked"] == who.id;
        const Value other = card(all, (is_incoming ? row["asking"] : row["asked"]).view());
        if (row["accepted"].whole())
            friends.add(other);
        else
            requests.add(Value::record({{"id", other["id"]}, {"name", other["name"]}, {"incoming", is_incoming}}));
    }
    snapshot.set("friends", friends);
    snapshot.set("requests", requests);
}

SocialCommands friend_actions() {
    static const SocialCommand TABLE[] = {
        {"search", search, {"invalid_search"}},
        {"friend_request", friend_request, {"player_not_found", "already_friends", "invite_pending", "friends_full"}},
        {"accept_friend", accept_friend, {"invite_expired", "friends_full"}},
        {"remove_friend", remove_friend, {}},
    };
    return TABLE;
}
