/*
 * Answers questions about kinds of items out of the parsed `items.json`. Lookups by id go through
 * `peek`, which reads an index of the `items` rows; wear, rarity and damage tables are read from
 * the file directly. Stacking, durability and wear are worked out from the fields of a definition,
 * and `make_instance` uses these same rules to decide which state fields a fresh item gets. The
 * summary functions turn a definition or an instance into Russian text, with an empty string when
 * there is nothing to tell.
 */
#include "Data/Models/item_catalog.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "Data/Models/game_data.h"
#include "Data/Models/rows.h"
#include "Data/Models/transport_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"

namespace {

// Condition lost each time by items that don't say it themselves; the first row stands for unknown rarities.
constexpr std::array<std::pair<std::string_view, double>, 5> WEAR_BY_RARITY = {
    {{"common", 10}, {"uncommon", 5}, {"rare", 3}, {"epic", 1}, {"legendary", 0.5}}};
// Used for a weapon whose rarity has no row in the file's `weapon_wear`.
constexpr double WEAPON_WEAR = 2;
constexpr int64_t STACK = 20;
constexpr int64_t SERVINGS = 5;

// The reference is bound on the first call and kept, so the parsed document must stay in place
// while the program runs.
const Value& file() {
    static const Value& parsed = game_data::parsed("items.json");
    return parsed;
}

Value make_index() {
    return rows::by_id(file()["items"]);
}

const Value& index() {
    static game_data::Prepared<Value> prepared(make_index);
    return prepared.get();
}

bool fits_any(const Value& definition, std::initializer_list<std::string_view> slots) {
    const Value& its = definition["slots"];
    return std::ranges::any_of(slots, [&](std::string_view slot) { return its.contains(slot); });
}

std::string rarity_of(const Value& definition) {
    return definition["rarity"].text("common");
}

bool has_water(const Value& definition) {
    return definition.has("servings_max") || definition.has("water_capacity");
}

// Items with damage wear per attack, the others when their owner is hit. Footwear also wears with
// distance, so that part is added to either one.
std::string wear_lines(const Value& definition, double condition, double wear) {
    std::string trigger = definition["damage"].empty() ? "при получении урона" : "за атаку до поправки на темп оружия";
    if (definition["slots"].contains("feet"))
        trigger += " и за каждый 1 км пешком или бегом";
    return worded("Состояние: %s%%\nБазовый износ: −%s%% %s\nТаланты и премиум могут снижать износ.",
                  short_decimals(condition, 1), short_decimals(wear, 2), trigger);
}

}

// The reference points into the index, so it must not be kept beyond the index's own life.
const Value& item_catalog::peek(std::string_view id) {
    return index()[id];
}

const Value& item_catalog::definition_of(const Value& item) {
    return peek(item["definition_id"].view());
}

Value item_catalog::definition(std::string_view id) {
    return peek(id);
}

const Value& item_catalog::all_items() {
    return file()["items"];
}

Value item_catalog::rarity(std::string_view id) {
    return file()["rarities"][id];
}

const Value& item_catalog::damage_types() {
    return file()["damage_types"];
}

Value item_catalog::damage_type(std::string_view id) {
    return damage_types()[id];
}

Value item_catalog::damage_components(std::string_view id) {
    return peek(id)["damage"];
}

std::string item_catalog::damage_summary(std::string_view id) {
    std::vector<std::string> lines;
    for (const Value& part : damage_components(id).items()) {
        // `value` stands in for a missing bound: a part with only `value` 7 reads as 7–7.
        const int64_t value = part["value"].whole();
        lines.push_back(worded("%s урон: %d–%d", damage_type(part["type"].text())["name"].text("Неизвестный"),
                               part["min"].whole(value), part["max"].whole(value)));
    }
    return text::join(lines, "\n");
}

bool item_catalog::fits(std::string_view id, std::string_view slot) {
    return peek(id)["slots"].contains(slot);
}

// An explicit category wins. Otherwise damage makes a weapon and a device slot makes a device, and
// whatever is left is equipment, including a definition with no fields.
std::string item_catalog::category(const Value& definition) {
    if (definition.has("category"))
        return definition["category"].text();
    if (!definition["damage"].empty())
        return "weapons";
    return fits_any(definition, {"device_1", "device_2"}) ? "devices" : "equipment";
}

// The order of the checks matters: an explicit limit beats every rule below it, even for water
// vessels, which otherwise stay single because each instance has its own `servings`. Items used up
// by attacking are tested before the plain ones, since having damage would rule them out there.
int64_t item_catalog::stack_limit(std::string_view id) {
    static constexpr std::array<std::string_view, 6> STACKING = {"food", "drinks",   "trophies",
                                                                 "junk", "medicine", "medical"};
    const Value& item = peek(id);
    if (item.has("stack_limit"))
        return item["stack_limit"].whole();
    if (has_water(item))
        return 1;
    if (item["consumed_on_attack"].boolean())
        return STACK;
    // A plain item stacks only if it names a category from the list: without one, `category` calls
    // it equipment or a weapon, and neither is listed.
    const bool is_plain = item["slots"].empty() && item["damage"].empty() && !item["quest_item"].boolean();
    return is_plain && std::ranges::find(STACKING, category(item)) != STACKING.end() ? STACK : 1;
}

// An item consumed by its attack has no condition to lose, so this test comes before the one for
// damage, which would make it durable.
bool item_catalog::durable(std::string_view id) {
    const Value& item = peek(id);
    if (item["consumed_on_attack"].boolean())
        return false;
    return !item["damage"].empty() || item["tool"].is_record() ||
           fits_any(item, {"head", "face", "chest", "legs", "feet", "hands", "backpack", "armor", "night_vision"});
}

