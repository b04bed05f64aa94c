// The definitions that the game ships with are one consistent set, and the check that says so sees damage.
#include "Tools/Definitions/definition_check.h"

#include <fstream>
#include <sstream>

#include "Data/Models/rows.h"
#include "Platform/Core/text.h"
#include "Tests/Data/Models/definitions.h"
#include "Tests/house.h"
#include "Tools/Definitions/record_keys.h"
#include "Tools/Definitions/special_rules.h"

namespace {

// Puts each fault on a line of its own and gives an empty text when there are none. Comparing with
// "" therefore prints the faults themselves when a test fails, not just their number.
std::string told(const Faults& faults) {
    std::string lines;
    for (const Fault& fault : faults)
        lines += fault.line() + "\n";
    return lines;
}

TEST(definitions, are_sound) {
    EXPECT_EQ(told(definition_check::faults()), "");
}

TEST(definitions, name_no_picture_that_nobody_makes) {
    std::string missing;
    for (const std::string& path : definition_check::missing_pictures())
        missing += path + "\n";
    EXPECT_EQ(missing, "");
}

TEST(records, have_no_key_that_is_read_and_never_written) {
    EXPECT_EQ(text::join(record_keys::never_written(HOUSE), "\n"), "");
}

// Gives definition_check::faults() the same signature as the functions of special_rules, so that
// the table below can hold either as a plain function pointer.
void forms(Faults& faults) {
    faults = definition_check::faults();
}

TEST(definitions, tell_where_they_are_damaged) {
    // One way to spoil a shipped file, the check that has to notice it, and a piece of the text
    // that it has to report.
    struct Damage {
        const char* file;
        // Keys and indices from the top of the file down to the spot: {"items", 0, "rarity"} is
        // the rarity of the first item.
        std::vector<Step> place;
        // Null removes what stands there.
        Value value;
        void (*rule)(Faults&);
        const char* told;
    };
    // The rows lean on the order of the shipped files: {"items", 0} is reported as empty_bottle,
    // so another item put in front of it changes the expected text. Whoever reorders or renames
    // such entries has to adjust the rows here too.
    const Damage damages[] = {
        {"items.json", {"items", 0, "rarity"}, "mythic", forms, "items.json: items/empty_bottle/rarity"},
        {"items.json", {"items", 0, "name"}, {}, forms, "items.json: items/empty_bottle/name: is missing"},
        // Slips that nobody would ever notice: the key or word does nothing.
        {"items.json",
         {"items", 0, "stak_limit"},
         5,
         forms,
         "items/empty_bottle/stak_limit: nobody knows this key; is \"stack_limit\" meant?"},
        {"local_scenes.json", {"templates", "izba", "behind"}, "bookcas", forms, "is \"bookcase\" meant?"},
        {"local_scenes.json",
         {"templates", "izba", "look"},
         "libary",
         forms,
         "templates/izba/look: \"libary\" is no room_look"},
        {"local_scenes.json",
         {"maps", "razdolye", "rooms", "yard", "retro_build", 0, "kind"},
         "hous",
         forms,
         "is \"house\" meant?"},
        {"arena.json",
         {"shop", 0, "items", 0, 0},
         "ai3",
         forms,
         "shop/supply_medkits/items/0/0: \"ai3\" is no item; is \"ai2\" meant?"},
        {"gangs.json",
         {"ranks", 1, "rights", 0},
         "moth",
         forms,
         "ranks/deputy/rights/0: \"moth\" is no gang_permission"},
        {"crafting.json",
         {"recipes", 0, "ingredients", "unobtainium"},
         1,
         forms,
         "recipes/bandage/ingredients/unobtainium"},
        {"survival.json", {"hunger_seconds_per_point"}, 0, forms, "survival.json: hunger_seconds_per_point"},
        {"loading_tips.json", {"tips", 0}, std::string(91, 'x'), forms, "loading_tips.json: tips/0"},
        {"bank.json", {"tiers"}, R"([{"slots": 10, "price": 1, "title": "x"}])"_json, forms, "bank.json: tiers"},
        {"items.json", {"items", 1, "name"}, "Пустая бутылка", special_rules::ids, "items/clean_water"},
        {"campaign.json", {"npcs", "beken", "region"}, "moon", special_rules::story, "npcs/beken"},
        {"campaign.json",
         {"quests", 0, "previous"},
         R"(["winter_near"])"_json,
         special_rules::story,
         "waits for itself"},
        {"world.json",
         {"maps", "world", "regions", 0, "center"},
         R"([5, 5])"_json,
         special_rules::world,
         "lies off the map"},
        {"terrain.json", {"rows", 3}, "?", special_rules::world, "terrain.json: rows"},
        {"local_scenes.json",
         {"maps", "razdolye", "rooms", "shop", "solids", 0},
         R"([0, 0, 4000, 4000])"_json,
         special_rules::rooms,
         "razdolye/shop"},
        {"local_scenes.json",
         {"maps", "razdolye", "rooms", "shop", "spawn"},
         {},
         special_rules::rooms,
         "razdolye/shop: lacks `spawn`"},
        {"loading_rooms.json",
         {"izba"},
         {},
         special_rules::rooms,
         "loading_rooms.json: izba: this template has no row"},
        {"professions.json", {"bench", "weaponsmith", "upgrade", "steps", "3"}, {}, special_rules::work, "steps/3"},
        {"shelter.json", {"pieces", 0, "slot"}, "stove", special_rules::work, "pieces/shelter_workbench"},
        {"arena.json", {"gear", 0, "id"}, "pvp_11", special_rules::goods, "gear/pvp_11"},
        {"campaign.json",
         {"quests", 0, "stages", 0, "items"},
         R"({"detector_svarog": 1})"_json,
         special_rules::supply,
         "quests/winter_near: wants detector_svarog at 1"},
        {"campaign.json",
         {"quests"},
         R"([{"npc": "beken", "level": 1}])"_json,
         special_rules::supply,
         "npcs/lenka: has a page"},
        {"fishing.json", {"spots"}, R"({})"_json, special_rules::supply, "items/fish_pike: can't be had"},
        {"enemy_behaviors.json",
         {"enemies", "wild_dog"},
         {},
         special_rules::supply,
         "marauders_2/wild_dog_101: has no habits"},
    };
    for (const Damage& damage : damages) {
        // Each row starts from the parsed file again, so the damage of one row doesn't pile up on
        // that of the row before.
        Value content = game_data::parsed(damage.file);
        const std::span<const Step> place = damage.place;
        // Checks that the place could be changed at all. If the path no longer fits the file,
        // ASSERT ends the whole test here and names the row, instead of letting the check run on
        // undamaged data.
        ASSERT_TRUE(damage.value.is_null() ? content.remove(place) : content.set(place, damage.value)) << damage.told;
        // Nothing names this object again, and the rule is handed only the list of faults. The
        // damaged file reaches the check because the object is alive, so it has to be declared
        // before the rule runs and stay in scope until it is done.
        const Definitions damaged = {{damage.file, content}};
        Faults faults;
        damage.rule(faults);
        // Looks for a piece of the text only, so one slip may cause further faults without failing
        // the row.
        EXPECT_NE(told(faults).find(damage.told), std::string::npos) << damage.told << " isn't in:\n" << told(faults);
    }
}

TEST(definitions, have_no_key_twice) {
    // Only "boat" at the top level is a repeated key. "wood" stands several times as well, but in
    // different objects, which is allowed. The second "boat" has a space before its colon and an
    // empty object as its value, and still counts.
    constexpr std::string_view TWICE = R"({"boat": {"wood": 1}, "cart": [{"wood": "\\"boat\\": 1"}, {"wood": 2}],
                                           "boat" : {}})";
    EXPECT_EQ(told(definition_check::written_twice("pieces.json", TWICE)),
              "pieces.json: boat: is written twice, again in line 2; only the last one would count\n");
}

