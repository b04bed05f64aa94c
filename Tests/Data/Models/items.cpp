// One owned item, from its kind to its weight.
#include "Data/Models/equipment_level.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_state.h"
#include "Tests/Data/Models/definitions.h"

namespace {

const Value ITEMS = R"({
    "damage_types": {"physical": {"name": "Физический"}},
    "weapon_wear": {"rare": 0.4},
    "wear_multiplier": 0.5,
    "inventory": {"base_carry_g": 10000},
    "items": [
        {"id": "rifle", "slots": ["primary_weapon"], "rarity": "rare", "damage": [{"type": "physical", "min": 3, "max": 7},
            {"type": "cold", "value": 2}], "mass_g": 3500},
        {"id": "crowbar", "slots": ["melee"], "damage": [{"type": "physical", "value": 4}], "wear_rate": 0},
        {"id": "boots", "slots": ["feet"], "rarity": "uncommon", "starter_condition": 60, "item_level": 10, "mass_g": 900},
        {"id": "tea", "category": "drinks", "mass_g": 250},
        {"id": "relic", "category": "drinks", "quest_item": true},
        {"id": "canteen_clean", "servings_max": 5, "empty_mass_g": 300, "serving_mass_g": 200},
        {"id": "canteen", "water_capacity": 5},
        {"id": "can", "fuel_liters": 10, "empty_mass_g": 1000},
        {"id": "lamp", "slots": ["head"], "vision": {"battery_seconds": 600, "range_m": 40, "cone_degrees": 62.5},
            "carry_bonus_g": 1900, "search_time_multiplier": 0.85},
        {"id": "backpack", "slots": ["backpack"], "carry_bonus_g": 5000, "item_level": 10},
        {"id": "moped", "slots": ["transport"], "vehicle": "moped", "parked_vehicle": true, "mass_g": 90000},
        {"id": "whisper", "virtual": true}
    ]
})"_json;

class items : public testing::Test {
    Definitions _definitions{
        {"items.json", ITEMS},
        {"transport.json", R"({"vehicles": {"moped": {"tank_liters": 4, "initial_liters": 1.5}}})"_json}};
};

TEST_F(items, stack_and_wear_by_their_kind) {
    struct Case {
        const char* id;
        int64_t stack;
        bool durable;
        double wear;
    };
    const Case cases[] = {
        {"rifle", 1, true, 0.2}, {"crowbar", 1, true, 0},        {"boots", 1, true, 2.5},  {"tea", 20, false, 5},
        {"relic", 1, false, 5},  {"canteen_clean", 1, false, 5}, {"nothing", 1, false, 5},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(item_catalog::stack_limit(c.id), c.stack) << c.id;
        EXPECT_EQ(item_catalog::durable(c.id), c.durable) << c.id;
        EXPECT_DOUBLE_EQ(item_catalog::wear_rate(c.id), c.wear) << c.id;
    }
}

TEST_F(items, are_made_whole_and_pass_their_own_check) {
    for (const Value& definition : ITEMS["items"].items()) {
        const std::string id = definition["id"].text();
        EXPECT_TRUE(item_state::valid(item_catalog::make_instance(id, "starter_1"))) << id;
    }
    EXPECT_EQ(item_catalog::make_instance("boots", "starter_1")["condition"], 60);
    EXPECT_EQ(item_catalog::make_instance("boots", "b1"),
              R"({"instance_id": "b1", "definition_id": "boots", "condition": 100})"_json);
    EXPECT_EQ(item_catalog::make_instance("tea", "t")["quantity"], 1);
    EXPECT_EQ(item_catalog::make_instance("moped", "m")["fuel_liters"], 1.5);
}

TEST_F(items, leave_their_owner_unless_something_ties_them) {
    const Value profile = R"({
        "equipment": {"feet": {"instance_id": "b1", "definition_id": "boots"}, "backpack": null},
        "inventory": [{"instance_id": "b1", "definition_id": "boots"}, {"instance_id": "b2", "definition_id": "boots"},
            {"instance_id": "b3", "definition_id": "boots", "bound_owner": "me"},
            {"instance_id": "r", "definition_id": "relic"}, {"instance_id": "t", "definition_id": "tea", "quantity": 3}]
    })"_json;
    const Value free = item_state::giveable(profile);
    ASSERT_EQ(free.size(), 2u);
    EXPECT_EQ(free[0]["instance_id"], "b2");
    EXPECT_EQ(free[1]["instance_id"], "t");
}

TEST_F(items, describe_themselves) {
    EXPECT_EQ(item_catalog::damage_summary("rifle"), "Физический урон: 3–7\nНеизвестный урон: 2–2");
    EXPECT_EQ(item_catalog::utility_summary(item_catalog::definition("lamp")),
              "Обзор: 40 м · Угол: 62.5° · Батарея: 10 мин\n"
              "Переключение и замена батарейки доступны в локальной сцене.\n"
              "Переносимый вес: +1 кг при исправном рюкзаке\n"
              "Время обыска: −15%");
    EXPECT_EQ(item_catalog::charge_summary(R"({"definition_id": "lamp", "charge_seconds": 90})"_json),
              "Заряд: 15% · 1.5 мин");

    const std::pair<const char*, const char*> conditions[] = {
        {R"({"definition_id": "canteen_clean", "servings": 3})", "Вода: 3 / 5 порций"},
        {R"({"definition_id": "canteen"})", "Вода: 0 / 5 · Наполните у колодца"},
        {R"({"definition_id": "tea"})", ""},
        {R"({"definition_id": "crowbar", "condition": 49.6})", "Состояние: 50% · Не изнашивается"},
        {R"({"definition_id": "rifle", "condition": 0})",
         "Уничтожено · Состояние: 0%\nСохранено для восстановления у мастера ремонта."},
        {R"({"definition_id": "boots", "condition": 33.333})",
         "Состояние: 33.3%\nБазовый износ: −2.5% при получении урона и за каждый 1 км пешком или бегом\n"
         "Таланты и премиум могут снижать износ."},
    };
    for (const auto& [item, text] : conditions)
        EXPECT_EQ(item_catalog::condition_summary(*json::read(item)), text) << item;
}

