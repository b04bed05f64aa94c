#include "Data/Models/item_sources.h"

#include <algorithm>
#include <set>

#include "Data/Models/area_progress.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/text.h"

namespace {

using Way = ItemSource::Way;
using Haunts = std::map<std::string, std::vector<std::string>, std::less<>>;

const Value& maps() {
    return game_data::parsed("world.json")["maps"];
}

int64_t open_from(int64_t level) {
    return std::max<int64_t>(1, level - game_data::parsed("world.json")["entry_level_gap"].whole() + 1);
}

Haunts make_haunts() {
    Haunts haunts;
    for (const Entry& map : game_data::parsed("local_scenes.json")["maps"].entries())
        for (const Entry& room : map.value["rooms"].entries())
            for (const Value& patrol : room.value["patrols"].items())
                haunts[patrol["enemy"].text()].push_back(map.key.text() + "/" + patrol["site"].text());
    for (const Value& region : maps()["world"]["regions"].items())
        if (region.has("enemy_id"))
            haunts[region["enemy_id"].text()].push_back("world/" + region["id"].text());
    // Some come one after the other, each where the last has fallen.
    for (const auto& [enemy, its] : game_data::parsed("adventure.json")["enemies"].entries())
        if (its.has("followed_by"))
            haunts[its["followed_by"].text()] = haunts[enemy.text()];
    return haunts;
}

class Collector {
public:
    std::vector<ItemSource> collect() {
        add_starter();
        add_goods();
        add_places();
        add_enemies();
        add_quests();
        add_work();
        add_fire_and_water();
        add_catches();
        add_shelves();
        return std::move(_sources);
    }

private:
    void add(Way way, std::string item, std::string where, int64_t level, double count = 1,
             std::map<std::string, double> needs = {}) {
        _sources.push_back({way, std::move(item), std::move(where), level, count, std::move(needs)});
    }

    void add_starter() {
        for (const Value& item : item_catalog::all_items().items())
            if (item.has("starter_condition") || item["starter_quantity"].whole() > 0)
                add(Way::owned, item["id"].text(), "", 1, item["starter_quantity"].real(1));
    }

    void add_goods() {
        const Value& gangs = game_data::parsed("gangs.json");
        for (const Value& merchant : game_data::parsed("merchants.json")["merchants"].items()) {
            const std::string id = merchant["id"].text();
            // The gang's people serve its members alone.
            const int64_t level = merchant["location_id"] == gangs["hq"]["map"]
                                      ? gangs["register"]["level"].whole()
                                      : item_sources::entry_level(merchant["location_id"].view());
            for (const Value& offer : merchant["offers"].items()) {
                const std::string_view item = offer["definition_id"].view();
                if (offer["can_buy"].boolean() && merchant_model::retail_item(item))
                    add(Way::bought, std::string(item), id,
                        std::max(level, item_catalog::peek(item)["required_level"].whole(1)), offer["pack"].real(1));
            }
        }
    }

    void add_loot(Way way, const Value& rows, const std::string& where, int64_t level) {
        for (const Value& row : rows.items())
            add(way, row["id"].text(), where, level, row["chance"].real(1) * row["count"].real(1));
    }

    void add_places() {
        const Value& categories = game_data::parsed("loot.json")["categories"];
        for (const Entry& map : game_data::parsed("local_scenes.json")["maps"].entries())
            for (const auto& [site, container] : geometry::container_sites(map.name()).entries()) {
                const int64_t level = item_sources::entry_level(map.name());
                for (const Value& category : container["loot_categories"].items())
                    add_loot(Way::found, categories[category.view()], site.text(), level);
                if (container["loot_categories"].empty())
                    add_loot(Way::found, area_progress::definition(site.view())["search_loot"], site.text(), level);
            }
        for (const Value& region : maps()["world"]["regions"].items())
            add_loot(Way::found, region["search_loot"], "world/" + region["id"].text(),
                     open_from(region["level"].whole(1)));
    }

    void add_enemies() {
        for (const auto& [enemy, row] : game_data::parsed("ecology.json")["enemies"].entries())
            for (const std::string& site : item_sources::haunts(enemy.view()))
                add_loot(Way::taken, row["loot"], site + "/" + enemy.text(),
                         item_sources::entry_level(site.substr(0, site.find('/'))));
    }

    void add_rewards(const Value& rewards, const std::string& quest, int64_t level) {
        for (const Entry& reward : rewards.entries())
            add(Way::given, reward.key.text(), quest, level, reward.value.real());
    }

    void add_quests() {
        for (const Value& quest : campaign_model::data()["quests"].items()) {
            const std::string id = quest["id"].text();
            const int64_t level = item_sources::quest_level(id);
            add_rewards(quest["rewards"], id, level);
            for (const Entry& ending : quest["endings"].entries())
                add_rewards(ending.value["rewards"], id, level);
            for (const Value& stage : quest["stages"].items()) {
                add_rewards(stage["gives"], id, level);
                for (const Entry& site : stage["search_plan"].entries())
                    add_rewards(site.value, id, level);
            }
        }
        // The first errand of old characters.
        add(Way::given, game_data::parsed("adventure.json")["quest"]["item_id"].text(), "beken", 1);
    }

