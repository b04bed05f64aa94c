// Every effect that the definitions name is taken out of them, one by one: whoever has it must live differently
// without.
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <set>
#include <tuple>

#include "Data/Models/area_progress.h"
#include "Data/Models/bench_model.h"
#include "Data/Models/character_stats.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/game_data.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/shelter_model.h"
#include "Data/Models/strike_model.h"
#include "Data/Models/survival_model.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/vision_model.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Server/Field/rivals.h"
#include "Server/Field/wear.h"
#include "Server/Frame/passing_time.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/Travel/fog.h"
#include "Tests/Server/fighting_player.h"
#include "Tests/craftsman.h"
#include "Tests/local_game.h"

namespace {

constexpr const char* WEAPONS[] = {"pm", "aks74u", "sks", "mosin", "toz", "axe", "iskra", "acid_flask"};

Value thing(std::string_view kind, std::string_view id) {
    return Value::record({{"instance_id", id}, {"definition_id", kind}});
}

// What somebody gives, takes and wears out within some minutes.
class life {
public:
    explicit life(const std::function<void(Value&)>& gift) : _one(1, 60, "aks74u", {"wild_dog", "fpv_drone"}) {
        for (const char* kind : WEAPONS)
            _one.profile.add("inventory", thing(kind, kind));
        // The cartridges of a whole war weigh too much for anybody to rest.
        for (const char* ammo : {"ammo_pistol", "ammo_rifle", "ammo_heavy", "ammo_shell"})
            backpack::pay(_one.profile, ammo, 390);
        gift(_one.profile);
        character_stats::refresh(_one.profile);
    }

    std::string told() {
        _take();
        _give();
        _go_on();
        return json::write(_told);
    }

private:
    void _note(double value) { _told.add(value); }

    void _take() {
        for (const enemy& one : _one.run.enemies)
            for (int hit = 0; hit < 60; hit++) {
                _one.now += 5;
                _one.profile.set("health", _one.profile["stats"]["health"]);
                field_moment moment{_one.profile, _one.run, _one.now};
                field::strike(moment, one, 1, _chance);
                _note(_one.profile["health"].real());
            }
        for (const char* kind : WEAPONS)
            _note(static_cast<double>(
                rivals::hit(Value::record({{"level", 60}}), thing(kind, kind), _one.profile, {}).damage));
        for (const char* kind : WEAPONS)
            _note(static_cast<double>(rivals::hit(_one.profile, thing(kind, kind), {}, {}).damage));
        for (const char* kind : {"radiation", "psychological"})
            _note(survival_model::resistance(_one.profile, kind, _one.now));
    }

    void _give() {
        field_moment moment{_one.profile, _one.run, _one.now};
        for (const Value& item :
             {_one.profile["equipment"]["primary_weapon"], Value::record({{"definition_id", "unarmed"}})})
            _note(strike_model::damage(_one.profile, item).most);
        for (const Value& item : _one.profile["inventory"].items()) {
            if (item_catalog::peek(item["definition_id"].view())["damage"].empty())
                continue;
            for (int shot = 0; shot < 40; shot++)
                _note(static_cast<double>(strike_model::given(_one.profile, item, _one.run.enemies[0].spec,
                                                              {_chance.real(), _chance.real(), 1})
                                              .damage));
            wear::use(moment, item);
        }
        _told.add(_one.run.worn);
        for (const Value& item : _one.profile["inventory"].items())
            _told.add(Value::list({item["definition_id"], item["quantity"], item["condition"]}));
    }

    void _go_on() {
        Value& he = _one.profile;
        he.set("health", 20);
        he.set("stamina", 0);
        he.set({"travel", "updated_at"}, _one.now);
        he.set({"needs", "updated_at"}, _one.now);
        pass_time(he, _one.now + 20);
        _told.add(he["stamina"]);
        pass_time(he, _one.now + 500);
        for (const char* key : {"health", "stamina", "needs"})
            _told.add(he[key]);
        _told.add(he["travel"]["cordon"]["speed_multiplier"]);
        _note(area_progress::search_seconds(he));
        _note(travel_model::running_cost(he, _one.now));
        _told.add(inventory_capacity::maximum(he, _one.now));
        _told.add(vision_model::spec(he, "flashlight"));
        _told.add(vision_model::spec(he, "nvg"));
        he.set({"travel", "explored"}, Value::list());
        fog::clear_around(he, _one.now);
        _told.add(static_cast<int64_t>(he["travel"]["explored"].size()));
    }

