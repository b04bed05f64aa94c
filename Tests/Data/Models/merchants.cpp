// Merchants: what they trade, every step of a price, and how a price list is published.
#include "Data/Models/merchant_definition.h"
#include "Data/Models/merchant_model.h"
#include "Platform/Files/user_files.h"
#include "Tests/Data/Models/changed.h"
#include "Tests/Data/Models/definitions.h"

namespace {

// Every test gets a fresh fixture, and with it the same small market, whose numbers the price
// tests depend on. The cheapest knife is foma's at 200, since danya's pack of 4 for 1000 makes 250
// each. Changing one offer can therefore move prices at the other merchant too.
class merchants : public testing::Test {
    const Definitions _definitions = {
        {"items.json", R"({"items": [
            {"id": "bread", "category": "food"}, {"id": "vodka", "servings_max": 5, "returns_item": "bottle"}, {"id": "bottle"},
            {"id": "can", "fuel_liters": 20}, {"id": "knife", "slots": ["melee"], "damage": [{"value": 1}]},
            {"id": "sword", "slots": ["melee"], "rarity": "rare", "value": 40, "damage": [{"value": 1}]},
            {"id": "stick", "slots": ["melee"], "required_level": 0}, {"id": "relic", "slots": ["melee"], "quest_item": true},
            {"id": "bike", "slots": ["transport"], "vehicle": {}}, {"id": "nail"}, {"id": "shelf", "slots": ["head"]},
            {"id": "crown", "rarity": "legendary"}, {"id": "gift", "season_reward_only": true}]})"_json},
        {"merchants.json",
         R"({"schema_version": 1, "buyback": {"value_ratio": 0.25, "level_price": 5, "rarity": {"rare": 2}, "worn_floor": 0.3},
            "merchants": [
            {"id": "foma", "offers": [
                {"definition_id": "bread", "can_buy": true, "can_sell": true, "buy_price": 100, "sell_price": 10},
                {"definition_id": "vodka", "can_buy": true, "can_sell": true, "buy_price": 500, "sell_price": 110},
                {"definition_id": "bottle", "can_buy": false, "can_sell": true, "buy_price": 0, "sell_price": 10},
                {"definition_id": "can", "can_buy": false, "can_sell": true, "buy_price": 0, "sell_price": 40},
                {"definition_id": "relic", "can_buy": false, "can_sell": false, "buy_price": 0, "sell_price": 9},
                {"definition_id": "nail", "can_buy": true, "can_sell": true, "buy_price": 100, "sell_price": 90, "pack": 10},
                {"definition_id": "knife", "can_buy": true, "can_sell": false, "buy_price": 200, "sell_price": 0}]},
            {"id": "danya", "offers": [
                {"definition_id": "knife", "can_buy": true, "can_sell": true, "buy_price": 1000, "sell_price": 70, "pack": 4},
                {"definition_id": "shelf", "can_buy": false, "can_sell": true, "buy_price": 0, "sell_price": 1000}]}]})"_json},
        {"reputation.json", R"({"quest_points": 0, "levels": [
            {"points": 0, "buy_discount": 0, "sell_share": 40}, {"points": 5, "buy_discount": 10, "goods_discount": 20, "sell_share": 95, "sell_bonus": 20}]})"_json},
        {"campaign.json", Value::record()},
        {"transport.json", Value::record()},
        {"professions.json", R"({"crafted_sale": 0.5})"_json},
        {"crafting.json", R"({"recipes": [{"item_id": "shelf", "ingredients": {"nail": 8}}]})"_json},
    };
};

// Five trade points reach the second reputation level with both merchants, which brings the
// discounts, the higher share and the bonus. Without this profile the first level applies.
const Value FRIEND = R"({"reputation": {"npcs": {"foma": {"trade_points": 5}, "danya": {"trade_points": 5}}}})"_json;

}

// A merchant's own offer decides first, so foma refuses the knife although it can be worn. Things
// that aren't listed are taken if they go into a worn slot, but not quest items, vehicles or
// anything from a merchant nobody knows.
TEST_F(merchants, take_what_is_listed_or_can_be_worn) {
    struct Case {
        const char* merchant;
        const char* item;
        bool taken;
        double base;
    };
    // The sword has a value of 40, a quarter of which is 10. The stick has no value and a required
    // level of 0, yet still brings the 5 of one level. Foma doesn't list the shelf and takes it at
    // the 1000 of danya's offer.
    const Case cases[] = {
        {"foma", "bread", true, 10},   {"foma", "knife", false, 0},   {"danya", "knife", true, 70},
        {"foma", "relic", false, 0},   {"danya", "relic", false, 0},  {"danya", "bread", false, 0},
        {"danya", "bike", false, 0},   {"danya", "sword", true, 10},  {"danya", "stick", true, 5},
        {"foma", "shelf", true, 1000}, {"nobody", "sword", false, 0}, {"foma", "unknown", false, 0},
    };
    for (const Case& c : cases) {
        const Value offer = merchant_model::sale_offer(c.merchant, c.item);
        // A refused item gives an empty offer, whose missing price reads as 0; that is why the
        // refused cases have a base of 0.
        EXPECT_EQ(offer.empty(), !c.taken) << c.merchant << " and " << c.item;
        EXPECT_EQ(offer["sell_price"].real(), c.base) << c.merchant << " and " << c.item;
    }
    // Legendary things, season rewards, quest items and unknown ids are each kept out of the shops
    // for a reason of their own.
    for (const char* item : {"crown", "gift", "relic", "unknown"})
        EXPECT_FALSE(merchant_model::retail_item(item)) << item;
    EXPECT_TRUE(merchant_model::retail_item("bread"));
}