TEST(definitions, notice_money_that_grows) {
    // Bread bought, made into bait and sold: a dear bait would feed a whole village.
    Value merchants = game_data::parsed("merchants.json");
    // A merchant takes the bait for 900 but doesn't sell it. These replace all the offers lenka
    // had.
    const Value offers = R"([{"definition_id": "bait_dough", "can_buy": false, "can_sell": true,
                              "buy_price": 0, "sell_price": 900}])"_json;
    size_t lenka = 0;
    // Finds the index by id, as the path for set() needs a number. The shipped file must have a
    // merchant lenka, since nothing else ends the loop.
    while (merchants["merchants"][lenka]["id"] != Value("lenka"))
        lenka++;
    merchants.set({"merchants", lenka, "offers"}, offers);
    // Nobody sells the bait, so nothing caps its price.
    for (size_t i = 0; i < merchants["merchants"].size(); i++) {
        // Builds each list of offers anew without the bait; lenka alone keeps hers, which is the
        // one set above.
        Value kept = Value::list();
        for (const Value& offer : merchants["merchants"][i]["offers"].items())
            if (offer["definition_id"] != Value("bait_dough") || i == lenka)
                kept.add(offer);
        merchants.set({"merchants", i, "offers"}, kept);
    }
    const Definitions greedy = {{"merchants.json", merchants}};
    Faults faults;
    special_rules::money(faults);
    EXPECT_NE(told(faults).find("merchants.json: bait_dough"), std::string::npos) << told(faults);
}

// Profiles keep the receipts of the last spin and the last purchase, and are refused whole when the casino no longer
// knows the bet or its pause, or the black market the offer.
TEST(definitions, keep_what_receipts_name) {
    std::stringstream offered;
    offered << std::ifstream(HOUSE + "/Tests/Data/Definitions/once_offered.json").rdbuf();
    // A file that can't be parsed becomes an empty value here, and the ASSERT on the bets then
    // ends the test rather than letting the loops pass over nothing.
    const Value before = json::read(offered.str()).value_or(Value());
    ASSERT_FALSE(before["bets"].empty());
    const Value& casino = game_data::parsed("casino.json");
    EXPECT_EQ(casino["cooldown"], before["cooldown"]);
    // A bet that was once offered may leave "bets" only by moving to "legacy_bets", so that old
    // receipts still find it.
    for (const Value& bet : before["bets"].items())
        EXPECT_TRUE(casino["bets"].contains(bet) || casino["legacy_bets"].contains(bet)) << bet.whole();
    // The other direction keeps the list complete: a bet missing from it could later be dropped
    // from the casino without the loop above noticing.
    for (const Value& bet : casino["bets"].items())
        EXPECT_TRUE(before["bets"].contains(bet)) << "add the new bet " << bet.whole() << " to the list of the test";
    const Value& market = game_data::parsed("black_market.json");
    // The list holds bare ids here, while the market holds records with an "id". Offers have no
    // legacy list, so each one listed must stay in the market itself.
    for (const Value& offer : before["offers"].items())
        EXPECT_FALSE(rows::find(market["offers"], "id", offer).is_null()) << offer.text();
    for (const Value& offer : market["offers"].items())
        EXPECT_TRUE(before["offers"].contains(offer["id"]))
            << "add the new offer " << offer["id"].text() << " to the list of the test";
}

}
