#include "Tools/Definitions/known_ids.h"

#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <string>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/attack_kinds.h"
#include "Data/Models/game_data.h"
#include "Platform/Core/text.h"
#include "Platform/Files/packaged.h"
#include "Tools/Definitions/contents.h"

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
    {"gang_rank", "gangs.json", "ranks"},
    {"gang_territory", "gangs.json", "territories"},
    {"gang_permission", "gangs.json", "permissions"},
    {"article_category", "encyclopedia.json", "categories"},
    {"article", "encyclopedia.json", "entries"},
    {"achievement_category", "achievements.json", "categories"},
    {"archetype", "enemy_behaviors.json", "archetypes"},
    {"reticle", "scopes.json", "reticles"},
    {"weapon_class", "fp_weapons.json", "classes"},
    {"blow", "realtime_weapons.json", "presentation first_person_melee kinds"},
    {"gear_set", "arena.json", "gear"},
    {"room_template", "local_scenes.json", "templates"},
    {"piece_kind", "pieces.json", "kinds"},
    // Whom the server plays.
    {"bot", "Data/Server/people.json", "people"},
};

// Words that stand for a picture: they are known as soon as it is made.
struct Drawn {
    const char* kind;
    const char* folder;
    const char* before;
    const char* after;
};

constexpr Drawn DRAWN[] = {
    {"room_look", "Data/Art/Retro/textures/sets/", "room_", "_wall.png"},
    {"curtains", "Data/Art/Retro/textures/furniture/", "curtain_", ".png"},
    {"goods", "Data/Art/Retro/textures/furniture/", "goods_", ".png"},
    {"wall_picture", "Data/Art/Retro/decor/", "", ".png"},
    {"held_picture", "Data/Art/Retro/weapon/", "", ".png"},
    {"horizon", "Data/Art/Retro/textures/skies/", "horizon_", ".png"},
    {"loading_room", "Data/Art/Retro/loading/rooms/", "", ".png"},
    {"gear_glow", "Data/Art/Retro/fx/", "pvp_", ".png"},
    {"territory_kind", "Data/Art/Retro/ui/gang/", "terr_", ".png"},
};

