// The part of `campaign_model` that turns a quest's stage into what the player sees: objectives, marks, the tracker.
#include <algorithm>
#include <array>
#include <vector>

#include "Data/Models/area_progress.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_sources.h"
#include "Data/Models/radio_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/workshop_model.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"

namespace {

const Value& record(const Value& profile, std::string_view id) {
    return profile["campaign"]["quests"][id];
}

bool visited(const Value& profile, const Value& record, const Value& place) {
    return profile["campaign"]["visits"][place.view()].real(-1) >= record["accepted_at"].real();
}

bool beaten(const Value& profile, const Value& boss) {
    return profile["campaign"]["bosses"][boss.view()].boolean();
}

// Where bosses live, away from the world map: boss to a list of sites.
Value make_lairs() {
    Value lairs = Value::record();
    for (const auto& [map_id, map] : campaign_model::world()["maps"].entries())
        for (const Value& region : map["regions"].items())
            if (map_id.view() != "world" && region.has("enemy_id"))
                lairs.add(Path{region["enemy_id"].text()}, map_id.text() + "/" + region["id"].text());
    return lairs;
}

const Value& lairs(const Value& boss) {
    static game_data::Prepared<Value> prepared(make_lairs);
    return prepared.get()[boss.view()];
}

// Objectives ---------------------------------------------------------------------------------------------------------

Value objective(const std::string& key, const std::string& label, int64_t have, int64_t need,
                const std::string& place) {
    return Value::record(
        {{"key", key}, {"label", label}, {"done", have >= need}, {"have", have}, {"need", need}, {"place", place}});
}

// Whoever is given the drawing of a thing is to make it, though merchants may sell it.
bool is_to_be_made(const Value& stage, std::string_view item) {
    return std::ranges::any_of(stage["gives"].entries(), [&](const Entry& given) {
        return workshop_model::recipe(item_catalog::peek(given.name())["blueprint_recipe"].view())["item_id"].view() ==
               item;
    });
}

std::string places_to_find(const Value& stage, std::string_view item) {
    std::vector<std::string> places;
    for (const auto& [site, items] : stage["find_at"].entries()) {
        const std::string place = campaign_model::place_name(site.view());
        if (items.has(item) && std::ranges::find(places, place) == places.end())
            places.push_back(place);
    }
    if (!places.empty())
        return text::join(places, " · ");
    return is_to_be_made(stage, item) ? item_sources::goal(ItemSource::Way::made) : item_sources::goal(item);
}

void add_items(Value& list, const Value& profile, const Value& stage) {
    for (const auto& [item, count] : stage["items"].entries()) {
        const std::string id = item.text();
        const int64_t need = count.whole();
        const int64_t have = std::min(workshop_model::count(profile, id), need);
        const std::string name = item_catalog::peek(id)["name"].text(id);
        list.add(
            objective("item:" + id, worded("%s · %d/%d", name, have, need), have, need, places_to_find(stage, id)));
    }
}

void add_kills(Value& list, const Value& profile, std::string_view quest, const Value& stage) {
    for (const Value& target : stage["kills"].items()) {
        const std::string enemy = target["enemy"].text();
        const std::string key = campaign_model::kill_key(record(profile, quest)["stage"].whole(), target);
        const int64_t need = target["count"].whole();
        const int64_t killed = campaign_model::kill_count(profile, quest, target);
        const std::string name = ecology_model::data()["enemies"][enemy]["name"].text(enemy);
        list.add(objective("kill:" + key, worded("%s · %d/%d", name, killed, need), std::min(killed, need), need,
                           campaign_model::place_name(target["site"].text())));
    }
}

void add_visits(Value& list, const Value& profile, const Value& record, const Value& stage) {
    for (const Value& place : stage["visits"].items()) {
        const int have = visited(profile, record, place) ? 1 : 0;
        list.add(objective("visit:" + place.text(), worded("Посетить · %d/1", have), have, 1,
                           campaign_model::place_name(place.text())));
    }
}

void add_radio(Value& list, const Value& profile, const Value& stage) {
    if (!stage.has("radio_repairs"))
        return;
    const int64_t need = stage["radio_repairs"].whole();
    const int64_t have = campaign_model::radio_count(profile, stage);
    list.add(
        objective("radio", worded("Радиовышки · %d/%d", have, need), have, need, campaign_model::radio_place(stage)));
}

void add_boss(Value& list, const Value& profile, const Value& stage) {
    const std::string boss = stage["boss"].text();
    if (boss.empty())
        return;
    const Value homes = lairs(boss);
    const std::string place = homes.empty() ? "" : campaign_model::place_name(homes[homes.size() - 1].text());
    const int have = beaten(profile, boss) ? 1 : 0;
    list.add(objective("boss", worded("%s · %d/1", campaign_model::boss_name(boss), have), have, 1, place));
}

// Marks --------------------------------------------------------------------------------------------------------------

void add_indicator(Value& marks, const Value& npc, std::string_view state, int64_t level = 0) {
    const Value present = marks[npc.view()];
    const int priority = campaign_model::indicator_priority(state);
    const int before = campaign_model::indicator_priority(present["state"].text());
    if (npc.view().empty() || priority == 0 || priority < before)
        return;
    if (state == "locked" && before == priority)
        level = std::min(level, present["level"].whole());
    marks.set(npc.view(), Value::record({{"state", state}, {"level", level}}));
}

// The markers of one shown map, by region.
class Markers {
public:
    explicit Markers(std::string_view map) : _map(map), _regions(campaign_model::world()["maps"][map]["regions"]) {}