    fighting_player _one;
    Random _chance{7};
    Value _told = Value::list();
};

// Without `path` in a file of the definitions.
std::string without(const char* file, const Path& path, const std::function<std::string()>& lived) {
    Value changed = game_data::parsed(file);
    changed.remove(path);
    game_data::replace(file, changed);
    const std::string told = lived();
    game_data::restore();
    return told;
}

void expect_felt(const char* file, const Path& path, const std::string& name,
                 const std::function<std::string()>& lived) {
    const std::string told = lived();
    // Where the same life differs by itself, everything would seem to be felt.
    EXPECT_TRUE(told == lived()) << name;
    EXPECT_TRUE(told != without(file, path, lived)) << file << ": nothing reads " << name;
}

void expect_felt(const char* file, const Path& path, const std::string& name, const std::function<void(Value&)>& gift) {
    expect_felt(file, path, name, [&] { return life(gift).told(); });
}

}

TEST(effects, of_talents_are_felt) {
    const auto lived = [](const std::function<void(Value&)>& learns) { return life(learns).told(); };
    const std::string plain = lived([](Value&) {});
    size_t index = 0;
    for (const Value& node : game_data::parsed("talents.json")["nodes"].items()) {
        const std::string id = node["id"].text();
        const auto learns = [&](Value& he) { he.set({"talents", id}, node["ranks"]); };
        // What medicine does is seen below.
        if (node["key"].view() != "healing") {
            EXPECT_NE(lived(learns), plain) << "nothing reads " << id;
        }
        for (const Entry& more : node["bonuses"].entries())
            expect_felt("talents.json", {"nodes", index, "bonuses", more.name()}, id + " " + more.key.text(), learns);
        index++;
    }
}

TEST(effects, of_meals_and_medicine_are_felt_as_long_as_they_last) {
    const Value effects = game_data::parsed("survival.json")["effects"];
    for (const auto& [id, effect] : effects.entries())
        for (const auto& [key, value] : effect.entries()) {
            const bool is_told =
                key == "name" || key == "icon" || key == "duration" || key == "group" || key == "description";
            if (is_told || value == Value(1.0) || value == Value(1))
                continue;
            expect_felt(
                "survival.json", {"effects", id.view(), key.view()}, id.text() + " " + key.text(), [&](Value& he) {
                    he.set({"needs", "effects"}, Value::list({Value::record({{"id", id}, {"expires_at", 1e12}})}));
                });
        }
}

TEST(effects, of_things_are_felt_by_whoever_wears_them) {
    std::set<std::string> known;
    const Value items = item_catalog::all_items();
    // The strongest come last in the file.
    for (size_t index = items.size(); index-- > 0;) {
        const Value& item = items[index];
        const auto wears = [&](Value& he) {
            const Value worn = thing(item["id"].view(), "worn");
            he.add("inventory", worn);
            he.set({"equipment", item["slots"][0].view()}, worn);
        };
        const auto check = [&](const std::string& name, const Path& path) {
            if (known.insert(name).second)
                expect_felt("items.json", path, item["id"].text() + " " + name, wears);
        };
        // What its card tells of it.
        for (const Entry& trait : item.entries()) {
            Value plain = item;
            plain.remove(trait.name());
            if (!item["slots"].empty() && item_catalog::utility_summary(item) != item_catalog::utility_summary(plain))
                check(trait.key.text(), {"items", index, trait.name()});
        }
        // What it does among players.
        for (const Entry& share : item["pvp"].entries())
            check("pvp " + share.key.text(), {"items", index, "pvp", share.name()});
        for (size_t i = 0; i < item["stats"].size(); i++)
            check(item["stats"][i]["stat"].text(), {"items", index, "stats", i});
    }
    EXPECT_GT(known.size(), 10u);
}