// Words that the code itself knows: whoever teaches it a new one adds it here.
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
    {"talent_tree", {"combat", "survival"}},
    {"pass_track", {"main", "premium"}},
    {"shelf", {"kits", "fleet", "values", "services", "gang", "premium"}},
    {"trade_role", {"general", "military", "doctor", "mechanic", "fisher"}},
    {"repair_scope", {"all", "weapons", "equipment"}},
    {"bench_effect", {"sparks", "smoke", "steam", "glint", "thread"}},
    {"bench_work", {"work", "cut"}},
    {"upgrade_target", {"weapon", "clothing", "durable", "socketed"}},
    {"article_kind", {"history", "item", "npc", "enemy"}},
    {"surface", {"concrete", "asphalt", "dirt", "grass", "gravel", "sand", "snow", "wood", "metal"}},
    {"hit_material", {"concrete", "brick", "wood", "metal", "plaster", "glass", "dirt", "snow"}},
    {"habit", {"walks", "warms", "rides", "shoots", "stands"}},
    // When one of those whom the server plays has something to say: to somebody, and in his gang's chat.
    {"occasion",
     {"greeted", "asked", "told", "tells", "thanked", "invited", "leaving", "human", "friend", "won", "fell", "alone"}},
    {"gang_occasion", {"came", "risen", "handed", "fair", "unfair", "done"}},
    {"sparring_way", {"shoots", "rushes", "waits", "throws", "stands"}},
    // What the game counts: for achievements, for the season and for gangs.
    {"metric", {"arena_wins",    "cooked",       "crafted",      "criticals",      "damage_blocked",
                "damage_dealt",  "damage_taken", "defeats",      "distance_drive", "distance_fast",
                "distance_foot", "encounters",   "fish",         "held",           "items_received",
                "kills",         "quests",       "quests_done",  "radio",          "radio_siberia",
                "searches",      "shards",       "trade_rubles", "treasury",       "water"}},
    // What talents are good for: those of the character, and those of his profession.
    {"talent_bonus",
     {"block_chance",   "block_fraction",  "carry_g",         "clothing_wear",     "crit_melee",      "crit_ranged",
      "healing",        "health",          "hunger_saving",   "mastery_automatic", "mastery_longgun", "mastery_melee",
      "mastery_pistol", "mastery_shotgun", "mastery_unarmed", "regeneration",      "search_speed",    "speed",
      "stamina",        "thirst_saving",   "walk_saving",     "wear_weapon"}},
    {"craft_bonus",
     {"bench_success", "buff_duration", "cell_level", "craft_speed", "cut_success", "dismantle_yield", "facet_success",
      "meal_power", "repair_bonus", "repair_full", "salvage", "upgrade_success"}},
    {"rig", {"biped", "quadruped", "swarm", "flying", "arthropod", "walker", "centipede", "none"}},
    {"swing", {"stab", "slash", "chop", "blunt", "punch"}},
    {"vision", {"nvg", "flashlight"}},
    {"detector_mode", {"area", "point", "exact"}},
    {"seat", {"stand", "sit_log", "sit_ground"}},
    {"section", {"forest", "water", "field", "other"}},
    {"side", {"north", "south", "west", "east"}},
    {"season", {"summer", "autumn", "winter"}},
    {"hands", {"warm", "roast"}},
    {"tube", {"ring", "pillars", "aisle", "ceiling", "garland"}},
    {"enemy_material", {"metal", "hybrid"}},
    {"enemy_way", {"charge", "dive", "leap", "lurk", "pack", "shoot", "strike"}},
    {"enemy_motion", {"leap", "blink"}},
    {"growth", {"low", "tall"}},
    {"biome", {"field", "forest", "road", "river", "swamp", "burned", "industrial", "ruins"}},
    {"environment",
     {"village", "forest", "swamp", "road", "field", "river", "urban", "military", "factory", "burned", "residential",
      "service", "storage", "industrial", "forest_house", "underground_residential", "underground_bunker_concrete",
      "underground_industrial_concrete", "underground_hive_metal"}},
    // The first line: what rooms are made of; then what several styles of rooms know; then single pieces.
    {"furniture",
     {"wall",     "partition", "rubble",  "truck",          "plane",  "stools", "dining",  "bed",      "sofa",
      "stove",    "shelves",   "cabinet", "counter",        "table",  "crate",  "machine", "fridge",   "oven",
      "sacks",    "barrels",   "tyres",   "guns",           "safe",   "cage",   "slots",   "roulette", "television",
      "radio",    "saw",       "planks",  "folding screen", "heater", "pump",   "plant",   "pew",      "kitchen",
      "showcase", "bookcase",  "stand",   "cards",          "jukebox"}},
    {"counter_things", {"scales", "loaves", "jars", "mugs", "bottles", "jewels", "ammo", "lamp"}},
    {"piece_style", {"picket", "planks", "net", "barbed", "concrete", "stumps"}},
    {"outpost",
     {"lands_tank", "lands_silo", "lands_stall", "lands_tower", "lands_barricade", "lands_plates", "lands_gate",
      "lands_fort_tower", "lands_headframe", "lands_shed", "lands_refinery", "lands_wall", "lands_fort_wall",
      "lands_garland", "lands_boom", "lands_glasshouse"}},
    {"piece_builder",
     {"house", "building", "block", "kiosk",    "guard_post", "barn",    "garage",    "shed",      "burned_house",
      "porch", "covered",  "plot",  "fence",    "well",       "sprites", "model",     "guide_van", "mark",
      "cars",  "bus",      "wreck", "low_prop", "landmark",   "utility", "stop_sign", "road_sign", "sign",
      "park",  "grove",    "bench", "wicket",   "foundation", "post",    "outpost",   "aircraft",  "find"}},
    {"piece_look",
     {"columns", "clock", "neon", "cross", "balcony", "star", "awning", "flag", "aerials", "bulkhead", "coal", "grain",
      "salt"}},
    {"piece_trait", {"walled", "roofed", "closes_edge", "fenced_in", "planted", "burns", "holds_water", "vehicle"}},
};