TEST_F(items, are_checked_field_by_field) {
    const std::pair<const char*, bool> cases[] = {
        {R"({"definition_id": "boots", "condition": 0})", true},
        {R"({"definition_id": "tea", "condition": 0})", false},
        {R"({"definition_id": "boots", "condition": 100.5})", false},
        {R"({"definition_id": "boots", "condition": null})", false},
        {R"({"definition_id": "tea", "quantity": 20.0})", true},
        {R"({"definition_id": "tea", "quantity": 21})", false},
        {R"({"definition_id": "boots", "quantity": 2})", false},
        {R"({"definition_id": "boots", "walk_remainder_km": 0.999})", true},
        {R"({"definition_id": "boots", "walk_remainder_km": 1.0})", false},
        {R"({"definition_id": "canteen_clean"})", true},
        {R"({"definition_id": "canteen_clean", "servings": 0})", false},
        {R"({"definition_id": "canteen_clean", "servings": 6})", false},
        {R"({"definition_id": "lamp", "charge_seconds": 600})", true},
        {R"({"definition_id": "lamp", "charge_seconds": 601})", false},
        {R"({"definition_id": "boots", "charge_seconds": 0})", false},
        {R"({"definition_id": "can"})", true},
        {R"({"definition_id": "can", "fuel_liters": 10.1})", false},
        {R"({"definition_id": "moped", "fuel_liters": 4})", true},
        {R"({"definition_id": "moped", "fuel_liters": 4.1})", false},
        {R"({"definition_id": "moped"})", false},
        {R"({"definition_id": "boots", "bound_owner": ""})", false},
        {R"({"definition_id": "boots", "bound_owner": "somebody"})", true},
    };
    for (const auto& [item, valid] : cases)
        EXPECT_EQ(item_state::valid(*json::read(item)), valid) << item;
    const Value bound = R"({"definition_id": "boots", "bound_owner": "c1"})"_json;
    EXPECT_TRUE(item_state::binding_valid(bound, "c1"));
    EXPECT_FALSE(item_state::binding_valid(bound, "c2"));
}

TEST_F(items, weigh_what_is_in_them) {
    const std::pair<const char*, int64_t> cases[] = {
        {R"({"definition_id": "tea", "quantity": 3})", 750},
        {R"({"definition_id": "canteen_clean"})", 1300},
        {R"({"definition_id": "canteen_clean", "servings": 1})", 500},
        {R"({"definition_id": "can", "fuel_liters": 2.5})", 2875},
        {R"({"definition_id": "can", "fuel_liters": 0.001})", 1001},
        {R"({"definition_id": "can"})", 8500},
        {R"({"definition_id": "moped"})", 0},
    };
    for (const auto& [item, grams] : cases)
        EXPECT_EQ(inventory_capacity::item_mass(*json::read(item)), grams) << item;
    EXPECT_EQ(inventory_capacity::format_mass(45000), "45 кг");
    EXPECT_EQ(inventory_capacity::format_mass(1250), "1.25 кг");
    EXPECT_EQ(inventory_capacity::format_mass(1), "0.001 кг");
}

TEST_F(items, can_be_taken_until_the_back_is_full) {
    Value profile = R"({
        "equipment": {"backpack": {"instance_id": "b", "definition_id": "backpack"}},
        "inventory": [{"instance_id": "b", "definition_id": "backpack", "condition": 1},
                      {"instance_id": "t", "definition_id": "tea", "quantity": 60}]
    })"_json;
    EXPECT_EQ(inventory_capacity::summary(profile), "Вес: 15 кг / 15 кг");
    EXPECT_EQ(inventory_capacity::speed(profile), 1);
    EXPECT_FALSE(item_state::can_add(profile, "tea", 1));
    EXPECT_TRUE(item_state::can_add(profile, "tea", 0));

    // With a torn backpack the same load is too much; what weighs nothing still goes in.
    profile.set({"inventory", 0, "condition"}, 0);
    EXPECT_EQ(inventory_capacity::summary(profile), "Вес: 15 кг / 10 кг · ПЕРЕГРУЗ");
    EXPECT_EQ(inventory_capacity::speed(profile), 0.2);
    EXPECT_TRUE(item_state::can_add(profile, "moped", 1));
    EXPECT_FALSE(item_state::can_add(profile, "tea", 1));
    EXPECT_FALSE(item_state::can_add(profile, "tea", -1));
    EXPECT_FALSE(item_state::can_add(profile, "whisper", 0));
}

TEST_F(items, rate_the_gear_over_all_twelve_places) {
    const Value profile =
        R"({"equipment": {"feet": {"definition_id": "boots"}, "backpack": {"definition_id": "backpack"},
        "head": null}})"_json;
    EXPECT_EQ(equipment_level::average(profile), 1);
}

}