TEST(effects, of_stones_and_benches_are_felt_in_what_they_were_put_into) {
    const auto wears = [](Value& he, const char* slot, const char* kind, const char* key, const Value& mark) {
        Value item = thing(kind, "marked");
        item.set("cells", Value::list({"cell_emerald_3"}));
        item.set(key, mark);
        he.add("inventory", item);
        he.set({"equipment", slot}, item);
    };
    std::set<std::string> known;
    const Value items = item_catalog::all_items();
    for (size_t index = items.size(); index-- > 0;) {
        const Value& stone = items[index];
        for (const auto& [slot, kind, use] :
             {std::tuple("primary_weapon", "aks74u", "weapon"), {"chest", "quilted_jacket", "armor"}})
            for (const Entry& stat : stone["cell"][use].entries())
                if (known.insert(use + stat.key.text()).second)
                    expect_felt("items.json", {"items", index, "cell", use, stat.name()},
                                stone["id"].text() + " " + use,
                                [&](Value& he) { wears(he, slot, kind, "cells", Value::list({stone["id"]})); });
    }
    for (const auto& [profession, bench] : profession_model::data()["bench"].entries())
        if (const Value upgrade = bench["upgrade"]; upgrade.is_record()) {
            const bool is_gun = upgrade["target"] == "weapon";
            expect_felt("professions.json", {"bench", profession.view(), "upgrade", "per_level"},
                        upgrade["name"].text(), [&](Value& he) {
                            wears(he, is_gun ? "primary_weapon" : "chest", is_gun ? "aks74u" : "quilted_jacket",
                                  upgrade["field"].text().c_str(), 5);
                        });
        }
}

// What a master's talents change: how long he works, what succeeds, and what comes of his things.
TEST(effects, of_professions_are_felt_at_work) {
    const auto work = [](const std::string& profession, const std::string& talent, int64_t ranks) {
        Value he = craftsman::make(profession, 20);
        he.set({"professions", profession, "talents", talent}, ranks);
        he.set({"needs", "hunger"}, 20);
        for (const char* kind : {"val", "turbine_chest", "detector_vector", "crowbar", "shard_ruby_3", "cell_ruby_1",
                                 "cell_ruby_3", "repair_kit_1"})
            craftsman::give(he, kind);
        // The first steps succeed without talents, too.
        for (const int sharpened : {0, 1})
            he.set({"inventory", sharpened, "upgrade"}, 3);
        const Value things = he["inventory"];
        for (const Value& item : item_catalog::all_items().items())
            if (item["tool"]["profession"] == profession)
                craftsman::give(he, item["id"].text());
        const auto id_of = [&he](std::string_view kind) {
            return rows::find(he["inventory"], "definition_id", kind)["instance_id"];
        };
        Value told = Value::list();
        const auto carry_out = [&](const char* action, const Value& payload) {
            const Value after = craftsman::carry_out(he, action, payload);
            told.add(after.is_record() ? Value::list({after["inventory"], after["needs"]}) : after);
        };
        const auto attempt = [&](const char* mode, const Value& chosen) {
            const Value plan = bench_model::plan(he, profession, mode, chosen.view());
            told.add(bench_model::chance(he, profession, plan, bench_model::tools(he, profession, plan)));
        };
        for (const Value& recipe : profession_model::recipes_of(profession).items()) {
            const std::string product = recipe["product"].text();
            told.add(profession_model::craft_seconds(he, recipe));
            attempt("make", recipe["id"]);
            if (!item_catalog::peek(product).has("consumable"))
                continue;
            craftsman::give(he, product);
            carry_out("use", Value::record({{"instance_id", id_of(product)}}));
        }
        for (size_t i = 0; i < things.size(); i++) {
            const Value id = things[i]["instance_id"];
            for (const char* mode : {"cut", "facet", "upgrade"})
                attempt(mode, id);
            told.add(profession_model::dismantle_parts(he, things[i]));
            told.add(profession_model::salvage_chance(he, things[i]["definition_id"].view()));
            carry_out("socket_insert", Value::record({{"instance_id", id_of("val")}, {"cell", id}}));
            he.set({"inventory", i, "condition"}, 10.0);
            carry_out("repair_kit", Value::record({{"instance_id", id}, {"kit", id_of("repair_kit_1")}}));
            he.set({"inventory", i, "condition"}, 100.0);
        }
        return json::write(told);
    };
    const Value professions = game_data::parsed("professions.json")["professions"];
    for (const auto& [profession, its] : professions.entries())
        for (size_t i = 0; i < its["talents"].size(); i++) {
            const Value& talent = its["talents"][i];
            const auto lived = [&] { return work(profession.text(), talent["id"].text(), talent["ranks"].whole()); };
            expect_felt("professions.json", {"professions", profession.view(), "talents", i, "value"},
                        talent["id"].text(), lived);
        }
}

