#include <gtest/gtest.h>

#include "Data/Models/geometry.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/points.h"
#include "Data/Models/profile_patch.h"
#include "Data/Models/rows.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/json.h"
#include "Tests/local_game.h"

namespace {

Value read(std::string_view text) {
    const auto value = json::read(text);
    EXPECT_TRUE(value) << text;
    return value.value_or(Value());
}

// The id of the first item of a kind that the profile owns.
std::string instance(const Value& profile, std::string_view definition) {
    return rows::find(profile["inventory"], "definition_id", definition)["instance_id"].text();
}

}

// Each row: how the character stands, one command, and either why it is refused or what has become of the profile.
// "@bread" in a payload means the character's own piece of bread.
TEST(commands, change_the_profile_or_say_why_not) {
    constexpr const char* AT_BEKEN =
        R"([[["travel","cordon"],{"room":"shop","point":[340,239],"seq":0}],[["rubles"],1000]])";
    constexpr const char* HUNGRY = R"([[["needs","hunger"],40.0],[["needs","thirst"],40.0],[["health"],10]])";
    struct Case {
        const char* stage;
        const char* action;
        const char* payload;
        const char* set;
        const char* give;
        const char* refused;
        const char* path;
        const char* expected;
    };
    const Case cases[] = {
        {"inventory", "use", R"({"instance_id":"@bread"})", HUNGRY, R"({"bread":2})", "",
         R"(["inventory","@bread","quantity"])", "1"},
        {"inventory", "use", R"({"instance_id":"@bread"})", "[]", R"({"bread":2})", "already_full", "", ""},
        {"inventory", "use", R"({"instance_id":"@bandage"})", HUNGRY, R"({"bandage":1})", "", R"(["health"])", "35"},
        {"inventory", "use", R"({"instance_id":"@canteen_clean"})", HUNGRY, R"({"canteen_clean":1})", "",
         R"(["inventory","@canteen_clean","servings"])", "4"},
        {"inventory", "use", R"({"instance_id":"nobody's"})", "[]", "{}", "item_not_owned", "", ""},
        {"inventory", "use", R"({"instance_id":"@camp_kit"})", "[]", R"({"camp_kit":1})", "camp_world_only", "", ""},
        {"inventory", "use", R"({"instance_id":"@blueprint_acid_flask"})", "[]", R"({"blueprint_acid_flask":1})", "",
         R"(["workshop","learned"])", R"(["acid_flask"])"},
        {"inventory", "equip", R"({"instance_id":"@crowbar","slot_id":"melee"})", R"([[["level"],5]])",
         R"({"crowbar":1})", "", R"(["equipment","melee","definition_id"])", R"("crowbar")"},
        {"inventory", "equip", R"({"instance_id":"@crowbar","slot_id":"head"})", "[]", R"({"crowbar":1})",
         "incompatible_slot", "", ""},
        {"inventory", "equip", R"({"instance_id":"@bandage","slot_id":"medicine"})", "[]", R"({"bandage":1})", "",
         R"(["medicine_slot"])", "\"@bandage\""},
        {"inventory", "unequip", R"({"instance_id":"","slot_id":"grenade"})", "[]", "{}", "item_not_equipped", "", ""},
        {"inventory", "discard", R"({"instance_id":"@bread","slot_id":"2"})", "[]", R"({"bread":3})", "",
         R"(["inventory","@bread","quantity"])", "1"},
        {"inventory", "discard", R"({"instance_id":"@bread","slot_id":"4"})", "[]", R"({"bread":3})",
         "invalid_quantity", "", ""},
        {"inventory", "discard", R"({"instance_id":"@bread","slot_id":"1 "})", "[]", R"({"bread":3})",
         "invalid_quantity", "", ""},
        {"inventory", "discard", R"({"instance_id":"@radio_fuse","slot_id":"1"})", "[]", R"({"radio_fuse":1})",
         "quest_item", "", ""},
        {"inventory", "refuel", R"({"instance_id":"@vehicle_pchelka","slot_id":"9999"})", "[]",
         R"({"vehicle_pchelka":1,"fuel_can_10":1})", "fuel_amount", "", ""},
        {"inventory", "refuel", R"({"instance_id":"@bread","slot_id":"1"})", "[]", R"({"bread":1})",
         "transport_required", "", ""},
        {"trade", "buy", R"({"merchant_id":"beken","item_id":"ammo_pistol","quantity":1})", AT_BEKEN, "{}", "",
         R"(["inventory","@ammo_pistol","quantity"])", "20"},
        {"trade", "buy", R"({"merchant_id":"beken","item_id":"ammo_pistol","quantity":1})", "[]", "{}",
         "merchant_unavailable", "", ""},
        {"trade", "buy", R"({"merchant_id":"beken","item_id":"ammo_pistol","quantity":19})", AT_BEKEN, "{}",
         "insufficient_funds", "", ""},
        {"trade", "sell", R"({"merchant_id":"beken","item_id":"@crowbar","quantity":2})", AT_BEKEN, R"({"crowbar":1})",
         "invalid_quantity", "", ""},
        {"trade", "sell", R"({"merchant_id":"beken","item_id":"@rename_card","quantity":1})", AT_BEKEN,
         R"({"rename_card":1})", "personal_item", "", ""},
        {"adventure", "npc_meet", R"({"npc_id":"beken"})", "[]", "{}", "", R"(["reputation","npcs","beken","met"])",
         "true"},
        {"adventure", "npc_meet", R"({"npc_id":"nobody"})", "[]", "{}", "not_available", "", ""},
        {"travel", "cordon_interact", R"({"object":"door_shop"})", R"([[["travel","cordon","point"],[960,1164]]])",
         "{}", "", R"(["travel","cordon","room"])", R"("shop")"},
        {"travel", "cordon_interact", R"({"object":"door_shop"})", "[]", "{}", "cordon_too_far", "", ""},
        {"travel", "cordon_zone", R"({"object":"exit_e"})", R"([[["travel","cordon","point"],[3340,1376]]])", "{}", "",
         R"(["travel","map_id"])", R"("zone_razdolye__oparino")"},
        {"travel", "place_return", "{}", R"([[["travel","map_id"],"world"],[["travel","position"],[0.37,0.5]],
            [["travel","world_position"],[0.37,0.5]],[["travel","cordon"],null]])",
         "{}", "", R"(["travel","map_id"])", R"("zone_razdolye__oparino")"},
        {"travel", "camp_enter", R"({"camp_id":"camp_1"})", "[]", "{}", "cordon_resync", "", ""},
        {"travel", "no_such_thing", "{}", "[]", "{}", "not_available", "", ""},
    };
    LocalGame game;
    const std::string token = game.play("Ходок");
    for (const Case& c : cases) {
        const Value before = game.server->arrange(Value::record(
            {{"player", "Ходок"}, {"anew", true}, {"set", read(c.set)}, {"give", read(c.give)}}))["profile"];
        ASSERT_FALSE(before.is_null()) << c.action << c.payload;
        const auto own = [](std::string text, const Value& profile) {
            for (size_t at; (at = text.find('@')) != text.npos;) {
                const size_t end = text.find('"', at);
                text.replace(at, end - at, instance(profile, text.substr(at + 1, end - at - 1)));
            }
            return text;
        };
        const LocalGame::Reply reply = game.command(token, c.stage, c.action, read(own(c.payload, before)));
        EXPECT_EQ(reply.body["error"].text(), c.refused) << c.action << c.payload;
        EXPECT_EQ(reply.status, *c.refused ? 400 : 200) << c.action << c.payload;
        if (*c.refused)
            continue;
        const Value& after = reply.body["profile"];
        EXPECT_TRUE(player_profile::is_valid(after, before)) << c.action << player_profile::fault(after, before);
        Value found = after;
        for (const Value& step : read(own(c.path, after)).items())
            found = found.is_list() ? rows::find(found, "instance_id", step) : found[step.view()];
        EXPECT_EQ(json::write(found), own(c.expected, after)) << c.action << c.payload;
    }
}