    // On the map itself the region is marked, on the world map whatever leads to the map.
    void place(std::string_view map, std::string_view region, bool ready, bool objective) {
        for (const Value& its : _regions.items()) {
            const bool here = _map == map && its["id"].view() == region;
            const bool way = _map == "world" && its.has("location_id") && its["location_id"].view() == map;
            const std::string id = its["id"].text();
            if ((!here && !way) || (_markers.has(id) && !ready))
                continue;
            _markers.set(id, Value::record({{"id", id},
                                            {"point", its["center"]},
                                            {"name", its["name"]},
                                            {"ready", ready},
                                            {"objective", objective}}));
        }
    }

    void goal(std::string_view map, std::string_view region) { place(map, region, false, true); }

    void goal_at(std::string_view site) {
        const std::vector<std::string_view> parts = text::split(site, "/");
        goal(parts[0], parts.size() > 1 ? parts[1] : "");
    }

    Value list() const {
        Value list = Value::list();
        for (const Entry& marker : _markers.entries())
            list.add(marker.value);
        return list;
    }

private:
    std::string _map;
    Value _regions;
    Value _markers = Value::record();
};

std::vector<Value> towers_to_repair(const Value& profile, const Value& stage) {
    std::vector<Value> towers;
    if (!stage.has("radio_repairs"))
        return towers;
    for (const Value& tower : radio_model::data()["towers"].items()) {
        const bool asked = !stage.has("radio_towers") || stage["radio_towers"].contains(tower["id"]);
        if (asked && !profile["radio"]["repaired"].contains(tower["id"]))
            towers.push_back(tower);
    }
    return towers;
}

// Nothing lies there until it fills up again.
bool is_emptied(const Value& profile, std::string_view site) {
    const Value state = area_progress::state(profile, site);
    return area_progress::emptied(state) && state["next_search_at"].real() > profile["travel"]["updated_at"].real() &&
           !campaign_model::search_needed(profile, site);
}

void mark_objectives(Markers& markers, const Value& profile, std::string_view quest, const Value& stage) {
    for (const Entry& found : stage["find_at"].entries())
        markers.goal_at(found.name());
    for (const Value& target : stage["kills"].items())
        if (campaign_model::kill_count(profile, quest, target) < target["count"].whole())
            markers.goal_at(target["site"].text());
    for (const Value& place : stage["visits"].items()) {
        markers.goal(place.text(), "");
        // A visit may also name a region of the world map that leads nowhere.
        markers.goal("world", place.text());
    }
    for (const Value& lair : lairs(stage["boss"]).items())
        markers.goal_at(lair.text());
}

}

bool campaign_model::requirements_met(const Value& profile, std::string_view id) {
    const Value& its = record(profile, id);
    const Value stage = current_stage(profile, id);
    if (!active(profile, id) || stage.is_null())
        return false;
    if (stage["radio_repairs"].whole() > radio_count(profile, stage))
        return false;
    const bool carried = std::ranges::all_of(stage["items"].entries(), [&](const Entry& item) {
        return workshop_model::count(profile, item.name()) >= item.value.whole();
    });
    const bool been =
        std::ranges::all_of(stage["visits"].items(), [&](const Value& place) { return visited(profile, its, place); });
    const bool killed = std::ranges::all_of(stage["kills"].items(), [&](const Value& target) {
        return kill_count(profile, id, target) >= target["count"].whole();
    });
    return carried && been && killed && (stage["boss"].view().empty() || beaten(profile, stage["boss"]));
}

