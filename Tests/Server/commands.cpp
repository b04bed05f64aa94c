/*
 * Tries commands of the inventory, of trade and of travel on a local server, the permitted ones
 * along with those that must be refused. Most tests are tables for try_commands, in which each row
 * starts from a new character, so rows don't depend on each other and a row must bring its whole
 * starting state. Two tests talk to the game directly, because they need several steps on one
 * character: using the same kind of thing twice, and waking up after a short and then a long
 * absence.
 */
#include <gtest/gtest.h>

#include <array>
#include <string>

#include "Data/Models/rows.h"
#include "Tests/Server/command_cases.h"
#include "Tests/local_game.h"
#include "Tests/read_json.h"

TEST(commands, of_the_inventory) {
    // Low enough that food, water and a bandage all have something to mend. Health of 10 is also
    // the base of the bandage row, which expects 35, that is 25 more.
    constexpr const char* HUNGRY = R"([[["needs","hunger"],40.0],[["needs","thirst"],40.0],[["health"],10]])";
    constexpr const char* IN_THE_WILD = R"([[["travel","map_id"],"world"],[["travel","position"],[0.1,0.4]],
        [["travel","world_position"],[0.1,0.4]],[["travel","cordon"],null]])";
    // Cuts the closing bracket off the list above and appends one more row with a new bracket, so
    // both states differ only in the fight. The time 9e9 lies far ahead of the server's clock, so
    // the fight is still on when the kit is used. The string must outlive try_commands, as the row
    // below keeps only a pointer into it.
    const std::string robbed_there = std::string(IN_THE_WILD, std::string_view(IN_THE_WILD).size() - 1) +
                                     R"(,[["pvp"],{"enabled":true,"combat_until":9e9}]])";
    // The field slot_id carries more than a slot. For discard it is a count written as text: 3
    // stews less "2" leave 1, while "4" is more than there is and "1 " fails for its trailing
    // blank. For refuel it is litres: "0.5" out of a full can of 10 leaves 9.5, and "nan" must be
    // refused like an amount that is too large. Rows that give nothing rely on what a new
    // character has, such as the kitchen knife in its melee slot. A path to a thing that is used
    // up yields null.
    const CommandCase cases[] = {
        {"inventory", "use", R"({"instance_id":"@stew"})", HUNGRY, R"({"stew":2})", "",
         R"(["inventory","@stew","quantity"])", "1"},
        {"inventory", "use", R"({"instance_id":"@stew"})", "[]", R"({"stew":2})", "already_full"},
        {"inventory", "use", R"({"instance_id":"@bandage"})", HUNGRY, R"({"bandage":1})", "", R"(["health"])", "35"},
        {"inventory", "use", R"({"instance_id":"@canteen_clean"})", HUNGRY, R"({"canteen_clean":1})", "",
         R"(["inventory","@canteen_clean","servings"])", "4"},
        {"inventory", "use", R"({"instance_id":"@clean_water"})", HUNGRY, R"({"clean_water":1})", "",
         R"(["inventory","@empty_bottle","quantity"])", "1"},
        {"inventory", "use", R"({"instance_id":"nobody's"})", "[]", "{}", "item_not_owned"},
        {"inventory", "use", R"({"instance_id":"@camp_kit"})", "[]", R"({"camp_kit":1})", "camp_world_only"},
        {"inventory", "use", R"({"instance_id":"@camp_kit"})", IN_THE_WILD, R"({"camp_kit":1})", "",
         R"(["inventory","@camp_kit"])", "null"},
        {"inventory", "use", R"({"instance_id":"@camp_kit"})", robbed_there.c_str(), R"({"camp_kit":1})",
         "encounter_active"},
        {"inventory", "use", R"({"instance_id":"@blueprint_acid_flask"})", "[]", R"({"blueprint_acid_flask":1})", "",
         R"(["workshop","learned"])", R"(["acid_flask"])"},

        {"inventory", "equip", R"({"instance_id":"@crowbar","slot_id":"melee"})", R"([[["level"],5]])",
         R"({"crowbar":1})", "", R"(["equipment","melee","definition_id"])", R"("crowbar")"},
        {"inventory", "equip", R"({"instance_id":"@crowbar","slot_id":"melee"})", "[]", R"({"crowbar":1})",
         "level_required"},
        {"inventory", "equip", R"({"instance_id":"@crowbar","slot_id":"head"})", "[]", R"({"crowbar":1})",
         "incompatible_slot"},
        {"inventory", "equip", R"({"instance_id":"@crowbar","slot_id":"pocket"})", "[]", R"({"crowbar":1})",
         "invalid_slot"},
        {"inventory", "equip", R"({"instance_id":"@bandage","slot_id":"medicine"})", "[]", R"({"bandage":1})", "",
         R"(["medicine_slot"])", R"("@bandage")"},
        {"inventory", "unequip", R"({"instance_id":"","slot_id":"melee"})", "[]", "{}", "", R"(["equipment","melee"])",
         "null"},
        {"inventory", "unequip", R"({"instance_id":"","slot_id":"grenade"})", "[]", "{}", "item_not_equipped"},

        {"inventory", "discard", R"({"instance_id":"@stew","slot_id":"2"})", "[]", R"({"stew":3})", "",
         R"(["inventory","@stew","quantity"])", "1"},
        // Worn things are taken off on the way.
        {"inventory", "discard", R"({"instance_id":"@kitchen_knife","slot_id":"1"})", "[]", "{}", "",
         R"(["equipment","melee"])", "null"},
        {"inventory", "discard", R"({"instance_id":"@stew","slot_id":"4"})", "[]", R"({"stew":3})", "invalid_quantity"},
        {"inventory", "discard", R"({"instance_id":"@stew","slot_id":"1 "})", "[]", R"({"stew":3})",
         "invalid_quantity"},
        {"inventory", "discard", R"({"instance_id":"@radio_fuse","slot_id":"1"})", "[]", R"({"radio_fuse":1})",
         "quest_item"},

        {"inventory", "refuel", R"({"instance_id":"@vehicle_muravey","slot_id":"0.5"})", "[]",
         R"({"vehicle_muravey":1,"fuel_can_10":1})", "", R"(["inventory","@fuel_can_10","fuel_liters"])", "9.5"},
        {"inventory", "refuel", R"({"instance_id":"@vehicle_muravey","slot_id":"9999"})", "[]",
         R"({"vehicle_muravey":1,"fuel_can_10":1})", "fuel_amount"},
        {"inventory", "refuel", R"({"instance_id":"@vehicle_muravey","slot_id":"nan"})", "[]",
         R"({"vehicle_muravey":1,"fuel_can_10":1})", "fuel_amount"},
        {"inventory", "refuel", R"({"instance_id":"@stew","slot_id":"1"})", "[]", R"({"stew":1})",
         "transport_required"},
    };
    try_commands(cases);
}

