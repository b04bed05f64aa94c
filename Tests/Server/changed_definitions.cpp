// Seasons end, prices and stacks change, a quest is taken out: whoever plays since yesterday comes in all the same.
#include <gtest/gtest.h>

#include "Data/Models/bank_model.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/reputation_model.h"
#include "Server/Field/crosses.h"
#include "Server/Frame/characters.h"
#include "Server/Gangs/gang_book.h"
#include "Server/Gangs/gang_record.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/season.h"
#include "Tests/Data/Models/changed.h"
#include "Tests/Data/Models/definitions.h"
#include "Tests/Data/Models/whole_profile.h"
#include "Tests/user_folder.h"

namespace {

// A path in which rows stand by their ids; "+" is a new last row.
std::string by_places(const Value& definitions, std::string_view path) {
    std::string found;
    Value at = definitions;
    for (const std::string_view step : text::split(path, ".")) {
        std::string place(step);
        for (size_t i = 0; at.is_list() && i < at.size(); i++)
            if (at[i]["id"].view() == step)
                place = std::to_string(i);
        if (step == "+")
            place = std::to_string(at.size());
        found += (found.empty() ? "" : ".") + place;
        at = at.is_list() ? at[std::atoi(place.c_str())] : at[place];
    }
    return found;
}

Value found(Value record, std::string_view path) {
    if (path.empty())
        return {};
    for (const std::string_view step : text::split(path, "."))
        record = record[step];
    return record;
}

// Everything that he has filled to the brim.
Value veteran_at_all_limits() {
    Value profile = whole_profile();
    profile.set({"adventure", "encounter"}, {});
    profile.set("xp", adventure_model::xp_required(60) - 1);
    profile.set({"talents", "brawler"}, 5);
    const Value levels = reputation_model::rules()["levels"];
    profile.set({"reputation", "npcs", "beken", "trade_points"}, levels[levels.size() - 1]["points"]);
    profile.set({"adventure", "container_areas", "razdolye/empty_house"},
                R"({"enemy_defeated": true, "searched": true, "loot": [], "quest_spawned": false})"_json);
    profile.set({"battle_pass", "day"}, 300);
    profile.set({"battle_pass", "claimed_premium"}, profile["battle_pass"]["claimed_main"]);
    for (size_t i = 0; i < profile["battle_pass"]["tasks"].size(); i++)
        profile.set({"battle_pass", "tasks", i, "progress"}, battle_pass_model::data()["tasks"][i]["target"]);
    while (std::ssize(profile["bank"]["items"]) < bank_model::slots(profile))
        profile.add({"bank", "items"}, backpack::fresh(profile, "bread", 1)[0]);
    const auto own = [&](const char* id, const char* key, const Value& value, const char* slot) {
        Value item = backpack::find(profile, std::string("item_") + id);
        item.set(key, value);
        backpack::replace(profile, item);
        if (slot)
            profile.set({"equipment", slot}, item);
    };
    own("ammo_heavy", "quantity", 300, nullptr);
    own("pm", "condition", 80, "secondary_weapon");
    own("flashlight", "charge_seconds", item_catalog::peek("flashlight")["vision"]["battery_seconds"], "device_1");
    own("vehicle_sokol", "fuel_liters", game_data::parsed("transport.json")["vehicles"]["sokol"]["tank_liters"],
        nullptr);
    return profile;
}

// How many of each kind he has, wherever they are.
Value belongings(const Value& profile) {
    Value all = Value::record();
    const auto add = [&](const Value& things) {
        for (const Value& item : things.items()) {
            const Value& id = item[item.has("id") ? "id" : "definition_id"];
            all.set(id.view(), all[id.view()].whole() + item[item.has("count") ? "count" : "quantity"].whole(1));
        }
    };
    for (const Value& things : {profile["inventory"], profile["bank"]["items"], profile["workshop"]["pending"]})
        add(things);
    return all;
}

}