bool campaign_model::stage_ready(const Value& profile, std::string_view id) {
    return requirements_met(profile, id) && near(profile, current_stage(profile, id)["npc"].text());
}

bool campaign_model::ready_for_turn_in(const Value& profile, std::string_view id) {
    return requirements_met(profile, id) && is_final(quest(id), record(profile, id)["stage"].whole());
}

int64_t campaign_model::ready_count(const Value& profile) {
    return std::ranges::count_if(profile["campaign"]["quests"].entries(),
                                 [&](const Entry& its) { return ready_for_turn_in(profile, its.name()); });
}

std::string campaign_model::kill_key(int64_t stage, const Value& target) {
    return worded("%d|%s|%s", stage, target["site"].text(), target["enemy"].text());
}

int64_t campaign_model::kill_count(const Value& profile, std::string_view id, const Value& target) {
    const Value& its = record(profile, id);
    return its["kills"][kill_key(its["stage"].whole(), target)].whole();
}

std::string campaign_model::quest_in_need(const Value& profile, std::string_view item_id, int64_t spent) {
    const int64_t left = workshop_model::count(profile, item_id) - spent;
    for (const auto& [id, its] : profile["campaign"]["quests"].entries())
        if (active(profile, id.view()) && current_stage(profile, id.view())["items"][item_id].whole() > left)
            return quest(id.view())["name"].text();
    return {};
}

int64_t campaign_model::radio_count(const Value& profile, const Value& stage) {
    const Value& repaired = profile["radio"]["repaired"];
    if (!stage.has("radio_towers"))
        return static_cast<int64_t>(repaired.size());
    return std::ranges::count_if(stage["radio_towers"].items(),
                                 [&](const Value& tower) { return repaired.contains(tower); });
}

std::string campaign_model::radio_place(const Value& stage) {
    const std::string sector = radio_model::sector(stage["radio_towers"][0].text());
    return rows::find(world_geometry::sectors(), "id", sector)["name"].text("Сибирь");
}

std::string campaign_model::place_name(std::string_view site) {
    const std::vector<std::string_view> parts = text::split(site, "/");
    const Value& map = world()["maps"][parts[0]];
    if (!map.is_record())
        return rows::find(world()["maps"]["world"]["regions"], "id", site)["name"].text(site);
    const std::string name = map["name"].text(parts[0]);
    const Value region = parts.size() > 1 ? rows::find(map["regions"], "id", parts[1]) : Value();
    // A road as a whole is a region of its own name.
    return region.is_null() || region["name"] == map["name"] ? name : name + " · " + region["name"].text(parts[1]);
}

Value campaign_model::objectives(const Value& profile, std::string_view id) {
    Value list = Value::list();
    const Value stage = current_stage(profile, id);
    if (!active(profile, id) || stage.is_null())
        return list;
    add_items(list, profile, stage);
    add_kills(list, profile, id, stage);
    add_visits(list, profile, record(profile, id), stage);
    add_radio(list, profile, stage);
    add_boss(list, profile, stage);
    return list;
}

Value campaign_model::tracking_goal(const Value& profile, std::string_view id) {
    const Value stage = current_stage(profile, id);
    if (stage.is_null())
        return {};
    const Value& person = data()["npcs"][stage["npc"].text()];
    const std::string fallback = place_name(person["map"].text());
    for (Value goal : objectives(profile, id).items()) {
        if (goal["done"].boolean())
            continue;
        const std::string key = goal["key"].text();
        const std::string verb = key.starts_with("item:") ? "Найти: " : key.starts_with("kill:") ? "Победить: " : "";
        goal.set("label", verb + goal["label"].text());
        if (goal["place"].view().empty())
            goal.set("place", fallback);
        return goal;
    }
    return objective("talk", worded("Поговорить: %s · 0/1", person["name"].text()), 0, 1, fallback);
}

int campaign_model::indicator_priority(std::string_view state) {
    constexpr std::array<std::string_view, 4> RISING = {"locked", "active", "available", "ready"};
    const auto found = std::ranges::find(RISING, state);
    return found == RISING.end() ? 0 : static_cast<int>(found - RISING.begin()) + 1;
}