// Whoever would gain nothing by a thing keeps it.
TEST(commands, use_up_only_what_helps) {
    LocalGame game;
    const std::string token = game.play("Маляр");
    // The things are the inside of a JSON record without its braces, such as "bandage": 1, so that
    // several can be listed in one string. Each call starts the character anew, and nothing of the
    // case before is left.
    const auto arrange = [&](const char* state, const std::string& things) {
        game.server->arrange(read_json(R"({"player": "Маляр", "anew": true, "set": )" + std::string(state) +
                                       R"(, "give": {)" + things + "}}"));
    };
    // Returns the reason of a refusal, or an empty text when the command went through. The bag is
    // asked for on each call, because the instance id belongs to the character as last arranged.
    const auto use = [&](const char* action, const char* kind, const char* slot) {
        const Value bag = game.ask("/v1/me", {}, token).body["profile"]["inventory"];
        // The slot is passed on as it is, so the same helper serves for a slot when equipping and
        // for a colour when painting.
        const Value payload =
            Value::record({{"instance_id", rows::find(bag, "definition_id", kind)["instance_id"]}, {"slot_id", slot}});
        return game.command(token, "inventory", action, payload).body["error"].text();
    };

    // An empty list changes nothing, which leaves the character as on its first day. The others
    // each spoil a single value, so that a remedy can be tied to the one trouble it helps against.
    constexpr const char *WELL = "[]", *TIRED = R"([[["stamina"],5]])", *POISONED = R"([[["needs","toxicity"],30.0]])",
                         *TENSE = R"([[["needs","psyche"],30.0]])", *IRRADIATED = R"([[["radiation"],20]])";
    struct Case {
        const char* thing;
        const char* state;
        const char* refused;
    };
    // Where a thing stands here twice, only the state differs, so the refusal must come from the
    // state and not from the thing: antirad is refused to the healthy and taken by the irradiated.
    // The energy drink is the exception among these, as it is accepted even by someone who is
    // well.
    const Case cases[] = {
        {"bandage", WELL, "nothing_gained"},
        {"antirad", WELL, "nothing_gained"},
        {"antirad", IRRADIATED, ""},
        {"charcoal", WELL, "nothing_gained"},
        {"charcoal", POISONED, ""},
        {"glycine", WELL, "nothing_gained"},
        {"glycine", TENSE, ""},
        {"ai2", POISONED, ""},
        {"sugar_lumps", WELL, "already_full"},
        {"sugar_lumps", TIRED, ""},
        {"herb_tea", TENSE, ""},
        {"energy_drink", WELL, ""},
    };
    for (const Case& c : cases) {
        arrange(c.state, '"' + std::string(c.thing) + "\": 1");
        EXPECT_EQ(use("use", c.thing, ""), c.refused) << c.thing << ' ' << c.state;
    }

    // Two of each card and can are given, so that the second try can't fail for want of the thing.
    // The talent is there for the reset to have something to take back.
    arrange(R"([[["level"], 20], [["talents"], {"brawler": 1}]])",
            R"("vehicle_muravey": 1, "paint_can": 2, "name_color_card": 2, "sector_map": 2, "talent_reset": 2)");
    EXPECT_EQ(use("equip", "vehicle_muravey", "transport"), "");
    const std::array<const char*, 3> lasting[] = {{"paint", "paint_can", "sky"},
                                                  {"name_color", "name_color_card", "moss"},
                                                  {"use", "sector_map", ""},
                                                  {"use", "talent_reset", ""}};
    // The character isn't arranged again between the two calls or between the rows. The second
    // call therefore meets what the first one left, the same colour or the same map, and must be
    // refused.
    for (const auto& [action, kind, slot] : lasting) {
        EXPECT_EQ(use(action, kind, slot), "") << kind;
        EXPECT_EQ(use(action, kind, slot), "nothing_gained") << kind;
    }
}

