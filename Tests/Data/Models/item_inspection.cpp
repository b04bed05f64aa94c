// What an item card says.
#include "Data/Models/item_inspection.h"

#include "Tests/Data/Models/definitions.h"

namespace {

std::string lines(const Value& facts) {
    std::string all;
    for (const Value& fact : facts.items())
        all += fact["key"].text() + " | " + fact["label"].text() + " | " + fact["value"].text() + " | " +
               fact["tone"].text() + "\n";
    return all;
}

// The wording comes from the game's own benches, so only what the card reads of them stands here.
const Value PROFESSIONS = R"({"sockets": {"common": 2}, "bench": {
    "gemcutter": {"facet_power": [1, 1.5], "max_facets": 2, "tools": [{"id": "saw", "name": "Пила"}], "title": "Шлифовальный станок"},
    "weaponsmith": {"upgrade": {"field": "upgrade", "target": "weapon", "per_level": 4, "name": "Заточка"}},
    "outfitter": {"upgrade": {"field": "upgrade", "target": "clothing", "per_level": 0.05, "name": "Подгонка"}},
    "technician": {"upgrade": {"field": "tune", "target": "durable", "per_level": 0.1, "name": "Смазка"}}}})"_json;

const Value ITEMS = R"({"damage_types": {"physical": {"name": "физический"}, "energy": {"name": "энергия"}}, "items": [
    {"id": "ammo_pistol", "name": "Патрон 9 мм", "category": "ammo", "mass_g": 10},
    {"id": "pistol", "ammo": "ammo_pistol", "weapon_family": "pistol", "slots": ["secondary_weapon"], "mass_g": 800,
     "item_level": 12, "damage": [{"type": "physical", "min": 5, "max": 9}, {"type": "energy", "value": 2}]},
    {"id": "axe", "weapon_family": "melee", "slots": ["melee"], "mass_g": 1000, "damage": [{"type": "physical", "value": 4}]},
    {"id": "coat", "slots": ["chest"], "mass_g": 2000, "stats": [{"stat": "armor", "value": 7}, {"stat": "luck", "value": 1}],
     "pvp": {"resilience": 2.5}},
    {"id": "rags", "slots": ["chest"], "carry_bonus_g": 500, "item_level": 4, "stats": [{"stat": "armor", "value": 9}]},
    {"id": "ruby", "name": "Рубин", "mass_g": 5, "cell": {"weapon": {}}},
    {"id": "saw", "mass_g": 100, "tool": {"kind": "saw", "tier": 2}},
    {"id": "radar", "mass_g": 100, "slots": ["device_1"], "detector": {"scan_seconds": 1, "mode": "point", "error": 100}}]})"_json;

const Value STATS = R"({"stats": [{"id": "health", "base": 1, "unit": ""}, {"id": "stamina", "base": 1, "unit": ""},
    {"id": "armor", "name": "Броня", "base": 0, "unit": "%"}], "set_bonus": {"full": 0, "tiers": []}})"_json;

const Value WEAPONS = R"({"families": {
    "pistol": {"interval": 0.35, "capacity": 12, "reload": 2.5, "range": 640, "spread": 2},
    "melee": {"interval": 0.8, "capacity": 0, "range": 60}}})"_json;

const Value SCENES = R"({"meters_per_pixel": 0.03125, "maps": {}, "movement": {}})"_json;

}

