#include "Data/Models/area_progress.h"

#include <limits>
#include <unordered_set>
#include <vector>

#include "Data/Models/adventure_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/checks.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/loot_rows.h"
#include "Data/Models/rows.h"
#include "Data/Models/talent_model.h"
#include "Data/Models/terrain_model.h"
#include "Data/Models/workshop_model.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Core/text.h"

namespace {

// A place where one can fight but not search.
Value bare_site(std::string_view id) {
    return Value::record({{"id", id}, {"searchable", false}, {"center", Value::list({0, 0})}, {"radius", 0}});
}

Value container(std::string_view key, std::string_view map) {
    const Value& sites = geometry::container_sites(map);
    if (!sites.has(key))
        return Value::record();
    Value place = area_progress::definition(area_progress::base_site(key));
    place.merge(sites[key]["loot_override"]);
    return place;
}

bool is_room_site(std::string_view map, std::string_view site) {
    for (const Entry& room : geometry::scenes()["maps"][map]["rooms"].entries())
        if (room.value["site"].is_text() && room.value["site"].view() == site)
            return true;
    return false;
}

Value region_or_room(std::string_view map, std::string_view site) {
    const Value& maps = world_geometry::world()["maps"];
    if (!maps.has(map))
        return Value::record();
    if (site == "roaming")
        return bare_site(site);
    for (const Value& region : maps[map]["regions"].items())
        if (region["searchable"].boolean() && region["id"].view() == site)
            return region;
    return is_room_site(map, site) ? bare_site(site) : Value::record();
}

bool valid_loot(const Value& loot) {
    if (!loot.is_list() || loot.size() > loot_rows::MOST)
        return false;
    std::unordered_set<std::string> keys;
    for (const Value& row : loot.items())
        if (!loot_rows::valid(row) || !keys.insert(loot_rows::key(row)).second)
            return false;
    return true;
}

bool valid_state(const Value& state) {
    return state["enemy_defeated"].is_boolean() && state["searched"].is_boolean() &&
           state["quest_spawned"].is_boolean() && checks::given(state, "xp_credited", false).is_boolean() &&
           checks::given(state, "respawn_at", 0).is_number(0, std::numeric_limits<double>::max()) &&
           valid_loot(state["loot"]);
}

}

const Value& area_progress::world() {
    return world_geometry::world();
}

const Value& area_progress::quest() {
    return adventure_model::rules()["quest"];
}

std::string area_progress::quest_site() {
    return quest()["map_id"].text() + "/" + quest()["region_id"].text();
}

std::string area_progress::base_site(std::string_view key) {
    const size_t map_end = key.find('/');
    return std::string(map_end == key.npos ? key : key.substr(0, key.find('/', map_end + 1)));
}

Value area_progress::definition(std::string_view key, std::optional<Point> point) {
    if (key.starts_with("world/wild_"))
        return point ? terrain_model::definition(key, *point) : terrain_model::definition(key);
    const std::vector<std::string_view> parts = text::split(key, "/");
    if (parts.size() == 3)
        return container(key, parts[0]);
    return parts.size() == 2 ? region_or_room(parts[0], parts[1]) : Value::record();
}

Value area_progress::empty(std::string_view key) {
    return Value::record({{"enemy_defeated", !definition(key).has("enemy_id")},
                          {"searched", false},
                          {"loot", Value::list()},
                          {"quest_spawned", false}});
}

Value area_progress::states(const Value& profile) {
    const Value& areas = profile["adventure"]["areas"];
    const Value& containers = profile["adventure"]["container_areas"];
    if (containers.empty())
        return areas;
    Value all = containers;
    all.merge(areas);
    return all;
}

Value area_progress::state(const Value& profile, std::string_view key) {
    for (const char* kind : {"areas", "container_areas"})
        if (const Value& stored = profile["adventure"][kind]; stored.has(key))
            return stored[key];
    return empty(key);
}

bool area_progress::emptied(const Value& state) {
    return state["searched"].boolean() && state["loot"].empty();
}

double area_progress::search_seconds(const Value& profile) {
    double seconds = talent_model::search_seconds(talent_model::bonus(profile, "search_speed"));
    for (const Entry& worn : profile["equipment"].entries())
        seconds *= item_catalog::definition_of(worn.value)["search_time_multiplier"].real(1);
    return seconds;
}

bool area_progress::complete(const Value& profile, std::string_view key) {
    const Value area = state(profile, key);
    return area["enemy_defeated"].boolean() && emptied(area);
}

bool area_progress::quest_search_needed(const Value& profile, std::string_view key) {
    if (campaign_model::search_needed(profile, key))
        return true;
    if (base_site(key) != quest_site() || profile["adventure"]["quest_state"].view() != "active" ||
        state(profile, key)["quest_spawned"].boolean())
        return false;
    const Value& item = quest()["item_id"];
    if (workshop_model::count(profile, item.view()) > 0)
        return false;
    for (const Entry& area : states(profile).entries())
        if (!rows::find(area.value["loot"], "id", item).is_null())
            return false;
    return true;
}

bool area_progress::valid(const Value& profile, const Value& previous) {
    const Value& now = profile["adventure"];
    const Value& before = previous["adventure"];
    if (!now["areas"].is_record() || !checks::given(now, "container_areas", Value::record()).is_record())
        return false;
    if (same(now["areas"], before["areas"]) && same(now["container_areas"], before["container_areas"]))
        return true;
    for (const Entry& area : states(profile).entries())
        if (definition(area.name()).empty() || !valid_state(area.value))
            return false;
    return true;
}