TEST(commands, of_trade) {
    // A new character isn't near the merchant, as the row with an empty state shows, so the room
    // and the point have to be set along with the money.
    constexpr const char* AT_BEKEN =
        R"([[["travel","cordon"],{"room":"shop","point":[340,239],"seq":0}],[["rubles"],1000]])";
    // Place and money are repeated here because a row's state replaces nothing but the first day;
    // it doesn't build on the state above.
    constexpr const char* KNOWN_TO_BEKEN =
        R"([[["travel","cordon"],{"room":"shop","point":[340,239],"seq":0}],[["rubles"],1000],
            [["reputation"],{"schema":1,"npcs":{"beken":{"met":true,"trade_points":7,"met_at":1}}}]])";
    // The quantity counts lots and not pieces: one lot of shells puts 10 in the bag and takes 60
    // rubles, from 1000 to 940. Nineteen lots would come to 1140 and are refused. Five lots raise
    // the trade points from 7 to 13.
    const CommandCase cases[] = {
        {"trade", "buy", R"({"merchant_id":"beken","item_id":"ammo_shell","quantity":1})", AT_BEKEN, "{}", "",
         R"(["inventory","@ammo_shell","quantity"])", "10"},
        {"trade", "buy", R"({"merchant_id":"beken","item_id":"ammo_shell","quantity":1})", AT_BEKEN, "{}", "",
         R"(["rubles"])", "940"},
        {"trade", "buy", R"({"merchant_id":"beken","item_id":"ammo_shell","quantity":5})", KNOWN_TO_BEKEN, "{}", "",
         R"(["reputation","npcs","beken","trade_points"])", "13"},
        {"trade", "buy", R"({"merchant_id":"beken","item_id":"ammo_shell","quantity":1})", "[]", "{}",
         "merchant_unavailable"},
        {"trade", "buy", R"({"merchant_id":"beken","item_id":"ammo_shell","quantity":19})", AT_BEKEN, "{}",
         "insufficient_funds"},
        {"trade", "buy", R"({"merchant_id":"beken","item_id":"ammo_shell","quantity":-1})", AT_BEKEN, "{}",
         "invalid_quantity"},
        {"trade", "sell", R"({"merchant_id":"beken","item_id":"@crowbar","quantity":1})", AT_BEKEN, R"({"crowbar":1})",
         "", R"(["inventory","@crowbar"])", "null"},
        {"trade", "sell", R"({"merchant_id":"beken","item_id":"@crowbar","quantity":2})", AT_BEKEN, R"({"crowbar":1})",
         "invalid_quantity"},
        {"trade", "sell", R"({"merchant_id":"beken","item_id":"@rename_card","quantity":1})", AT_BEKEN,
         R"({"rename_card":1})", "personal_item"},
    };
    try_commands(cases);
}