    static std::map<std::string, double> amounts(const Value& ingredients) {
        std::map<std::string, double> needs;
        for (const Entry& ingredient : ingredients.entries())
            needs[ingredient.key.text()] = ingredient.value.real();
        return needs;
    }

    void add_work() {
        for (const Value& recipe : game_data::parsed("crafting.json")["recipes"].items()) {
            std::map<std::string, double> needs = amounts(recipe["ingredients"]);
            if (!recipe["default"].boolean())
                for (const Value& item : item_catalog::all_items().items())
                    if (item["blueprint_recipe"] == recipe["id"])
                        needs[item["id"].text()] = 0;
            add(Way::made, recipe["item_id"].text(), recipe["id"].text(), recipe["required_level"].whole(1), 1, needs);
        }
        const Value& work = profession_model::data();
        for (const Value& recipe : work["recipes"].items()) {
            const int64_t level = lesson_level(recipe);
            const double count = recipe["count"].real(1);
            if (recipe.has("product"))
                add(Way::made, recipe["product"].text(), recipe["id"].text(), level, count,
                    amounts(recipe["ingredients"]));
            for (const Value& variant : recipe["variants"].items())
                add(Way::made, variant["product"].text(), variant["id"].text(), level, count,
                    amounts(variant["ingredients"]));
        }
        const Value& shelter = game_data::parsed("shelter.json");
        for (const Value& piece : shelter["pieces"].items())
            add(Way::made, piece["id"].text(), "shelter", shelter["level"].whole(), 1, amounts(piece["cost"]));
        for (const Entry& bench : shelter["benches"].entries())
            add(Way::made, bench.value["item"].text(), "shelter", shelter["level"].whole(), 1,
                {{bench.value["material"].text(), 1}});
        // What a master finds in a thing that he takes apart.
        for (const Entry& found : work["dismantle"]["salvage"].entries())
            add(Way::earned, found.value.text(), "salvage", teacher_level(found.name()));
    }

    static int64_t teacher_level(std::string_view profession) {
        const Value& work = profession_model::data();
        int64_t level = item_sources::NEVER;
        for (const Value& teacher : work["professions"][profession]["teachers"].items())
            level = std::min(level,
                             item_sources::entry_level(campaign_model::data()["npcs"][teacher.view()]["map"].view()));
        return std::max(level, work["ranks"][0]["player_level"].whole());
    }

    // The rank that a recipe needs waits for the player's level.
    static int64_t lesson_level(const Value& recipe) {
        int64_t level = teacher_level(recipe["profession"].view());
        int64_t cap = 0;
        for (const Value& rank : profession_model::data()["ranks"].items()) {
            if (recipe["level"].whole() > cap)
                level = std::max(level, rank["player_level"].whole());
            cap = rank["cap"].whole();
        }
        return level;
    }

    void add_fire_and_water() {
        for (const auto& [raw, done] : {std::pair("raw_pork", "cooked_pork"), std::pair("raw_game", "cooked_game")})
            add(Way::cooked, done, "fire", 1, 1, {{raw, 1}, {"camp_kit", 0}, {"matches", 0}, {"branches", 1}});
        add(Way::cooked, "camp_stew", "fire", 1, 1,
            {{"raw_game", 1}, {"clean_water", 1}, {"camp_kit", 0}, {"mess_tin", 0}, {"matches", 0}, {"branches", 1}});
        for (const Entry& map : maps().entries())
            for (const Value& region : map.value["regions"].items()) {
                if (!region["well"].boolean())
                    continue;
                const std::string where = map.key.text() + "/" + region["id"].text();
                const std::string water = region["water_item"].text("clean_water");
                const int64_t level = item_sources::entry_level(map.name());
                add(Way::filled, water, where, level, 1, {{"empty_bottle", 1}});
                add(Way::filled, water == "clean_water" ? "canteen_clean" : "canteen_dirty", where, level, 1,
                    {{"canteen", 1}});
            }
        // What is left of a thing when it is used up.
        for (const Value& item : item_catalog::all_items().items())
            if (item.has("returns_item"))
                add(Way::made, item["returns_item"].text(), "use", 1, 1, {{item["id"].text(), 1}});
    }

    void add_catches() {
        for (const auto& [map, spot] : game_data::parsed("fishing.json")["spots"].entries())
            for (const char* kind : {"fish", "junk"})
                for (const Value& fish : spot[kind].items())
                    add(Way::caught, fish.text(), map.text(), item_sources::entry_level(map.view()), 1,
                        {{"rod_willow", 0}, {"bait_worm", 1}});
        const Value& anomalies = game_data::parsed("anomalies.json");
        for (const auto& [sector, kinds] : anomalies["sites"].entries())
            for (const auto& [kind, sites] : kinds.entries())
                for (const Value& site : sites.items()) {
                    int64_t tier = 1;
                    for (const Value& row : anomalies["tiers"].items())
                        if (site[2].whole() >= row[0].whole())
                            tier = row[1].whole();
                    for (const Value& colour : anomalies["shards"][kind.view()].items())
                        add(Way::reaped, "shard_" + colour.text() + "_" + std::to_string(tier),
                            sector.text() + "/" + kind.text(), open_from(site[2].whole()), 1, {{"detector_signal", 0}});
                }
    }