TEST(changed_definitions, take_nothing_from_those_who_play) {
    struct Case {
        const char* file;
        Change change;
        // What becomes of him by that.
        Change then;
    };
    const Case cases[] = {
        {"battle_pass.json", {"id", "\"lens_2\""}, {"battle_pass", ""}},
        {"battle_pass.json", {"duration_days", "100"}, {"battle_pass.xp", "250"}},
        {"battle_pass.json", {"tasks.walk.target", "1"}, {"battle_pass.xp", "250"}},
        {"battle_pass.json", {"tasks.walk.id", "\"stroll\""}, {"battle_pass.claimed_main", "[1, 2]"}},
        {"battle_pass.json", {"xp_per_level", "200"}, {"battle_pass.xp", "400"}},
        {"adventure.json", {"progression.quadratic", "11.9"}, {"level", "61"}},
        {"adventure.json", {"progression.max_level", "50"}, {"level", "50"}},
        {"character_stats.json",
         {"stats.+", R"({"id": "cold", "name": "Холод", "base": 3, "min": 0})"},
         {"base_stats.cold", "3"}},
        {"character_stats.json", {"stats.stamina.min", "200"}, {"base_stats.stamina", "200"}},
        {"talents.json", {"nodes.brawler.ranks", "3"}, {"talents.brawler", "3"}},
        {"talents.json", {"nodes.brawler", ""}, {"talents.brawler", ""}},
        {"items.json", {"items.ammo_heavy.stack_limit", "100"}, {}},
        {"items.json", {"items.pm.slots", R"(["primary_weapon"])"}, {"equipment.secondary_weapon", ""}},
        {"items.json", {"items.flashlight.vision.battery_seconds", "9"}, {"equipment.device_1.charge_seconds", "9"}},
        {"items.json", {"items.pm", ""}, {"equipment.secondary_weapon", ""}},
        {"transport.json", {"vehicles.sokol.tank_liters", "30"}, {}},
        {"bank.json", {"tiers.3.slots", "45"}, {}},
        {"casino.json", {"cooldown", "6"}, {"casino.revision", "4"}},
        {"casino.json", {"bets", "[7]"}, {"casino", ""}},
        {"reputation.json",
         {"levels", R"([{"points": 0}, {"points": 9}])"},
         {"reputation.npcs.beken.trade_points", "9"}},
        {"crafting.json", {"recipes.bait_worm", ""}, {}},
        {"campaign.json", {"quests.beken_rucksack", ""}, {}},
        {"campaign.json", {"npcs.beken", ""}, {"reputation.npcs.beken", ""}},
        {"achievements.json", {"cards.kills_2", ""}, {"achievements.earned.kills_2", ""}},
        {"survival.json", {"effects.satiated", ""}, {}},
        {"world.json", {"maps.razdolye.regions.empty_house", ""}, {}},
        {"world.json", {"maps.burned_ozerki", ""}, {"travel.map_id", "\"razdolye\""}},
    };
    const UserFolder folder;
    store kept;
    ASSERT_TRUE(kept.open(user_files::place("world.sqlite")));
    characters people(kept);
    const Value veteran = veteran_at_all_limits();
    ASSERT_TRUE(people.make(0, "oparino", "Волк_07", veteran::NOW, veteran::NOW, "c1"));
    for (const Case& one : cases) {
        SCOPED_TRACE(std::string(one.file) + " " + std::string(one.change.path));
        ASSERT_TRUE(people.put(*people.by_id("c1"), veteran)) << player_profile::fault(veteran);
        people.forget();
        const Value& now = game_data::parsed(one.file);
        const Definitions later = {{one.file, changed(now, {by_places(now, one.change.path), one.change.json})}};

        Value profile = people.by_id("c1")->profile;
        EXPECT_EQ(player_profile::fault(profile), "");
        const Value expected = one.then.json.empty() ? Value() : *json::read(one.then.json);
        EXPECT_EQ(found(profile, one.then.path), expected) << one.then.path;
        Value had = belongings(veteran);
        for (const Entry& thing : belongings(veteran).entries())
            if (item_catalog::peek(thing.name()).empty())
                had.remove(thing.name());
        EXPECT_EQ(belongings(profile), had);
        // He plays on, and is the same when he comes again.
        profile.set("rubles", profile["rubles"].whole() + 1);
        ASSERT_TRUE(people.put(*people.by_id("c1"), profile));
        people.forget();
        EXPECT_EQ(people.by_id("c1")->profile, profile);
        // It was a slip, and is mended: whatever he had comes back.
        people.forget();
        game_data::restore();
        profile = people.by_id("c1")->profile;
        EXPECT_EQ(player_profile::fault(profile), "");
        EXPECT_EQ(belongings(profile), belongings(veteran));
        EXPECT_GE(profile["level"].whole(), 60);
        for (const char* kept : {"achievements", "pets", "radio", "professions"})
            EXPECT_EQ(profile[kept], veteran[kept]) << kept;
        EXPECT_EQ(profile["battle_pass"]["claimed_main"], veteran["battle_pass"]["claimed_main"]);
    }
}