TEST(item_card, tells_all_about_an_item) {
    const Definitions definitions = {{"items.json", ITEMS},
                                     {"professions.json", PROFESSIONS},
                                     {"character_stats.json", STATS},
                                     {"realtime_weapons.json", WEAPONS},
                                     {"local_scenes.json", SCENES}};
    struct Case {
        const char* item;
        const char* card;
    };
    const Case cases[] = {
        {R"({"definition_id": "pistol", "condition": 99.5, "upgrade": 2, "tune": 1, "paid": true, "bound_owner": "me",
             "cells": ["ruby"], "cell_facets": [2]})",
         "rating | Рейтинг | 12 РТ | gold\n"
         "binding | Персональный предмет | Передача запрещена · продажа торговцу | gold\n"
         "paid | Платная вещь | Не выпадает при смерти в PVP | gold\n"
         "upgrade_upgrade | Заточка +2 | урон +8% | positive\n"
         "upgrade_tune | Смазка +1 | износ −10% | positive\n"
         "damage_physical | Урон · физический | 5–9 | gold\n"
         "damage_energy | Урон · энергия | 2–2 | gold\n"
         "ammo | Патроны | Патрон 9 мм | gold\n"
         "fire_rate | Скорострельность | 171.4 / мин | neutral\n"
         "magazine | Магазин | 12 патр. | neutral\n"
         "reload | Перезарядка | 2.5 с | neutral\n"
         "range | Дальность | 20 м | neutral\n"
         "spread | Разброс | 2° | neutral\n"
         "condition | Состояние | 99.5% | neutral\n"
         "sockets | Гнёзда для камней | 1 / 2 | gold\n"
         "cell_15 | Рубин | огранка 2 | positive\n"
         "mass | Вес | 0.8 кг | neutral\n"},
        {R"({"definition_id": "coat", "condition": 0, "upgrade": 1})",
         "upgrade_upgrade | Подгонка +1 | характеристики +5% | positive\n"
         "armor | Броня | +7% | positive\n"
         "pvp_resilience | Стойкость против игроков | +2,5% | gold\n"
         "pvp_source | Снаряжение Арены | привязано к персонажу | gold\n"
         "condition | Состояние | Уничтожено | negative\n"
         "sockets | Гнёзда для камней | 0 / 2 | neutral\n"
         "mass | Вес | 2 кг | neutral\n"},
        {R"({"definition_id": "ammo_pistol"})",
         "ammo_fits | Подходит к | пистолеты и пистолеты-пулемёты · 1 вид | gold\n"
         "mass | Вес | 0.01 кг | neutral\n"},
        {R"({"definition_id": "ruby", "facets": 2})",
         "facets | Огранка | 2 из 2 · сила ×1.5 | gold\n"
         "mass | Вес | 0.005 кг | neutral\n"},
        {R"({"definition_id": "saw"})",
         "tool | Инструмент · шлифовальный станок | Пила · уровень 2 из 4 | gold\n"
         "condition | Состояние | 100% | neutral\n"
         "mass | Вес | 0.1 кг | neutral\n"},
        {R"({"definition_id": "radar"})",
         "detector_scan | Скан осколка | каждую секунду | gold\n"
         "detector_mode | Показывает | точка · ±3 м | neutral\n"
         "mass | Вес | 0.1 кг | neutral\n"},
        {R"({"definition_id": "nothing"})", "mass | Вес | 0 кг | neutral\n"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(lines(item_inspection::facts(json::read(c.item).value())), c.card) << c.item;
}

TEST(item_card, compares_with_what_is_worn) {
    const Definitions definitions = {{"items.json", ITEMS}, {"character_stats.json", STATS}};
    const Value profile =
        R"({"equipment": {"chest": {"instance_id": "1", "definition_id": "rags"}, "melee": null}})"_json;
    const Value coat = R"({"instance_id": "2", "definition_id": "coat"})"_json;
    EXPECT_EQ(lines(item_inspection::comparison_facts(profile, coat, "chest")),
              "item_level | Рейтинг | 4 → 0 (-4 РТ) | negative\n"
              "carry_bonus_g | Переносимый вес | 0.5 → 0 (-0.5 кг) | negative\n"
              "armor | Броня | +9% → +7% (-2%) | negative\n");
    const Value axe = R"({"instance_id": "3", "definition_id": "axe"})"_json;
    EXPECT_EQ(lines(item_inspection::comparison_facts(profile, axe, "melee")),
              "damage_physical | Урон · физический | 0–0 → 4–4 | positive\n");
    EXPECT_TRUE(item_inspection::comparison_facts(profile, profile["equipment"]["chest"], "chest").empty());
}

TEST(item_card, counts_weapons_in_good_russian) {
    struct Case {
        int weapons;
        const char* words;
    };
    const Case cases[] = {{1, "1 вид"}, {3, "3 вида"}, {12, "12 видов"}, {21, "21 вид"}, {111, "111 видов"}};
    for (const Case& c : cases) {
        Value items = R"({"items": [{"id": "ammo_cell"}]})"_json;
        for (int i = 0; i < c.weapons; i++)
            items.add("items", Value::record({{"id", "gun" + std::to_string(i)}, {"ammo", "ammo_cell"}}));
        const Definitions definitions = {{"items.json", items}};
        EXPECT_EQ(item_inspection::ammo_line(R"({"id": "ammo_cell"})"_json)["value"].text(),
                  std::string("энергетическое оружие · ") + c.words);
    }
}