Value campaign_model::npc_indicators(const Value& profile) {
    Value marks = Value::record();
    for (const Value& quest : data()["quests"].items()) {
        const std::string id = quest["id"].text();
        const std::string now = state(profile, id);
        if (now == "active")
            add_indicator(marks, current_stage(profile, id)["npc"], requirements_met(profile, id) ? "ready" : "active");
        if (now == "available")
            add_indicator(marks, quest["npc"], "available");
        const bool next = std::ranges::all_of(quest["previous"].items(),
                                              [&](const Value& previous) { return done(profile, previous.view()); });
        if (now == "locked" && next)
            add_indicator(marks, quest["npc"], "locked", quest["level"].whole());
    }
    return marks;
}

std::string campaign_model::wanted_there(const Value& indicators, const Value& objects) {
    std::string best;
    for (const Value& object : objects.items()) {
        const std::string state = indicators[object["npc"].text()]["state"].text();
        if (state == "ready")
            return state;
        if (state == "available")
            best = state;
    }
    return best;
}

Value campaign_model::indicator_inputs(const Value& profile) {
    const Value& campaign = profile["campaign"];
    Value visits = Value::list();
    for (const auto& [id, its] : campaign["quests"].entries())
        if (active(profile, id.view()))
            for (const Value& place : current_stage(profile, id.view())["visits"].items())
                visits.add(visited(profile, its, place));
    Value carried = Value::record();
    for (const Value& item : profile["inventory"].items()) {
        const std::string id = item["definition_id"].text();
        carried.set(id, carried[id].real() + item["quantity"].real(1));
    }
    return Value::list(
        {campaign["quests"], campaign["bosses"], visits, profile["level"], carried, profile["radio"]["repaired"]});
}

Value campaign_model::markers(const Value& profile, std::string_view map_id) {
    Markers markers(map_id);
    for (const Value& quest : data()["quests"].items()) {
        const std::string id = quest["id"].text();
        const Value stage = current_stage(profile, id);
        if (!active(profile, id) || stage.is_null())
            continue;
        for (const Value& tower : towers_to_repair(profile, stage))
            markers.goal("world", tower["id"].text());
        const Value& person = data()["npcs"][stage["npc"].text()];
        const bool ready = requirements_met(profile, id);
        markers.place(person["map"].text(), person["region"].text(), ready, false);
        if (!ready)
            mark_objectives(markers, profile, id, stage);
    }
    return markers.list();
}

Value campaign_model::tracked(const Value& profile) {
    Value list = Value::list();
    for (const Value& id : profile["campaign"]["tracked"].items())
        if (list.size() < MAX_TRACKED && !quest(id.view()).empty() && active(profile, id.view()))
            list.add(id);
    return list;
}

std::vector<std::string> campaign_model::sites_to_go(const Value& profile, std::string_view id) {
    const Value stage = current_stage(profile, id);
    std::vector<std::string> sites;
    if (requirements_met(profile, id)) {
        const Value& person = data()["npcs"][stage["npc"].text()];
        sites.push_back(person["map"].text() + "/" + person["region"].text());
    } else {
        const auto lacks = [&](const Entry& item) {
            return workshop_model::count(profile, item.name()) < stage["items"][item.name()].whole();
        };
        for (const Entry& found : stage["find_at"].entries())
            if (std::ranges::any_of(found.value.entries(), lacks))
                sites.push_back(found.key.text());
        const auto emptied =
            std::ranges::stable_partition(sites, [&](const std::string& site) { return !is_emptied(profile, site); });
        if (emptied.size() < sites.size())
            sites.erase(emptied.begin(), emptied.end());
        for (const Value& target : stage["kills"].items())
            if (kill_count(profile, id, target) < target["count"].whole())
                sites.push_back(target["site"].text());
        for (const Value& place : stage["visits"].items())
            if (!visited(profile, record(profile, id), place))
                sites.push_back(place.text());
        for (const Value& tower : towers_to_repair(profile, stage)) {
            const std::string map = tower["location_id"].text();
            const Value foot = rows::find(world()["maps"][map]["regions"], "radio_tower", true);
            sites.push_back(foot.is_null() ? map : map + "/" + foot["id"].text());
        }
        if (!beaten(profile, stage["boss"]))
            for (const Value& lair : lairs(stage["boss"]).items())
                sites.push_back(lair.text());
    }
    return sites;
}
