// Whether the world keeps what it promises: all things can be had, and in time; whoever gives tasks has one; whatever
// fights has a body and habits.
#include <algorithm>
#include <set>

#include "Data/Models/campaign_model.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_sources.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/radio_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Tools/Definitions/special_rules.h"

namespace {

// Up to here the first world reaches.
constexpr int64_t LAST_LEVEL = 35;
// What may be worn is to be had so many levels later, and so many levels may pass without a new task.
constexpr int64_t PATIENCE = 2;

class Supply {
public:
    explicit Supply(Faults& faults) : _faults(faults) {}

    void check_items() {
        for (const Value& item : item_catalog::all_items().items()) {
            const std::string id = item["id"].text();
            const int64_t had = item_sources::earliest(id), worn = item["required_level"].whole(1);
            if (item["virtual"].boolean() || item["development_only"].boolean())
                continue;
            if (had == item_sources::NEVER)
                add("items.json", "items/" + id, "can't be had anywhere");
            else if (!item["slots"].empty() && worn <= LAST_LEVEL && had > worn + PATIENCE)
                add("items.json", "items/" + id, worded("may be worn at %d and is first to be had at %d", worn, had));
        }
    }

    void check_recipes() {
        for (const Value& recipe : game_data::parsed("crafting.json")["recipes"].items())
            in_time("crafting.json", "recipes/" + recipe["id"].text(), recipe["ingredients"],
                    recipe["required_level"].whole(1));
        const Value& shelter = game_data::parsed("shelter.json");
        for (const char* rows : {"pieces", "levels"})
            for (const Value& row : shelter[rows].items())
                in_time("shelter.json", rows + ("/" + row["id"].text(std::to_string(row["level"].whole()))),
                        row["cost"], shelter["level"].whole());
    }

    void check_quests() {
        for (const Value& quest : campaign_model::data()["quests"].items()) {
            const std::string path = "quests/" + quest["id"].text();
            const int64_t level = item_sources::quest_level(quest["id"].view());
            if (level > quest["level"].whole())
                add(STORY, path, worded("waits for a task of level %d", level));
            for (const Value& stage : quest["stages"].items())
                check_stage(path, stage, level);
        }
        for (int64_t level = 1; level + PATIENCE <= LAST_LEVEL; level++)
            if (std::ranges::none_of(campaign_model::data()["quests"].items(), [&](const Value& quest) {
                    return quest["level"].is_whole(level, level + PATIENCE);
                }))
                add(STORY, "quests", worded("nothing new from level %d to %d", level, level + PATIENCE));
    }

    // Guides, registrars, the gang's people and those whom one only meets on the road have no page with tasks.
    void check_people() {
        std::set<std::string_view> givers;
        for (const Value& quest : campaign_model::data()["quests"].items())
            givers.insert(quest["npc"].view());
        for (const auto& [npc, row] : campaign_model::data()["npcs"].entries()) {
            const std::string_view id = npc.view();
            const bool has_page = !id.starts_with("gang_") && !id.starts_with("registrar_") &&
                                  !id.starts_with("guide_") && !row["map"].view().starts_with("zone_");
            if (has_page && !givers.contains(id))
                add(STORY, "npcs/" + npc.text(), "has a page with tasks, and none to give");
        }
        // A repairer's page offers repairs only where his region says so.
        for (const Entry& repairer : game_data::parsed("repair.json")["providers"].entries()) {
            const Value& home = campaign_model::data()["npcs"][repairer.name()];
            const Value& regions = campaign_model::world()["maps"][home["map"].view()]["regions"];
            if (!rows::find(regions, "id", home["region"])["resident"]["repair"].boolean())
                add("world.json", repairer.key.text(), "repairs, but his page doesn't offer it");
        }
    }

    void check_enemies() {
        for (const auto& [enemy, row] : game_data::parsed("adventure.json")["enemies"].entries()) {
            check_body(enemy.text(), enemy.text());
            if (!ecology_model::data()["enemies"][enemy.view()].has("loot"))
                add("ecology.json", "enemies/" + enemy.text(), "leaves nothing");
            for (const Value& member : row["targets"].items())
                check_body(enemy.text() + "/" + member["id"].text(),
                           std::string(ecology_model::kind(member["id"].view())));
        }
    }

private:
    static constexpr const char* STORY = "campaign.json";

    void add(const char* file, const std::string& path, const std::string& what) {
        _faults.push_back({file, path, what});
    }

    void in_time(const char* file, const std::string& path, const Value& items, int64_t level) {
        for (const Entry& item : items.entries())
            if (const int64_t had = item_sources::earliest(item.name()); had > level)
                add(file, path, worded("wants %s at %d, first to be had at %d", item.key.text(), level, had));
    }

    void open_in_time(const std::string& path, std::string_view place, int64_t level) {
        const std::string_view map = place.substr(0, place.find('/'));
        const int64_t open = item_sources::entry_level(map == "world" ? place.substr(place.find('/') + 1) : map);
        if (open > level)
            add(STORY, path, worded("leads at %d to %s, which opens at %d", level, std::string(place), open));
    }

    void check_stage(const std::string& path, const Value& stage, int64_t level) {
        in_time(STORY, path, stage["items"], level);
        open_in_time(path, campaign_model::data()["npcs"][stage["npc"].view()]["map"].view(), level);
        for (const Value& place : stage["visits"].items())
            open_in_time(path, place.view(), level);
        for (const Value& target : stage["kills"].items())
            open_in_time(path, target["site"].view(), level);
        for (const Entry& site : stage["search_plan"].entries())
            open_in_time(path, site.name(), level);
        for (const Value& tower : stage["radio_towers"].items())
            open_in_time(path, radio_model::tower(tower.view())["location_id"].view(), level);
        if (const std::string boss = stage["boss"].text(); !boss.empty() && item_sources::enemy_level(boss) > level)
            add(STORY, path, "wants " + boss + ", whom nobody can reach yet");
        for (const Value& target : stage["kills"].items())
            if (!std::ranges::count(item_sources::haunts(target["enemy"].view()), target["site"].text()))
                add(STORY, path, target["enemy"].text() + " isn't to be met at " + target["site"].text());
    }

    void check_body(const std::string& path, const std::string& kind) {
        const Value& habits = game_data::parsed("enemy_behaviors.json");
        if (!habits["enemies"].has(kind) && !habits["bosses"].has(kind))
            add("enemy_behaviors.json", path, "has no habits");
        if (!habits["hit_radius"].has(kind))
            add("enemy_behaviors.json", path, "has no hit_radius");
        const Value& rig = game_data::parsed("creature_rigs.json")["entities"][kind];
        const std::string shown = (rig["boss"].boolean() ? "boss/" : "enemy/") + rig["sheet"].text(kind) + "_walk";
        if (!game_data::parsed("local_scenes.json")["enemy_sprites"].has(kind) || rig.is_null())
            add("creature_rigs.json", path, "has no looks");
        else if (const Value& sheets = game_data::parsed("retro_sprites.json")["sheets"];
                 !sheets.empty() && !sheets.has(shown))
            add("retro_sprites.json", path, "has no sheet " + shown + "; Tools/Art/Recipes/figures.json is the place");
    }

    Faults& _faults;
};

}

void special_rules::supply(Faults& faults) {
    Supply supply(faults);
    supply.check_items();
    supply.check_recipes();
    supply.check_quests();
    supply.check_people();
    supply.check_enemies();
}