TEST_F(merchants, pay_for_the_state_of_a_thing) {
    // The stranger sells without a profile, the regular with FRIEND.
    struct Case {
        const char* merchant;
        const char* item;
        int64_t stranger;
        int64_t regular;
    };
    // Wear scales between the floor of 0.3 and 1: at condition 50 that is 0.3 + 0.7 * 0.5 = 0.65,
    // so 80 becomes 52. For the regular it applies to the share before the cap: 190 * 0.65 =
    // 123.5, paid as 123. Vodka keeps its bottle's 10 whole: (110 - 10) * 2 / 5 + 10 = 50, and the
    // bonus of 20 % makes 60. A can is paid by its liters, 5 of 20 being a quarter of 40. A
    // crafted shelf brings half the price of its 8 nails, 8 * 10 * 0.5 = 40, to anyone.
    const Case cases[] = {
        {"foma", R"({"definition_id": "bread"})", 10, 12},
        // 40 % of the 200 that one costs at the cheapest, but never more than the best discount leaves of them.
        {"danya", R"({"definition_id": "knife"})", 80, 180},
        {"danya", R"({"definition_id": "knife", "condition": 50})", 52, 123},
        {"danya", R"({"definition_id": "knife", "condition": 0})", 24, 57},
        {"danya", R"({"definition_id": "sword"})", 20, 47},
        {"foma", R"({"definition_id": "vodka"})", 110, 132},
        {"foma", R"({"definition_id": "vodka", "servings": 2})", 50, 60},
        {"foma", R"({"definition_id": "can", "fuel_liters": 5})", 10, 12},
        {"foma", R"({"definition_id": "can"})", 40, 48},
        // A nail costs 10, and 8 for friends of the house.
        {"foma", R"({"definition_id": "nail"})", 8, 8},
        {"danya", R"({"definition_id": "shelf"})", 1000, 2375},
        {"danya", R"({"definition_id": "shelf", "crafted": true})", 40, 40},
        {"danya", R"({"definition_id": "bread"})", 0, 0},
        {"danya", "5", 0, 0},
    };
    for (const Case& c : cases) {
        // Items are kept as text to be printed on failure. The last one, "5", is valid JSON but no
        // item, and must bring 0.
        const Value item = json::read(c.item).value();
        EXPECT_EQ(merchant_model::sale_price(c.merchant, item), c.stranger) << c.merchant << " and " << c.item;
        EXPECT_EQ(merchant_model::sale_price(c.merchant, item, FRIEND), c.regular) << c.merchant << " and " << c.item;
    }
    // Friends get 20 % off goods such as bread and 10 % off gear such as the knife. Foma has no
    // sword to sell, and its price still comes out as 1, not 0.
    EXPECT_EQ(merchant_model::purchase_price(FRIEND, "foma", "bread"), 80);
    EXPECT_EQ(merchant_model::purchase_price(FRIEND, "foma", "knife"), 180);
    EXPECT_EQ(merchant_model::purchase_price(FRIEND, "foma", "sword"), 1);
}

TEST_F(merchants, restock_by_the_clock_of_the_server) {
    const Value profile = R"({"travel": {"updated_at": 940}, "trade_cooldowns": {"foma/bread": 1000}})"_json;
    // The last argument is the seconds since the profile's updated_at: 940 + 30 leaves 30 until
    // 1000. With 61 the moment has passed, and the result stops at 0 instead of going negative.
    EXPECT_EQ(merchant_model::purchase_remaining(profile, "foma", "bread", 30), 30);
    EXPECT_EQ(merchant_model::purchase_remaining(profile, "foma", "bread", 61), 0);
    // Cooldowns belong to a merchant and an item together, so foma's bread doesn't hold up
    // danya's.
    EXPECT_EQ(merchant_model::purchase_remaining(profile, "danya", "bread"), 0);
}