TEST(commands, of_places_and_people) {
    constexpr const char* LOST = R"([[["travel","map_id"],"world"],[["travel","position"],[0.37,0.5]],
        [["travel","world_position"],[0.37,0.5]],[["travel","cordon"],null]])";
    // Unlike the state above, this one leaves the cordon of the first day in place and sets only
    // the map and the position in the world.
    constexpr const char* LOST_FAR_AWAY = R"([[["travel","map_id"],"world"],[["travel","world_position"],[1.64,0.3]]])";
    // Both camps have the same x as the character. The first is 0.001 away and can be entered, the
    // second is 0.1 away and is too far. A camp that isn't in this list at all gets a different
    // answer, cordon_resync.
    constexpr const char* BY_A_CAMP = R"([[["travel","map_id"],"world"],[["travel","position"],[0.1,0.4]],
        [["travel","world_position"],[0.1,0.4]],[["travel","cordon"],null],
        [["workshop","camps"],[{"id":"camp_1","position":[0.1,0.401],"phase":"unlit"},
                               {"id":"camp_2","position":[0.1,0.5],"phase":"unlit"}]]])";
    // Health is 0 and the encounter is in its defeat phase, so neither a bandage nor a retreat
    // through the door may help any more, though the character stands right at that door.
    constexpr const char* FALLEN = R"([[["travel","cordon","point"],[960,1164]],[["health"],0],
        [["adventure","encounter"],{"id":"field_1","phase":"defeat","site":"razdolye/roaming","enemy_health":0,"hits":0,
         "enemy_hits":0,"round":0,"event_seq":0,"last_damage":0,"last_target":"","incoming_damage":1,"deadline":1,
         "next_attack":1,"search_end":1,"updated_at":1,"weapons":[],"loot":[],"damage_events":[]}]])";
    // The door and the exit are each tried twice, from a point beside them and from where a new
    // character stands, so that distance alone decides. A return from a place that isn't the world
    // must leave the point as it was. The bandage row expects 3 with one given, since a new
    // character has some already.
    const CommandCase cases[] = {
        {"travel", "cordon_interact", R"({"object":"door_shop"})", R"([[["travel","cordon","point"],[960,1164]]])",
         "{}", "", R"(["travel","cordon","room"])", R"("shop")"},
        {"travel", "cordon_interact", R"({"object":"door_shop"})", "[]", "{}", "cordon_too_far"},
        {"travel", "cordon_zone", R"({"object":"exit_e"})", R"([[["travel","cordon","point"],[3340,1376]]])", "{}", "",
         R"(["travel","map_id"])", R"("zone_razdolye__oparino")"},
        {"travel", "cordon_zone", R"({"object":"exit_e"})", "[]", "{}", "cordon_too_far"},
        {"travel", "place_return", "{}", LOST, "{}", "", R"(["travel","map_id"])", R"("zone_razdolye__oparino")"},
        // All roads nearby lead only to where he may not go.
        {"travel", "place_return", "{}", LOST_FAR_AWAY, "{}", "", R"(["travel","map_id"])", R"("zone_oparino__yurga")"},
        {"travel", "place_return", "{}", R"([[["travel","cordon","point"],[960,1164]]])", "{}", "",
         R"(["travel","cordon","point"])", "[960,1164]"},
        {"travel", "cordon_medicine", "{}", FALLEN, R"({"bandage":1})", "not_available"},
        // Whoever reaches for it too early runs on.
        {"travel", "cordon_medicine", "{}", "[]", R"({"bandage":1})", "", R"(["inventory","@bandage","quantity"])",
         "3"},
        {"travel", "cordon_retreat", R"({"object":"door_shop"})", FALLEN, "{}", "encounter_active"},
        {"travel", "camp_enter", R"({"camp_id":"camp_1"})", BY_A_CAMP, "{}", "", R"(["travel","cordon","camp_id"])",
         R"("camp_1")"},
        {"travel", "camp_enter", R"({"camp_id":"camp_2"})", BY_A_CAMP, "{}", "cordon_too_far"},
        {"travel", "camp_enter", R"({"camp_id":"camp_3"})", BY_A_CAMP, "{}", "cordon_resync"},
        {"travel", "no_such_thing", "{}", "[]", "{}", "not_available"},
        {"adventure", "npc_meet", R"({"npc_id":"beken"})", "[]", "{}", "", R"(["reputation","npcs","beken","met"])",
         "true"},
        {"adventure", "npc_meet", R"({"npc_id":"nobody"})", "[]", "{}", "not_available"},
    };
    try_commands(cases);
}

TEST(commands, find_a_character_hungrier_but_never_starved_in_its_absence) {
    LocalGame game;
    const std::string token = game.play("Соня");
    // The server's time is moved first and the profile asked for afterwards, so the whole wait is
    // accounted for in that one request.
    const auto wake_after = [&](double seconds) {
        game.server->arrange(Value::record({{"skip", seconds}}));
        return game.ask("/v1/me", {}, token).body["profile"];
    };
    EXPECT_NEAR(wake_after(480)["needs"]["hunger"].real(), 90, 0.2);
    // This wait comes on top of the first and is 5400 times as long. A steady fall at the earlier
    // pace would have emptied hunger long before, so a value above 70 shows that long absence is
    // limited. Health must still be at its maximum.
    const Value profile = wake_after(30 * 24 * 3600);
    EXPECT_GT(profile["needs"]["hunger"].real(), 70);
    EXPECT_EQ(profile["health"], profile["stats"]["health"]);
}