// When the file has `weapon_wear`, that table decides for weapons and their own `wear_rate` is
// ignored, unless it is exactly 0: then the last line gives 0, which means the item does not wear.
// Other items use their own rate or the one for their rarity. A rare helmet without a rate, under
// a multiplier of 0.5, loses 3 × 0.5 = 1.5 each time.
double item_catalog::wear_rate(std::string_view id) {
    const Value& item = peek(id);
    const double all = file()["wear_multiplier"].real(1);
    const std::string rarity = rarity_of(item);
    const bool is_weapon = fits_any(item, {"primary_weapon", "secondary_weapon", "melee"});
    if (is_weapon && file().has("weapon_wear") && item["wear_rate"].real(1) != 0)
        return file()["weapon_wear"][rarity].real(WEAPON_WEAR) * all;
    const auto by_rarity = std::ranges::find(WEAR_BY_RARITY, rarity, &std::pair<std::string_view, double>::first);
    const double usual = (by_rarity == WEAR_BY_RARITY.end() ? WEAR_BY_RARITY.front() : *by_rarity).second;
    return item["wear_rate"].real(usual) * all;
}

// State fields are added only where the kind calls for them, so other code can tell by `has` what
// an instance holds. `vehicle_rules` gets the record under construction, so the two ids have to be
// in it first.
Value item_catalog::make_instance(std::string_view id, std::string_view key) {
    const Value& item = peek(id);
    Value made = Value::record({{"instance_id", key}, {"definition_id", id}});
    if (item.has("vision"))
        made.set("charge_seconds", item["vision"]["battery_seconds"]);
    if (item.has("servings_max"))
        made.set("servings", item["servings_max"]);
    if (item.has("vehicle"))
        made.set("fuel_liters", transport_model::vehicle_rules(made)["initial_liters"]);
    if (stack_limit(id) > 1)
        made.set("quantity", 1);
    // Only keys that begin with `starter_` use the kind's `starter_condition`; other new items
    // begin at 100.
    if (durable(id))
        made.set("condition", key.starts_with("starter_") ? item["starter_condition"].real(100) : 100.0);
    return made;
}

std::string item_catalog::condition_summary(const Value& instance) {
    const std::string id = instance["definition_id"].text();
    const Value& item = peek(id);
    if (item.has("servings_max"))
        return worded("Вода: %d / 5 порций", instance["servings"].whole(SERVINGS));
    if (item.has("water_capacity"))
        return "Вода: 0 / 5 · Наполните у колодца";
    if (!durable(id))
        return "";
    const double condition = instance["condition"].real(100);
    // Tested before the wear rate, so a destroyed item is reported as such even if its kind does
    // not wear.
    if (condition <= 0)
        return "Уничтожено · Состояние: 0%\nСохранено для восстановления у мастера ремонта.";
    const double wear = wear_rate(id);
    if (wear <= 0)
        return worded("Состояние: %d%% · Не изнашивается", rounded(condition));
    return wear_lines(item, condition, wear);
}

std::string item_catalog::utility_summary(const Value& definition) {
    std::vector<std::string> lines;
    if (definition.has("vision")) {
        const Value& vision = definition["vision"];
        lines.push_back(worded("Обзор: %s м · Угол: %s° · Батарея: %d мин", plain(vision["range_m"].real()),
                               plain(vision["cone_degrees"].real()), rounded(vision["battery_seconds"].real() / 60)));
        lines.push_back("Переключение и замена батарейки доступны в локальной сцене.");
    }
    // Whole kilograms only: the division drops the rest, so 5500 g shows as 5.
    if (const int64_t grams = definition["carry_bonus_g"].whole(); grams != 0)
        lines.push_back(worded("Переносимый вес: +%d кг при исправном рюкзаке", grams / 1000));
    // The multiplier becomes a saving: 0.75 gives (1 − 0.75) × 100 = 25%. The radius below goes
    // the other way, 1.2 giving +20%.
    if (definition.has("search_time_multiplier"))
        lines.push_back(
            worded("Время обыска: −%d%%", rounded((1 - definition["search_time_multiplier"].real(1)) * 100)));
    if (definition.has("reveal_radius_multiplier"))
        lines.push_back(
            worded("Радиус обзора: +%d%%", rounded((definition["reveal_radius_multiplier"].real(1) - 1) * 100)));
    if (const Value& kit = definition["repair_kit"]; kit.is_record())
        lines.push_back(worded("Ремонт: +%d%% · Вещи до %d уровня\nНужен техник %d уровня", kit["power"].whole(),
                               kit["max_level"].whole(), kit["profession_level"].whole()));
    if (definition.has("fishing_groundbait"))
        lines.push_back("Нужен рыбак");
    // The name is put inside a sentence, so its first letter is lowered and the rest kept. A kind
    // without `returns_item` finds no name and adds no line.
    if (const std::string left = peek(definition["returns_item"].text())["name"].text(); !left.empty())
        lines.push_back("После использования: " + text::lower(text::first(left, 1)) + std::string(text::part(left, 1)) +
                        " ×1");
    return text::join(lines, "\n");
}

std::string item_catalog::charge_summary(const Value& instance) {
    const Value& vision = peek(instance["definition_id"].text())["vision"];
    const double full = vision["battery_seconds"].real();
    // Leaves out items without a battery and also keeps the division below away from zero.
    if (full <= 0)
        return "";
    // An instance without a stored charge counts as full. With 1800 of 3600 seconds left the line
    // tells 50% and 30 minutes.
    const double charge = instance["charge_seconds"].real(full);
    return worded("Заряд: %d%% · %s мин", rounded(charge / full * 100), short_decimals(charge / 60, 1));
}