TEST_F(merchants, are_checked_before_they_are_published) {
    // Must pass as it stands, or the faults below would prove nothing. A price of 5.0 counts as
    // whole, and the nail may have a sale price above its purchase price of 0 because it can't be
    // bought.
    const Value sound = R"({"id": "foma", "name": "Фома", "location_id": "village", "offers": [
        {"definition_id": "bread", "can_buy": true, "can_sell": true, "buy_price": 5, "sell_price": 5.0},
        {"definition_id": "nail", "can_buy": false, "can_sell": true, "buy_price": 0, "sell_price": 5}]})"_json;
    EXPECT_EQ(MerchantDefinition::validate_record(sound), "");
    // One change to the sound record and the beginning of the message it must cause. The new
    // values are written as JSON, hence the inner quotes around texts.
    struct Case {
        Change change;
        const char* fault;
    };
    // Ids may not be empty, hold a capital or begin with a digit, and a name of blanks is no name.
    // The last case only makes the nail purchasable: that alone brings the comparison of its two
    // prices, 5 against 0, into force.
    const Case cases[] = {
        {{"id", R"("Foma")"}, "Идентификаторы торговца"},
        {{"location_id", R"("1st")"}, "Идентификаторы торговца"},
        {{"id", R"("")"}, "Идентификаторы торговца"},
        {{"name", R"("  ")"}, "У торговца должно быть имя."},
        {{"portrait_path", "5"}, "Путь портрета"},
        {{"portrait_focus_y", "1.5"}, "Точка кадрирования"},
        {{"portrait_path", R"("Data/Art/../Definitions/items.json")"}, "Портрет должен существовать"},
        {{"offers", "{}"}, "Предложения должны быть массивом."},
        {{"offers.1", "null"}, "Некорректное предложение."},
        {{"offers.1.definition_id", R"("gold")"}, "Неизвестный предмет: gold"},
        {{"offers.1.definition_id", R"("bread")"}, "Повтор предмета: bread"},
        {{"offers.1.can_buy", "1"}, "Флаги покупки"},
        {{"offers.1.sell_price", "2.5"}, "Цена должна быть целым числом от 0 до 2147483647."},
        {{"offers.1.can_buy", "true"}, "Цена продажи не должна превышать цену покупки: nail"},
    };
    for (const Case& c : cases)
        EXPECT_TRUE(MerchantDefinition::validate_record(changed(sound, c.change)).starts_with(c.fault)) << c.fault;
}

TEST_F(merchants, are_published_beside_each_other) {
    // The list lives in the temporary folder, so that publishing never touches the game's own
    // definitions.
    const std::string path = testing::TempDir() + "price_list.json";
    const char* const listed = R"({"schema_version": 1, "buyback": {"level_price": 5}, "merchants": [
        {"id": "zoya", "name": "Зоя", "location_id": "town", "offers": []},
        {"id": "foma", "name": "Старый Фома", "location_id": "village", "trade_role": "mechanic", "offers": [
            {"definition_id": "nail", "can_buy": true, "can_sell": true, "buy_price": 9, "sell_price": 1, "pack": 10}]}]})";
    // The definition has no field set for "trade_role" or "pack", so both can only reach the
    // result from the file that is already there.
    MerchantDefinition foma = {"foma", "Фома", "village",
                               "",     0.5,    {{"nail", true, false, 20, 0, 60}, {"bread", true, true, 3, 1, 0}}};
    user_files::write(path, listed);
    // An ASSERT, since everything below reads what this call wrote.
    ASSERT_TRUE(foma.publish_catalog(path).ok);
    const std::string written = user_files::read(path).value();
    const Value list = json::read(written).value();
    EXPECT_TRUE(written.ends_with("}\n")) << written;
    EXPECT_EQ(list["buyback"]["level_price"], 5);
    EXPECT_EQ(list["merchants"].size(), 2u);
    // Foma was second in the file and is now ahead of zoya, with the new name in place of the old
    // one.
    EXPECT_EQ(list["merchants"][0]["name"], "Фома");
    EXPECT_EQ(list["merchants"][0]["trade_role"], "mechanic");
    // The new offer replaces the flags and prices and adds the cooldown, but the old pack of 10
    // survives.
    EXPECT_EQ(list["merchants"][0]["offers"][0],
              R"({"definition_id": "nail", "can_buy": true, "can_sell": false, "buy_price": 20,
        "sell_price": 0, "cooldown_seconds": 60, "pack": 10})"_json);

    // Whatever can't be understood is left alone.
    for (const char* damaged :
         {"{", "[]", R"({"schema_version": 2, "merchants": []})", R"({"schema_version": 1, "merchants": [5]})",
          R"({"schema_version": 1, "merchants": [{"id": "zoya"}]})"}) {
        // Each text is written anew and must come back byte for byte, so a refusal has to happen
        // before anything is saved. In the last one it is another merchant's bare record that
        // stops foma.
        user_files::write(path, damaged);
        EXPECT_FALSE(foma.publish_catalog(path).ok) << damaged;
        EXPECT_EQ(user_files::read(path).value(), damaged);
    }
    user_files::remove(path);
    // With the file gone only the offer can be at fault: an empty one names no item and blocks
    // publishing.
    foma.offers.push_back({});
    EXPECT_FALSE(foma.publish_catalog(path).ok);
    foma.offers.pop_back();
    // A missing file is no error: once the definition is sound, publishing succeeds without an
    // earlier list.
    EXPECT_TRUE(foma.publish_catalog(path).ok);
    user_files::remove(path);
}