TEST(effects, of_furniture_are_felt_at_home) {
    const Value rules = game_data::parsed("shelter.json");
    const auto lived = [&rules] {
        Value told = Value::list();
        for (const Entry& bench : rules["benches"].entries()) {
            Value he = craftsman::make("cook", 30);
            he.set({"shelter", "placed", "bench_b"}, bench.value["item"]);
            told.add(shelter_model::bench_here(he, bench.name()));
        }
        for (const Entry& dresser : rules["stash"].entries()) {
            Value he = craftsman::make("cook", 30);
            he.set({"shelter", "placed", "dresser"}, dresser.key);
            craftsman::give(he, "crowbar");
            const Value kept =
                Value::record({{"instance_id", he["inventory"][0]["instance_id"]}, {"quantity", 1}, {"revision", 0}});
            told.add(craftsman::carry_out(he, "shelter_stash_put", kept)["shelter"]["stash"].size());
        }
        // As many times as he may, and once more.
        for (const double premium_until : {0.0, 1e12}) {
            Value he = craftsman::make("cook", 30);
            he.set("premium_until", premium_until);
            he.set({"shelter", "placed", "repair"}, "shelter_repair");
            craftsman::give(he, "crowbar", 7);
            for (size_t i = 0; i < he["inventory"].size(); i++) {
                he.set({"inventory", i, "condition"}, 10.0);
                const Value worn =
                    Value::record({{"instance_id", he["inventory"][i]["instance_id"]}, {"condition", 10.0}});
                if (const Value after = craftsman::carry_out(he, "shelter_repair", worn); after.is_record())
                    he = after;
            }
            told.add(he["inventory"]);
        }
        return json::write(told);
    };
    for (const char* use : {"stash", "benches", "repair"})
        for (const Entry& entry : rules[use].entries())
            expect_felt("shelter.json", {use, entry.name()}, entry.key.text(), lived);
    // Beds, stoves, carpets and doors are there to be looked at, until one of them says more than what it costs.
    const std::set<std::string_view> known = {"id", "slot", "tier", "cost", "rubles"};
    for (size_t i = 0; i < rules["pieces"].size(); i++)
        for (const Value& piece = rules["pieces"][i]; const Entry& trait : piece.entries())
            if (!known.contains(trait.name()))
                expect_felt("shelter.json", {"pieces", i, trait.name()}, piece["id"].text() + " " + trait.key.text(),
                            [&](Value& he) {
                                he.set({"shelter", "placed", piece["slot"].view()}, piece["id"]);
                            });
}

TEST(effects, of_premium_are_felt) {
    for (const auto& [key, value] : game_data::parsed("black_market.json")["premium"].entries())
        if (value != Value(1.0))
            expect_felt("black_market.json", {"premium", key.view()}, key.text(),
                        [](Value& he) { he.set("premium_until", 1e12); });
}

// He hears of it, and keeps it for whoever repairs such things.
TEST(effects, of_blows_and_ways_ruin_clothes_but_lose_none) {
    fighting_player one(1, 5, "", {"wild_dog"});
    const Value coat = one.profile["equipment"]["chest"], boots = one.profile["equipment"]["feet"];
    const auto condition = [&](const Value& item) {
        return backpack::find(one.profile, item["instance_id"].view())["condition"].real();
    };
    field_moment moment{one.profile, one.run, one.now};
    int hits = 0;
    while (condition(coat) > 0 && hits++ < 1000)
        wear::meet_hit(moment);
    EXPECT_TRUE(one.profile["equipment"]["chest"].is_null());
    EXPECT_EQ(one.profile["item_events"][0]["definition_id"], coat["definition_id"]);
    // Nobody loses a coat in one fight, however worn it was.
    EXPECT_GT(hits, 60);

    one.profile.set({"equipment", "feet"}, boots);
    Value sound = boots;
    sound.set("condition", 100.0);
    backpack::replace(one.profile, sound);
    for (int i = 0; i < 50; i++)
        wear::walk(moment, 0.1);
    EXPECT_LT(condition(boots), 100);
    EXPECT_GT(condition(boots), 95);

    // Nothing is remembered of what he has no longer.
    const std::string sold = boots["instance_id"].text();
    EXPECT_TRUE(one.run.worn.has(sold));
    backpack::take(one.profile, sold, 1);
    for (int hit = 0; hit < 20; hit++)
        wear::meet_hit(moment);
    EXPECT_FALSE(one.run.worn.has(sold));

    // The server's people have nobody to mend theirs.
    one.profile.set("id", "bot_oparino_senya_kompas");
    const Value before = one.profile["inventory"];
    for (int hit = 0; hit < 20; hit++)
        wear::meet_hit(moment);
    EXPECT_EQ(one.profile["inventory"], before);
}

