// whole_profile.h
// For tests and measurements: a veteran in the game's own world, who owns, knows and has begun all there is, and whom
// a dog attacks just now. His profile holds a record of every kind, and it is valid.
#pragma once
#include "Data/Models/achievement_model.h"
#include "Data/Models/adventure_model.h"
#include "Data/Models/battle_pass_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/casino_model.h"
#include "Data/Models/character_stats.h"
#include "Data/Models/field_record.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/pet_model.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/radio_model.h"
#include "Data/Models/starter_profile.h"
#include "Data/Models/survival_model.h"
#include "Data/Models/talent_model.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/json.h"

namespace veteran {

// Builds one large, fixed profile by starting from a new character and letting five steps write
// into it in turn, each filling its own group of records. Ids are mostly read from the game's
// definitions, so the profile follows them when they change, while the rest is literal JSON. Times
// in the literals are chosen around NOW, in Unix seconds: 1699990000 lies 10000 s before it. Some
// steps lean on others, by item ids or by the encounter's id, so those have to be changed
// together.
constexpr double NOW = 1.7e9;
// 32 lowercase hex digits, the form a receipt needs: repair_model::valid refuses a shorter nonce
// or one with a capital letter.
constexpr const char* NONCE = "0123456789abcdef0123456789abcdef";

// The same value for each `id` of the rows.
inline Value for_each_id(const Value& rows, const Value& value) {
    Value result = Value::record();
    for (const Value& row : rows.items())
        result.set(row["id"].view(), value);
    return result;
}

// With for_each_id it turns rows into a list of their ids: rows a and b become {a: true, b: true}
// and then [a, b].
inline Value keys(const Value& record) {
    Value result = Value::list();
    for (const Entry& entry : record.entries())
        result.add(entry.key);
    return result;
}

inline void own_everything(Value& profile) {
    for (const Value& definition : item_catalog::all_items().items()) {
        const std::string id = definition["id"].text();
        // The instance id follows from the definition id, so later steps can name an item without
        // a search: pay_everywhere puts item_bandage in the medicine slot and item_ushanka in the
        // repair receipt. Virtual definitions get no instance.
        if (!definition["virtual"].boolean())
            profile.add("inventory", item_catalog::make_instance(id, "item_" + id));
    }
    // An id without the item_ prefix cannot clash with those in the inventory.
    const Value stored = item_catalog::make_instance("bread", "stored_bread");
    profile.set("bank", Value::record({{"level", 4}, {"revision", 7}, {"items", Value::list({stored})}}));
    // The active pet is the first row of the same list that fills the owned ones, so it is an
    // owned pet whatever the rules hold.
    profile.set("pets", Value::record({{"owned", keys(for_each_id(pet_model::rules()["pets"], true))},
                                       {"active", pet_model::rules()["pets"][0]["id"]},
                                       {"revision", 3}}));
    profile.set("shelter", *json::read(R"({"level": 2, "placed": {"door": "door_wood"}, "benches": {"cook": 2},
        "painting": "", "pet": "", "stash": [], "revision": 1, "repairs": [1699999000], "job": null})"));
}

inline void learn_everything(Value& profile) {
    const Value recipes = keys(for_each_id(workshop_model::data()["recipes"], true));
    profile.set("talents", for_each_id(talent_model::data()["nodes"], 1));
    profile.set("professions", Value::record());
    for (const char* profession : profession_model::ORDER)
        profile.set({"professions", profession},
                    *json::read(R"({"level": 12, "xp": 40, "rank": 1, "recipes": [], "talents": {}})"));
    // This sets the whole workshop record, so the learned recipes have to be written after it. The
    // camp's fire still has 60 s to burn at NOW.
    profile.set("workshop",
                *json::read(R"({"job": null, "pending": [{"id": "cooked_pork", "count": 2}], "well_job": null,
        "camps": [{"id": "camp_1", "position": [0.3, 0.5], "phase": "burning", "fuel": 2, "burn_end": 1700000060}]})"));
    profile.set({"workshop", "learned"}, recipes);
    profile.set({"workshop", "xp_recipes"}, recipes);
    profile.set("achievements",
                Value::record({{"revision", 1}, {"earned", for_each_id(achievement_model::data()["cards"], NOW)}}));
    // The catalogue's entries are already a record, so keys() takes them without for_each_id. The
    // last encounter, 7, is the id that fight() gives to the running one.
    profile.set("field_record", Value::record({{"revision", 1},
                                               {"entries", keys(field_record::catalog()["entries"])},
                                               {"counters", *json::read(R"({"kills": 12, "distance_foot": 3.5})")},
                                               {"last_encounter", "7"}}));
}

inline void meet_everybody(Value& profile) {
    Value people = Value::record();
    for (const Entry& npc : campaign_model::data()["npcs"].entries())
        people.set(npc.name(), *json::read(R"({"met": true, "trade_points": 5, "met_at": 1699990000})"));
    profile.set("reputation", Value::record({{"schema", 1}, {"npcs", people}}));

    const Value& quests = campaign_model::data()["quests"];
    // All quests stand at stage 0, accepted and not done. The two tracked ones below come from the
    // same rows, so both are among them.
    profile.set({"campaign", "quests"},
                for_each_id(quests, *json::read(R"({"stage": 0, "accepted_at": 1699990000, "done": false})")));
    profile.set({"campaign", "tracked"}, Value::list({quests[0]["id"], quests[1]["id"]}));
    profile.set("radio", Value::record({{"repaired", keys(for_each_id(radio_model::data()["towers"], true))},
                                        {"job", {}},
                                        {"serial", 2}}));
}

inline void pay_everywhere(Value& profile) {
    const Value& offers = game_data::parsed("black_market.json")["offers"];
    // Each record's revision equals that of its last receipt, as 4 and 4 in the casino; for remote
    // repairs repair_model::valid refuses a pair that differs. Nonces, the offer, the bet and the
    // grid are filled in below.
    profile.merge(*json::read(R"({
        "rubles": 12345, "zps": 5, "premium_until": 1700000030, "medicine_slot": "item_bandage",
        "feature_access": {"black_market": true, "battle_pass": false}, "trade_cooldowns": {"beken/tea": 1700000000.5},
        "black_market": {"revision": 2, "last": {"revision": 2, "price": 10, "purchased_at": 1699990000}},
        "remote_repair": {"revision": 1, "last": {"instance_id": "item_ushanka", "revision": 1, "condition": 50, "price": 3,
            "at": 1699990000}},
        "casino": {"revision": 4, "last": {"revision": 4, "normal_units": 0, "bonus": 0, "win": 0, "created_at": 1699990000,
            "frames": [{"grid": [], "wins": [], "factor": 1, "units": 0}]}}})"));
    for (const char* record : {"black_market", "remote_repair", "casino"})
        profile.set({record, "last", "nonce"}, NONCE);
    profile.set({"black_market", "last", "offer"}, offers[0]["id"]);
    // Counted from the last spin's created_at, so the two times agree whatever cooldown the rules
    // set.
    profile.set({"casino", "next_spin_at"}, 1699990000 + casino_model::rules()["cooldown"].whole());
    profile.set({"casino", "last", "bet"}, casino_model::rules()["bets"][0]);
    // Fills the grid left empty above: 25 cells running through 0 to 5, so that cell 24 holds 0
    // again.
    for (int cell = 0; cell < 25; cell++)
        profile.add({"casino", "last", "frames", 0, "grid"}, cell % 6);

    // Starts from what the model gives for this profile and changes only some fields. The pass is
    // worked on apart from the profile, so nothing here counts until it is set at the end.
    Value pass = battle_pass_model::state(profile);
    pass.merge(*json::read(R"({"purchased_at": 1699990000, "xp": 250, "day": 0, "claimed_main": [1, 2]})"));
    for (int task = 0; task < 4; task++)
        pass.add("tasks", Value::record({{"id", battle_pass_model::data()["tasks"][task]["id"]}, {"progress", 0.5}}));
    profile.set("battle_pass", pass);
}

// In Ozerki, with a dog before him, a grenade in the air and another player's loot on the ground.
inline void fight(Value& profile) {
    // One spawn point serves the player and, further down, the enemy, so the dog starts right on
    // him. The map and room named here have to match those in the encounter's field and in the
    // loot.
    const Value spawn = geometry::room_data("yard", "burned_ozerki")["spawn"];
    profile.set({"travel", "map_id"}, "burned_ozerki");
    profile.set({"travel", "cordon", "point"}, spawn);
    for (int cell = 0; cell < 500; cell++)
        profile.add({"travel", "explored"}, cell);
    // Each effect has 30 s left at NOW, so none has run out for code that takes NOW as the time.
    for (const Entry& effect : survival_model::definitions()["effects"].entries())
        profile.add({"needs", "effects"}, Value::record({{"id", effect.key}, {"expires_at", NOW + 30}}));
    // The loot has ten minutes left at NOW, and its victim c2 is not the profile's own character,
    // c1.
    profile.merge(*json::read(R"({
        "vision": {"nvg": "", "flashlight": "", "at": 0, "lease_until": 0, "revision": 0},
        "pvp": {"enabled": true, "loot": [{"id": "x", "victim": "c2", "map_id": "burned_ozerki", "room": "yard",
            "until": 1700000600, "point": [1, 2], "items": [{"instance_id": "i", "definition_id": "bread"}]}]},
        "gang": {"id": "g", "level": 3}, "doctor_quest": {"state": "active", "accepted_at": 1699990000},
        "fishing": {"map": "oparino", "seq": 1, "float": [5, 5], "groundbait": {"map": "oparino", "until": 1700000600}}})"));
    profile.set({"adventure", "encounter"}, *json::read(R"({"id": "7", "site": "burned_ozerki/ash_street",
        "phase": "field", "hits": 0, "enemy_hits": 0, "round": 1, "event_seq": 0, "last_damage": 0, "last_target": "",
        "incoming_damage": 1, "deadline": 0, "next_attack": 0, "search_end": 0, "updated_at": 1700000000,
        "weapons": [{"slot": "melee", "definition_id": "kitchen_knife", "damage": 3}],
        "loot": [{"id": "bread", "count": 1}],
        "field": {"map_id": "burned_ozerki", "room": "yard", "attack_target": [0, 0], "at": 5, "attack_at": 0,
            "windup_end": 0, "route_at": 0, "direction": 3, "attack_seq": 0, "moving": false, "route": [[1, 2]]}})"));
    // Asked for only once the encounter is stored, because the enemy is worked out from the
    // profile. Its health becomes both the present and the greatest, so the dog is unhurt.
    const Value dog = adventure_model::enemy(profile);
    profile.set({"adventure", "encounter", "enemy_health"}, dog["health"]);
    profile.set({"adventure", "encounter", "field", "point"}, spawn);
    profile.set({"adventure", "encounter", "field", "max_health"}, dog["health"]);
    profile.set({"adventure", "encounter", "field", "enemy_id"}, dog["id"]);
    profile.set({"adventure", "encounter", "field", "name"}, dog["name"]);
}

}

// Made on the first call and kept until the program ends. All callers share this one constant
// value, so a test that needs a change has to work on a copy.
inline const Value& whole_profile() {
    static const Value made = [] {
        Value profile = starter_profile::make("c1", "Волк_07", veteran::NOW);
        profile.set("level", 60);
        // The inventory is filled first, since later steps name its items; the fight comes last of
        // the five.
        veteran::own_everything(profile);
        veteran::learn_everything(profile);
        veteran::meet_everybody(profile);
        veteran::pay_everywhere(profile);
        veteran::fight(profile);
        // Stats are refreshed after the last change to level, items and talents, so that they are
        // worked out from the finished profile.
        character_stats::refresh(profile);
        return profile;
    }();
    return made;
}