// Seasons come and go, an old one comes back: what was reached is given once, and the pass bought once.
TEST(changed_definitions, leave_nobody_without_what_a_season_owes) {
    const UserFolder folder;
    store kept;
    ASSERT_TRUE(kept.open(user_files::place("world.sqlite")));
    characters people(kept);
    // Two levels reached, one fetched.
    Value profile = changed(whole_profile(), {"battle_pass.claimed_main", "[1]"});
    profile.set({"adventure", "encounter"}, {});
    ASSERT_TRUE(people.make(0, "oparino", "Волк_07", veteran::NOW, veteran::NOW, "c1"));
    ASSERT_TRUE(people.put(*people.by_id("c1"), profile)) << player_profile::fault(profile);
    // Not those that the game comes with.
    const Value rules = changed(battle_pass_model::data(), {"rewards", R"([
        {"track": "main", "level": 1, "items": [["bread", 1]]}, {"track": "main", "level": 2, "items": [["bread", 2]]},
        {"track": "premium", "level": 2, "items": [["bread", 4]], "rubles": 10},
        {"track": "main", "level": 3, "items": [["bread", 8]]}])"});
    const Definitions own = {{"battle_pass.json", rules}};
    const auto begin = [&](const char* season) {
        game_data::replace("battle_pass.json", changed(rules, {"id", season}));
        season::remember();
        people.forget();
        return people.by_id("c1")->profile;
    };
    const Value before = begin("\"lens_1\"");
    const auto given = [&](const Value& now) {
        return belongings(now)["bread"].whole() - belongings(before)["bread"].whole();
    };
    profile = begin("\"lens_2\"");
    EXPECT_EQ(given(profile), 6);
    EXPECT_EQ(profile["rubles"].whole(), before["rubles"].whole() + 10);
    Value pass = battle_pass_model::state(profile);
    pass.set("purchased_at", veteran::NOW);
    profile.set("battle_pass", pass);
    ASSERT_TRUE(people.put(*people.by_id("c1"), profile)) << player_profile::fault(profile);
    EXPECT_FALSE(begin("\"lens_3\"").has("battle_pass"));
    profile = begin("\"lens_1\"");
    EXPECT_EQ(given(profile), 6);
    EXPECT_EQ(profile["battle_pass"]["purchased_at"], before["battle_pass"]["purchased_at"]);
    profile = begin("\"lens_2\"");
    EXPECT_EQ(profile["battle_pass"], pass);

    // Older servers laid a single pass aside, and gave nothing.
    profile.set({backpack::ASIDE, "battle_pass"}, before["battle_pass"]);
    ASSERT_TRUE(people.put(*people.by_id("c1"), profile)) << player_profile::fault(profile);
    for (int time = 0; time < 2; time++) {
        profile = begin("\"lens_2\"");
        EXPECT_EQ(given(profile), 12);
        ASSERT_TRUE(people.put(*people.by_id("c1"), profile));
    }
}

// Letters, lots, bags, crosses and vaults hold things as they were packed.
TEST(changed_definitions, fit_what_was_on_its_way) {
    const char* packed[] = {
        R"({"instance_id": "a", "definition_id": "ammo_heavy", "quantity": 300})",
        R"({"instance_id": "b", "definition_id": "flashlight", "charge_seconds": 1e6})",
        R"({"instance_id": "c", "definition_id": "vehicle_sokol", "fuel_liters": 1e6})",
        R"({"instance_id": "d", "definition_id": "thing_of_last_year"})",
    };
    const Value& items = game_data::parsed("items.json");
    const Definitions now = {{"items.json", changed(items, {by_places(items, "items.ammo_heavy.stack_limit"), "100"})}};
    Value profile = starter_profile::make("c2", "Получатель", veteran::NOW);
    const int64_t had = workshop_model::count(profile, "ammo_heavy");
    for (const char* thing : packed) {
        backpack::put(profile, *json::read(thing));
        EXPECT_EQ(player_profile::fault(profile), "") << thing;
    }
    EXPECT_EQ(workshop_model::count(profile, "ammo_heavy"), had + 300);
}

TEST(changed_definitions, let_whoever_was_killed_get_up) {
    const UserFolder folder;
    game all{{.data = user_files::place("")}};
    ASSERT_TRUE(all.kept.open(user_files::place("world.sqlite")));
    character& who = *all.people.make(0, "oparino", "Анна", all.now(), 0);
    const int64_t had = workshop_model::count(who.profile, "pm");
    const Value pistol = backpack::fresh(who.profile, "pm", 1);
    all.kept.change(
        "INSERT INTO crosses (id, killer, victim, items, worn) VALUES ('cross', '', ?, ?, ?)",
        {who.id, json::write(pistol), json::write(Value::record({{"secondary_weapon", pistol[0]["instance_id"]}}))});
    const Value& items = game_data::parsed("items.json");
    const Definitions now = {
        {"items.json", changed(items, {by_places(items, "items.pm.slots"), R"(["primary_weapon"])"})}};
    turn risen{who.profile, {}, all.now(), all, who, who.profile};
    crosses::take_back(risen);
    EXPECT_EQ(player_profile::fault(risen.profile), "");
    EXPECT_EQ(workshop_model::count(risen.profile, "pm"), had + 1);
}

TEST(changed_definitions, give_every_gang_the_new_rank) {
    const UserFolder folder;
    store kept;
    ASSERT_TRUE(kept.open(user_files::place("world.sqlite")));
    gang_book gangs(kept);
    Value gang = gang_record::make("g", "oparino", "Штопор", 0, 0, veteran::NOW);
    gang_record::add_member(gang, "c1", "recruit");
    gangs.put(gang);
    gangs.forget();
    const Definitions now = {{"gangs.json", changed(game_data::parsed("gangs.json"),
                                                    {"ranks.4", R"({"id": "guest", "name": "Гость", "rights": ["stock"],
                                                        "limits": {"money": 0, "items": 1}})"})}};
    gang = gangs.find("g");
    EXPECT_TRUE(gang_record::may(gang, "guest", "stock"));
    EXPECT_EQ(gang["limits"]["guest"]["items"], 1);
    EXPECT_EQ(gang["tax"]["amounts"]["guest"], 0);
    EXPECT_EQ(gang["members"][0]["rank"], "guest");
}
