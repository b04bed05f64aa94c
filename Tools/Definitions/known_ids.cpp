#include "Tools/Definitions/known_ids.h"

#include <functional>
#include <map>
#include <set>
#include <string>

#include "Data/Models/game_data.h"
#include "Platform/Core/text.h"

namespace {

struct Source {
    const char* kind;
    const char* file;
    // Where the rows stand; their `id` counts, or their keys when the rows are a record.
    const char* place;
};

constexpr Source SOURCES[] = {
    {"item", "items.json", "items"},
    {"rarity", "items.json", "rarities"},
    {"damage", "items.json", "damage_types"},
    {"stat", "character_stats.json", "stats"},
    {"effect", "survival.json", "effects"},
    {"npc", "campaign.json", "npcs"},
    {"quest", "campaign.json", "quests"},
    {"lock", "campaign.json", "locks"},
    {"map", "world.json", "maps"},
    {"sector", "world.json", "maps world sectors"},
    {"region", "world.json", "maps world regions"},
    {"field_map", "local_scenes.json", "maps"},
    {"enemy", "adventure.json", "enemies"},
    {"recipe", "crafting.json", "recipes"},
    {"profession", "professions.json", "professions"},
    {"profession_recipe", "professions.json", "recipes"},
    {"merchant", "merchants.json", "merchants"},
    {"tower", "radio.json", "towers"},
    {"pet", "pets.json", "pets"},
    {"vehicle", "transport.json", "vehicles"},
    {"weapon_family", "realtime_weapons.json", "families"},
    {"grenade", "realtime_weapons.json", "grenades"},
    {"loot", "loot.json", "categories"},
    {"outfit", "ambient_life.json", "outfits"},
    {"chatter", "ambient_life.json", "chatter"},
    {"shelter_slot", "shelter.json", "slots"},
    {"hall_look", "gangs.json", "hall_looks"},
    {"gang_resource", "gangs.json", "resources"},
    {"article_category", "encyclopedia.json", "categories"},
    {"article", "encyclopedia.json", "entries"},
    {"achievement_category", "achievements.json", "categories"},
    {"archetype", "enemy_behaviors.json", "archetypes"},
    {"reticle", "scopes.json", "reticles"},
    {"weapon_class", "fp_weapons.json", "classes"},
    {"gear_set", "arena.json", "gear"},
};

// Words that the code itself knows.
const std::map<std::string_view, std::set<std::string_view>> WORDS = {
    {"equipment_slot",
     {"head", "face", "chest", "legs", "feet", "hands", "backpack", "armor", "primary_weapon", "secondary_weapon",
      "device_1", "melee", "grenade", "transport", "night_vision"}},
    {"item_category",
     {"equipment", "weapons", "food", "drinks", "devices", "boosters", "trophies", "junk", "medicine", "medical",
      "transport", "fuel", "ammo", "other"}},
    {"object_kind",
     {"search", "npc", "well", "campfire", "radio", "parley", "guide", "fishing", "ferry", "door", "exit", "zone_exit",
      "shelter_slot", "shelter_door"}},
    {"forage", {"branches", "stones", "mushrooms", "apples", "backpack", "box"}},
    {"anomaly", {"forest", "field", "road", "shore"}},
    {"talent_tree", {"combat", "survival"}},
    {"pass_track", {"main", "premium"}},
    {"shelf", {"kits", "fleet", "values", "services", "gang", "premium"}},
    {"trade_role", {"general", "military", "doctor", "mechanic", "fisher"}},
    {"repair_scope", {"all", "weapons", "equipment"}},
    {"bench_effect", {"sparks", "smoke", "steam", "glint", "thread"}},
    {"upgrade_target", {"weapon", "clothing", "durable", "socketed"}},
    {"article_kind", {"history", "item", "npc", "enemy"}},
    {"surface", {"concrete", "asphalt", "dirt", "grass", "gravel", "sand", "snow", "wood", "metal"}},
    {"habit", {"walks", "warms", "rides", "shoots"}},
    {"attack", {"bullet", "energy", "bite", "pounce", "claw", "slam", "self_destruct"}},
    {"rig", {"biped", "quadruped", "swarm", "flying", "arthropod", "walker", "centipede", "none"}},
    {"swing", {"stab", "slash", "chop", "blunt", "punch"}},
    {"vision", {"nvg", "flashlight"}},
    {"detector_mode", {"area", "point", "exact"}},
    {"seat", {"stand", "sit_log", "sit_ground"}},
    {"section", {"forest", "water", "field", "other"}},
};

using Ids = std::map<std::string, std::set<std::string>, std::less<>>;

Ids read_ids() {
    Ids ids;
    for (const Source& source : SOURCES) {
        Value rows = game_data::parsed(source.file);
        for (const std::string_view key : text::split(source.place, " "))
            rows = rows[key];
        std::set<std::string>& known = ids[source.kind];
        for (const Entry& entry : rows.entries())
            known.emplace(entry.name());
        for (const Value& row : rows.items())
            known.insert(row["id"].text());
    }
    return ids;
}

const Ids& ids() {
    static game_data::Prepared<Ids> prepared(read_ids);
    return prepared.get();
}

}

bool known_ids::is_kind(std::string_view kind) {
    return WORDS.contains(kind) || ids().contains(kind);
}

bool known_ids::holds(std::string_view kind, std::string_view id) {
    if (const auto words = WORDS.find(kind); words != WORDS.end())
        return words->second.contains(id);
    const auto known = ids().find(kind);
    return known != ids().end() && known->second.contains(std::string(id));
}