TEST(effects, of_food_and_medicine_are_felt_at_once) {
    LocalGame game;
    const std::string token = game.play("Едок");
    const auto eats = [&](const std::string& item) {
        Value needs = survival_model::initial_state(Clock::epoch());
        for (const char* key : {"hunger", "thirst", "toxicity", "psyche"})
            needs.set(key, 50);
        for (const Entry& effect : survival_model::definitions()["effects"].entries())
            needs.add("effects", Value::record({{"id", effect.key}, {"expires_at", 1e12}}));
        Value set = Value::list();
        const auto arrange = [&](const char* key, Value value) {
            set.add(Value::list({Value::list({key}), std::move(value)}));
        };
        arrange("needs", needs);
        arrange("level", 60);
        arrange("health", 30);
        arrange("stamina", 20);
        arrange("radiation", 50);
        arrange("talents", Value::record({{"medic_hand", 5}}));
        arrange("inventory", Value::list({thing(item, "bite")}));
        Value naked = Value::record();
        for (const std::string_view slot : player_profile::EQUIPMENT_SLOTS)
            naked.set(slot, {});
        arrange("equipment", naked);
        arrange("medicine_slot", "");
        game.server->arrange(Value::record({{"player", "Едок"}, {"set", set}}));
        const LocalGame::Reply reply =
            game.command(token, "inventory", "use", Value::record({{"instance_id", "bite"}}));
        // Without its only effect nobody takes it any more.
        EXPECT_TRUE(reply.status == 200 || reply.body["error"] == "nothing_gained")
            << item << " " << reply.body["error"].text();
        Value told = Value::list();
        for (const char* key : {"health", "stamina", "radiation", "needs"})
            told.add(reply.body["profile"][key]);
        return json::write(told);
    };
    Clock::hold();
    std::set<std::string> known;
    size_t index = 0;
    const Value items = item_catalog::all_items();
    for (const Value& item : items.items()) {
        const auto lived = [&] { return eats(item["id"].text()); };
        for (const Entry& effect : item["consumable"].entries())
            if (known.insert(effect.key.text()).second)
                expect_felt("items.json", {"items", index, "consumable", effect.name()},
                            item["id"].text() + " " + effect.key.text(), lived);
        index++;
    }
    const auto heals = [&] { return eats("bandage"); };
    const Value& nodes = game_data::parsed("talents.json")["nodes"];
    size_t talent = 0;
    while (nodes[talent]["key"] != "healing")
        talent++;
    expect_felt("talents.json", {"nodes", talent, "value"}, "healing", heals);
}

TEST(effects, of_medicine_are_at_hand_again_for_whoever_had_run_out) {
    Value profile = fighting_player(1, 3, "", {}).profile;
    const auto drop_bandages = [&] {
        backpack::pay(profile, "bandage", workshop_model::count(profile, "bandage"));
        return profile["medicine_slot"].text();
    };
    EXPECT_EQ(drop_bandages(), "");
    // What he may not use yet is of no use there.
    backpack::add(profile, "medkit_field", 1);
    backpack::add(profile, "bandage", 1);
    EXPECT_EQ(field_loadout::medicine(profile)["definition_id"].text(), "bandage");
    // Whoever has put them away keeps the slot as he left it.
    profile.set("medicine_slot", "");
    backpack::add(profile, "bandage", 1);
    EXPECT_EQ(profile["medicine_slot"].text(), "");
    drop_bandages();
    deeds::earn_experience(profile, 1000000);
    EXPECT_EQ(field_loadout::medicine(profile)["definition_id"].text(), "medkit_field");
}