    // Premium money, the season and the arena.
    void add_shelves() {
        struct Shelf {
            const char* file;
            const char* rows;
            const char* items;
        };
        for (const Shelf& shelf :
             {Shelf{"black_market.json", "offers", "items"}, Shelf{"battle_pass.json", "rewards", "items"},
              Shelf{"arena.json", "shop", "items"}, Shelf{"arena.json", "gear", "pieces"}})
            for (const Value& row : game_data::parsed(shelf.file)[shelf.rows].items())
                for (const Value& pair : row[shelf.items].items())
                    add(Way::earned, pair[0].text(), shelf.file,
                        std::max(row["level"].whole(1), item_catalog::peek(pair[0].view())["required_level"].whole(1)));
    }

    std::vector<ItemSource> _sources;
};

using Levels = std::map<std::string, int64_t, std::less<>>;

// Things are made of things: the levels settle in a few rounds.
Levels make_levels() {
    Levels levels;
    const auto known = [&](const std::string& item) {
        const auto found = levels.find(item);
        return found == levels.end() ? item_sources::NEVER : found->second;
    };
    for (bool changed = true; changed;) {
        changed = false;
        for (const ItemSource& source : item_sources::all()) {
            int64_t level = source.level;
            for (const auto& [need, count] : source.needs)
                level = std::max(level, known(need));
            if (level < known(source.item)) {
                levels[source.item] = level;
                changed = true;
            }
        }
    }
    return levels;
}

Levels make_entries() {
    Levels levels;
    for (const Value& region : maps()["world"]["regions"].items())
        levels[region["id"].text()] = open_from(region["level"].whole(1));
    for (const auto& [map, its] : maps().entries())
        if (!its["retro_zone"].boolean())
            levels[map.text()] = open_from(its["level"].whole(1));
    // A road opens with the lower of its ends.
    for (const auto& [map, its] : maps().entries())
        if (its["retro_zone"].boolean()) {
            const std::vector<std::string_view> ends = text::split(map.view().substr(map.view().find('_') + 1), "__");
            levels[map.text()] = std::min(levels[std::string(ends[0])], levels[std::string(ends[1])]);
        }
    return levels;
}

const Haunts& all_haunts() {
    static game_data::Prepared<Haunts> prepared(make_haunts);
    return prepared.get();
}

int64_t quest_level(std::string_view id, std::set<std::string>& above) {
    const Value& quest = campaign_model::quest(id);
    int64_t level = quest["level"].whole(1);
    if (above.insert(std::string(id)).second)
        for (const Value& previous : quest["previous"].items())
            level = std::max(level, quest_level(previous.view(), above));
    return level;
}

}

const std::vector<ItemSource>& item_sources::all() {
    static game_data::Prepared<std::vector<ItemSource>> prepared(+[] { return Collector().collect(); });
    return prepared.get();
}

const std::vector<ItemSource>& item_sources::of(std::string_view item) {
    using Index = std::map<std::string, std::vector<ItemSource>, std::less<>>;
    static game_data::Prepared<Index> prepared(+[] {
        Index index;
        for (const ItemSource& source : all())
            index[source.item].push_back(source);
        return index;
    });
    static const std::vector<ItemSource> none;
    const auto found = prepared.get().find(item);
    return found == prepared.get().end() ? none : found->second;
}

int64_t item_sources::earliest(std::string_view item) {
    static game_data::Prepared<Levels> prepared(make_levels);
    const Levels& levels = prepared.get();
    const auto found = levels.find(item);
    return found == levels.end() ? NEVER : found->second;
}

int64_t item_sources::entry_level(std::string_view map) {
    static game_data::Prepared<Levels> prepared(make_entries);
    const auto found = prepared.get().find(map);
    return found == prepared.get().end() ? NEVER : found->second;
}

int64_t item_sources::quest_level(std::string_view quest) {
    std::set<std::string> above;
    return ::quest_level(quest, above);
}

int64_t item_sources::enemy_level(std::string_view enemy) {
    int64_t level = NEVER;
    for (const std::string& site : haunts(enemy))
        level = std::min(level, entry_level(site.substr(0, site.find('/')) == "world"
                                                ? std::string_view(site).substr(6)
                                                : std::string_view(site).substr(0, site.find('/'))));
    return level;
}

const std::vector<std::string>& item_sources::haunts(std::string_view enemy) {
    static const std::vector<std::string> nowhere;
    const auto found = all_haunts().find(enemy);
    return found == all_haunts().end() ? nowhere : found->second;
}