// Where most new words begin.
constexpr std::pair<std::string_view, std::string_view> KNOWN_BY[] = {
    {"furniture", "Systems/Retro/Rooms/retro_room_pieces.cpp"},
    {"counter_things", "Systems/Retro/Rooms/retro_room_pieces.cpp"},
    {"piece_builder", "Systems/Retro/Place/retro_settlement.cpp"},
    {"piece_trait", "Data/Models/piece_kinds.cpp"},
    {"piece_look", "Systems/Retro/Place/retro_town_marks.cpp"},
    {"piece_style", "Systems/Retro/Place/retro_fences.cpp"},
    {"outpost", "Systems/Retro/Place/retro_outposts.cpp"},
    {"hit_material", "Systems/Retro/View/retro_mark_art.h"},
    {"object_kind", "Systems/Field/field_interactions.cpp"},
    {"item_category", "Systems/Online/Trade/auction_categories.h"},
    {"enemy_way", "Server/Field/habits.cpp"},
    {"enemy_motion", "Data/Models/boss_motion.cpp"},
    {"habit", "Server/Social/strolls.cpp"},
    {"occasion", "Server/Social/talk.cpp"},
    {"gang_occasion", "Server/Gangs/bot_gangs.cpp"},
    {"sparring_way", "Server/Arena/sparring.cpp"},
    {"metric", "Server/Progress/deeds.cpp"},
    {"talent_bonus", "Data/Models/talent_model.cpp"},
    {"craft_bonus", "Data/Models/profession_model.cpp"},
};

using Ids = std::map<std::string, std::set<std::string>, std::less<>>;

Ids read_ids() {
    Ids ids;
    for (const Source& source : SOURCES) {
        Value rows = contents(source.file);
        for (const std::string_view key : text::split(source.place, " "))
            rows = rows[key];
        std::set<std::string>& known = ids[source.kind];
        for (const Entry& entry : rows.entries())
            known.emplace(entry.name());
        for (const Value& row : rows.items())
            known.insert(row["id"].text());
    }
    for (const auto& [kind, words] : WORDS)
        ids[std::string(kind)].insert(words.begin(), words.end());
    for (const attack_kind& kind : attack_kinds::all())
        ids["attack"].emplace(kind.id);
    ids["anomaly"].insert(anomaly_model::KINDS.begin(), anomaly_model::KINDS.end());
    for (const Drawn& drawn : DRAWN)
        for (std::string_view file : packaged::list(drawn.folder))
            if (file.starts_with(drawn.before) && file.ends_with(drawn.after)) {
                file.remove_prefix(std::string_view(drawn.before).size());
                file.remove_suffix(std::string_view(drawn.after).size());
                ids[drawn.kind].emplace(file);
            }
    // Tools of all benches.
    for (const Entry& bench : game_data::parsed("professions.json")["bench"].entries())
        for (const Value& tool : bench.value["tools"].items())
            ids["bench_tool"].insert(tool["id"].text());
    // In talks, the teller speaks, too.
    ids["speaker"] = ids["npc"];
    ids["speaker"].insert("narrator");
    return ids;
}

const Ids& ids() {
    static game_data::Prepared<Ids> prepared(read_ids);
    return prepared.get();
}

}

bool known_ids::is_kind(std::string_view kind) {
    return ids().contains(kind);
}

bool known_ids::holds(std::string_view kind, std::string_view id) {
    const auto known = ids().find(kind);
    return known != ids().end() && known->second.contains(std::string(id));
}

std::vector<std::string> known_ids::all(std::string_view kind) {
    const auto known = ids().find(kind);
    return known == ids().end() ? std::vector<std::string>()
                                : std::vector<std::string>(known->second.begin(), known->second.end());
}

std::string known_ids::home(std::string_view kind, std::string_view id) {
    for (const Source& source : SOURCES)
        if (source.kind == kind)
            return "a row in " + std::string(source.file) + ", \"" + source.place + "\"";
    for (const Drawn& drawn : DRAWN)
        if (drawn.kind == kind)
            return "a recipe in Tools/Art/Recipes that makes " + std::string(drawn.folder) + drawn.before +
                   std::string(id) + drawn.after;
    const auto* known_by = std::ranges::find(KNOWN_BY, kind, &std::pair<std::string_view, std::string_view>::first);
    const std::string code(known_by == std::end(KNOWN_BY) ? "the code" : known_by->second);
    if (WORDS.contains(kind))
        return "teach it to " + code + ", then write it into \"" + std::string(kind) +
               "\" in Tools/Definitions/known_ids.cpp";
    if (kind == "attack")
        return "a row in Data/Models/attack_kinds.cpp";
    if (kind == "anomaly")
        return "a word in KINDS of Data/Models/anomaly_model.h";
    return kind == "bench_tool" ? "a tool of a bench in professions.json" : "a row in campaign.json, \"npcs\"";
}
