#include <set>

#include "Data/Models/game_data.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Tools/Definitions/known_ids.h"
#include "Tools/Definitions/special_rules.h"

namespace {

struct Needed {
    const char* kind;
    const char* ids;
};

// Named by code or by the texts in it.
constexpr Needed NEEDED[] = {
    {"item",
     "empty_bottle clean_water dirty_water canteen canteen_clean canteen_dirty raw_pork raw_game cooked_pork "
     "cooked_game camp_stew branches matches mess_tin saucepan frying_pan camp_kit ammo_pistol ammo_rifle "
     "ammo_heavy ammo_shell ammo_cell radio_fuse fuel_can_1 battery unarmed stew saury sprats_tomato rename_card"},
    {"npc",
     "beken lenka mityay michman volchok foma danya evgen fugas kolya_ulybakha serega_shmilts tolya_tomahawk "
     "matvey_brandy gang_treasurer"},
    {"enemy",
     "wild_dog wild_bear rat_swarm fpv_drone voron marauders marauders_2 marauders_3 gang_gunner gang_raider "
     "gang_lookout gang_boss kolos_773 izbushka_1376 uley_hypernet armada uley_core"},
    {"map", "world razdolye yurga kemerovo topi rot_marsh gang_hq predator_lands"},
    {"sector", "siberia aurora soyuz tverdyn"},
    {"effect", "satiated hydrated energized pain intoxicated delirium tachycardia"},
    {"stat",
     "health stamina armor physical_resistance chemical_resistance energy_resistance radiation_resistance "
     "psychological_resistance"},
    {"rarity", "common uncommon rare epic legendary"},
    {"damage", "physical energy chemical radiation"},
    {"profession", "gemcutter assembler cook fisher weaponsmith outfitter technician sapper"},
    {"shelter_slot", "painting door workbench dresser pet_bed repair bench_a bench_b stove bed carpet"},
    {"weapon_family", "starter pistol automatic carbine longgun shotgun melee unarmed grenade"},
    {"gang_resource", "scrap ammo"},
    {"outfit", "vagrant_a"},
    {"article", "history:origin history:nikolai history:mikhail"},
    {"achievement_category", "combat"},
    {"weapon_class", "pistol rifle shotgun blunt grenade fists"},
};

struct Unique {
    const char* file;
    const char* list;
    const char* key;
};

constexpr Unique UNIQUE[] = {
    {"items.json", "items", "id"},
    // A letter about a sale finds the picture by the name.
    {"items.json", "items", "name"},
    {"campaign.json", "quests", "id"},
    {"talents.json", "nodes", "id"},
    {"achievements.json", "cards", "id"},
    {"crafting.json", "recipes", "id"},
    {"professions.json", "recipes", "id"},
    {"pets.json", "pets", "id"},
    {"radio.json", "towers", "id"},
    {"merchants.json", "merchants", "id"},
    {"black_market.json", "offers", "id"},
    {"battle_pass.json", "tasks", "id"},
    {"gangs.json", "territories", "id"},
    {"gangs.json", "hall_looks", "id"},
    {"arena.json", "gear", "id"},
    {"shelter.json", "slots", "id"},
};

}

void special_rules::ids(Faults& faults) {
    for (const Needed& needed : NEEDED)
        for (const std::string_view id : text::split(needed.ids, " "))
            if (!known_ids::holds(needed.kind, id))
                faults.push_back(
                    {std::string(needed.kind), std::string(id), "is named by the code, but nowhere defined"});

    for (const Unique& unique : UNIQUE) {
        std::set<std::string> seen;
        for (const Value& row : game_data::parsed(unique.file)[unique.list].items())
            if (const std::string value = row[unique.key].text(); !seen.insert(value).second)
                faults.push_back({unique.file, std::string(unique.list) + "/" + row["id"].text(),
                                  "another row has the " + std::string(unique.key) + " \"" + value + "\""});
    }

    constexpr std::string_view CREATURE = "enemy:";
    // Lists and tasks show the one, fights the other, articles a third.
    const Value& fought = game_data::parsed("adventure.json")["enemies"];
    const auto same_name = [&](const char* file, std::string_view place, std::string_view enemy, const Value& name) {
        if (fought.has(enemy) && fought[enemy]["name"] != name)
            faults.push_back({file, std::string(place) + "/" + std::string(enemy) + "/name",
                              "adventure.json calls it \"" + fought[enemy]["name"].text() + "\""});
    };
    for (const Entry& enemy : game_data::parsed("ecology.json")["enemies"].entries()) {
        same_name("ecology.json", "enemies", enemy.name(), enemy.value["name"]);
        if (const Value& told = fought[enemy.name()]["xp"]; !told.is_null() && told != enemy.value["xp"])
            faults.push_back({"ecology.json", "enemies/" + std::string(enemy.name()) + "/xp",
                              worded("adventure.json promises %d", told.whole())});
    }
    for (const Entry& article : game_data::parsed("encyclopedia.json")["entries"].entries())
        if (article.name().starts_with(CREATURE))
            same_name("encyclopedia.json", "entries", article.name().substr(CREATURE.size()), article.value["name"]);

    // The master check of the client sees many files at once.
    const std::string_view key = player_profile::fault(starter_profile::make("c1", "Волк", 1.7e9));
    if (!key.empty())
        faults.push_back({"starter profile", std::string(key), "a new character wouldn't be accepted"});
}
