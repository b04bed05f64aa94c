#include "Systems/Field/field_interactions.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "Data/Models/area_progress.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/pvp_model.h"
#include "Platform/Core/format.h"
#include "Systems/Field/canvas.h"

namespace {

// In field units: how much further the one that is offered stays in reach, and how much nearer another must be.
constexpr double SLACK = 12, STICKINESS = 24;
// So near an enemy doesn't let anybody go.
constexpr double BLOCKED = 180;
constexpr std::string_view UNKNOWN = "неизвестный";

constexpr std::array FORAGE = {"mushrooms", "apples", "branches", "stones"};
constexpr std::pair<std::string_view, std::string_view> ICONS[] = {
    {"search", "grab"}, {"shard", "grab"}, {"shelter_slot", "grab"},  {"bag", "grab"},
    {"door", "door"},   {"exit", "door"},  {"shelter_door", "door"},  {"zone_exit", "exit"},
    {"rift", "exit"},   {"npc", "talk"},   {"parley", "talk"},        {"player", "talk"},
    {"guide", "talk"},  {"well", "water"}, {"campfire", "fire_camp"}, {"fishing", "fish"},
};

template <size_t Size>
bool is_one_of(std::string_view text, const std::array<const char*, Size>& list) {
    return std::ranges::find(list, text) != list.end();
}

double distance(const canvas& scene, const Value& object) {
    return geometry::distance(scene.point, object);
}

Value corpse(std::string id, const Value& point, const Value& enemy, std::string_view name) {
    return Value::record({{"id", id},
                          {"kind", "corpse"},
                          {"name", "Обыскать"},
                          {"choice_name", worded("Тело: %s", name)},
                          {"point", point},
                          {"enemy", enemy}});
}

bool is_offered(const canvas& scene, const Value& profile, const Value& object) {
    const std::string_view kind = object["kind"].view();
    // Towers have a button of their own.
    if (kind == "radio" || (kind == "parley" && scene.lair_beaten(object["lair"].view())) ||
        (kind == "exit" && geometry::active(scene.map_id)))
        return false;
    if (!scene.encounter.empty() &&
        (scene.encounter["phase"].view() != "field" || !field_interactions::leads_out(object)))
        return false;
    if (!is_one_of(object["forage"].view(), FORAGE))
        return true;
    return !area_progress::emptied(area_progress::states(profile)[scene.map_id + "/" + object["region"].text()]);
}

}

Value field_interactions::nearby(const canvas& scene, const Value& profile, std::string_view current,
                                 const Value& others) {
    std::vector<Value> found;
    const auto add = [&](const Value& object, double within) {
        if (distance(scene, object) <= within)
            found.push_back(object);
    };
    const Value& field = scene.encounter["field"];
    if (scene.encounter["phase"].view() == "loot" && field["corpse"].boolean()) {
        add(corpse("corpse", field["point"], scene.encounter["enemy_spec"]["id"], UNKNOWN), geometry::reach() + SLACK);
    } else {
        for (const Value& body : scene.population.items())
            if (scene.encounter.empty() && !body["corpse_id"].view().empty() && scene.still_lies(body))
                add(corpse("corpse:" + body["corpse_id"].text(), body["point"], body["enemy_id"],
                           body["name"].text(UNKNOWN)),
                    geometry::reach() + SLACK);
        if (scene.encounter.empty() || scene.encounter["phase"].view() == "field")
            for (const Value& cross : pvp_model::crosses(profile, scene.world_time, scene.map_id, scene.room).items())
                add(Value::record({{"id", "pvp:" + cross["id"].text()},
                                   {"kind", "corpse"},
                                   {"name", "Обыскать крест"},
                                   {"choice_name", "Крест: " + cross["name"].text()},
                                   {"point", cross["point"]}}),
                    geometry::reach() + SLACK);
        if (scene.encounter.empty())
            for (const Value& object : others.items())
                add(object, geometry::reach() + (object["id"].view() == current ? SLACK : 0));
        for (const Value& object : geometry::objects(scene.room, scene.map_id).items())
            if (distance(scene, object) <= geometry::reach() + SLACK && is_offered(scene, profile, object))
                add(object, geometry::reach() + (object["id"].view() == current ? SLACK : 0));
    }
    std::ranges::stable_sort(found, {}, [&scene](const Value& object) { return distance(scene, object); });
    return Value::list(std::move(found));
}

Value field_interactions::chosen(const canvas& scene, const Value& objects, std::string_view current) {
    for (const Value& object : objects.items())
        if (object["id"].view() == current && distance(scene, object) <= distance(scene, objects[0]) + STICKINESS)
            return object;
    return objects[0];
}

bool field_interactions::leads_out(const Value& object) {
    const std::string_view kind = object["kind"].view();
    return kind == "door" || kind == "exit" || kind == "zone_exit";
}

bool field_interactions::is_enemy_near(const canvas& scene) {
    return std::ranges::any_of(scene.enemy_rows, [&scene](const auto& entry) {
        return entry.second.visible && entry.second.target.distance(scene.point) < BLOCKED;
    });
}

std::string_view field_interactions::icon(const Value& object, const canvas& scene) {
    const std::string_view kind = object["kind"].view();
    if (scene.encounter["phase"].view() == "field" && leads_out(object))
        return "exit";
    if (kind == "corpse") {
        const Value& enemy = ecology_model::data()["enemies"][ecology_model::kind(object["enemy"].view())];
        return enemy["carcass"].boolean() ? "knife" : "grab";
    }
    for (const auto& [known, icon] : ICONS)
        if (known == kind)
            return icon;
    return "look";
}
