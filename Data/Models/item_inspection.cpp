/*
 * Builds the rows of an item card from an instance and its definition in the catalog. `facts`
 * joins the rows of small helpers, each of which gives an empty list when its subject does not
 * apply to the item. `comparison_facts` sets the definition of the worn item against that of the
 * new one, so condition, upgrades and gems of the two instances play no part in it. Some row keys
 * are numbered by how many rows stand before them, so the order of the calls in `facts` also
 * decides those keys.
 */
#include "Data/Models/item_inspection.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <unordered_map>

#include "Data/Models/arena_model.h"
#include "Data/Models/character_stats.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/survival_model.h"
#include "Data/Models/transport_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"

namespace {

// `id` is matched with the id of a definition, and `fits` is the ready text about the weapons that
// take it.
struct Ammunition {
    std::string_view id;
    const char* fits;
};
constexpr std::array<Ammunition, 5> AMMO_FITS = {{
    {"ammo_pistol", "пистолеты и пистолеты-пулемёты"},
    {"ammo_rifle", "автоматы и карабины"},
    {"ammo_heavy", "винтовки, пулемёты и снайперские"},
    {"ammo_shell", "дробовики"},
    {"ammo_cell", "энергетическое оружие"},
}};

Value fact(std::string_view key, std::string_view label, std::string_view value, std::string_view tone) {
    return Value::record({{"key", key}, {"label", label}, {"value", value}, {"tone", tone}});
}

void append(Value& rows, const Value& more) {
    for (const Value& row : more.items())
        rows.add(row);
}

// More counts as better for whatever is compared, and no change is neutral.
std::string_view tone_of(double change) {
    return change > 0 ? "positive" : change < 0 ? "negative" : "neutral";
}

// Each kind of ammunition with the number of weapons that take it.
std::unordered_map<std::string, int64_t> count_users() {
    std::unordered_map<std::string, int64_t> users;
    for (const Value& item : item_catalog::all_items().items())
        if (item["ammo"].is_text())
            users[item["ammo"].text()]++;
    return users;
}

// The tally holds only ids that some item names as its `ammo`, so a kind that nobody takes is not
// found and gives 0.
int64_t users_of(std::string_view ammunition) {
    static game_data::Prepared<std::unordered_map<std::string, int64_t>> users(count_users);
    const auto found = users.get().find(std::string(ammunition));
    return found == users.get().end() ? 0 : found->second;
}

// Picks the Russian plural by the last digits: 1 and 21 give "вид", 2 to 4 and 22 give "вида", the
// rest "видов". The numbers 11 to 14 break the rule of the last digit, which is why `tens` is
// tested too: 12 ends in 2 but takes "видов".
const char* kinds_word(int64_t count) {
    const int64_t tens = count % 100;
    const int64_t ones = count % 10;
    if (ones == 1 && tens != 11)
        return "вид";
    return ones >= 2 && ones <= 4 && (tens < 12 || tens > 14) ? "вида" : "видов";
}

std::string damage_label(std::string_view type) {
    return "Урон · " + item_catalog::damage_type(type)["name"].text("Неизвестный");
}

struct Damage {
    int64_t least = 0;
    int64_t most = 0;
};

// A component with no `min` or `max` uses `value` for the absent bound, as the catalog's damage
// summary does.
Damage damage_of(const Value& component) {
    const int64_t value = component["value"].whole();
    return {component["min"].whole(value), component["max"].whole(value)};
}

// --- What the item is and whose.

Value marks(const Value& item, const Value& spec) {
    Value rows = Value::list();
    if (spec.has("item_level"))
        rows.add(fact("rating", "Рейтинг", worded("%d РТ", spec["item_level"].whole()), "gold"));
    // For an item that names no `ammo` this can only be the row of a round that fits weapons. A
    // weapon that does name it gets its row from `weapon_facts`, so asking here as well would show
    // it twice.
    if (!spec.has("ammo"))
        if (const Value line = item_inspection::ammo_line(spec); !line.empty())
            rows.add(line);
    if (item.has("bound_owner"))
        rows.add(fact("binding", "Персональный предмет", "Передача запрещена · продажа торговцу", "gold"));
    if (item["paid"].boolean())
        rows.add(fact("paid", "Платная вещь", "Не выпадает при смерти в PVP", "gold"));
    return rows;
}

// --- What the benches know about it.

Value cut_facts(const Value& item, const Value& spec) {
    const Value bench = profession_model::data()["bench"]["gemcutter"];
    // Only gems have a `cell` record, and without the gemcutter's rules there is no power to show.
    if (!spec["cell"].is_record() || bench.empty())
        return Value::list();
    const int64_t facets = item["facets"].whole(1);
    const Value& powers = bench["facet_power"];
    // The table starts at one facet, so the index is `facets` − 1, held within the table: 5 facets
    // with three rows read index 2. The inner `max` keeps the upper bound from being −1 for an
    // empty table, since `clamp` needs its bounds in order; the power then falls back to 1.
    const int64_t last = static_cast<int64_t>(powers.size()) - 1;
    const double power = powers[std::clamp<int64_t>(facets - 1, 0, std::max<int64_t>(0, last))].real(1);
    Value rows = Value::list(
        {fact("facets", "Огранка", worded("%d из %d · сила ×%.1f", facets, bench["max_facets"].whole(), power),
              facets > 1 ? "gold" : "neutral")});
    // What it will do where it is set.
    if (const double damage = spec["cell"]["weapon"]["damage"].real(); damage > 0)
        rows.add(fact("cell_weapon", "В оружии", worded("урон +%d%%", rounded(damage * power)), "positive"));
    // Armor bonuses are cut down after the power is applied, while the weapon's percentage is
    // rounded: a bonus of 3 at power 1.5 is 4.5 and shows as 4.
    for (const Value& stat : character_stats::definitions().items())
        if (const double bonus = spec["cell"]["armor"][stat["id"].view()].real(); bonus > 0)
            rows.add(fact("cell_armor_" + stat["id"].text(), "В одежде · " + stat["name"].text(),
                          character_stats::format_bonus(stat["id"].text(), std::floor(bonus * power)), "positive"));
    return rows;
}

Value tool_facts(const Value& spec) {
    const Value& tool = spec["tool"];
    if (!tool.is_record())
        return Value::list();
    // These stay on the card if no bench lists the tool: a general word for the bench, and the raw
    // `kind` for the name.
    std::string bench_title = "станок";
    std::string name = tool["kind"].text();
    // A tool knows only its `kind`, so the benches are searched for the row with that id. The
    // search does not stop at a match, so a later bench with the same id would replace the earlier
    // one.
    for (const Entry& bench : profession_model::data()["bench"].entries())
        for (const Value& row : bench.value["tools"].items())
            if (row["id"] == tool["kind"]) {
                bench_title = bench.value["title"].text(bench_title);
                name = row["name"].text(name);
            }
    return Value::list({fact("tool", "Инструмент · " + text::lower(bench_title),
                             worded("%s · уровень %d из 4", name, tool["tier"].whole()), "gold")});
}

// For weapons the effect is already in percent, for the other targets it is a fraction. A weapon
// effect of 12 reads +12%, and a clothing effect of 0.15 is multiplied by 100 to read +15%. A
// target that is not named here is worded as a bonus to gems.
std::string upgrade_effect(std::string_view target, double effect) {
    const int64_t percent = rounded(effect * 100);
    if (target == "weapon")
        return worded("урон +%d%%", rounded(effect));
    if (target == "clothing")
        return worded("характеристики +%d%%", percent);
    return target == "durable" ? worded("износ −%d%%", percent) : worded("камни +%d%%", percent);
}

Value upgrade_facts(const Value& item, const Value& spec) {
    Value rows = Value::list();
    for (const Entry& bench : profession_model::data()["bench"].entries()) {
        const Value& rule = bench.value["upgrade"];
        const std::string field = rule["field"].text();
        const std::string_view target = rule["target"].view();
        const int64_t step = item[field].whole();
        // The field `upgrade` can mean a weapon's or another item's improvement, so the rule's
        // target has to agree with what the item is. Without this test, rules sharing that field
        // would each add a row for the same steps, under the same key.
        if (step <= 0 || (field == "upgrade" && (target == "weapon") != profession_model::weapon(spec)))
            continue;
        rows.add(fact("upgrade_" + field, worded("%s +%d", rule["name"].view(), step),
                      upgrade_effect(target, rule["per_level"].real() * static_cast<double>(step)), "positive"));
    }
    return rows;
}

// `rows_before` is the number of rows already on the card and goes into the keys of the gems. With
// 7 rows before, the row of sockets is the eighth and the first gem gets `cell_8`.
Value gem_facts(const Value& item, const Value& spec, size_t rows_before) {
    Value rows = Value::list();
    const int64_t sockets = profession_model::sockets(spec);
    if (sockets <= 0)
        return rows;
    // `cells` and `cell_facets` run in parallel: the same index means the same gem. A gem without
    // an entry in the second has one facet, and its value is left blank.
    const Value& cells = item["cells"];
    const int64_t filled = static_cast<int64_t>(cells.size());
    rows.add(fact("sockets", "Гнёзда для камней", worded("%d / %d", filled, sockets), filled > 0 ? "gold" : "neutral"));
    for (int64_t i = 0; i < filled; i++) {
        const int64_t facets = item["cell_facets"][i].whole(1);
        rows.add(fact(worded("cell_%d", rows_before + rows.size()), item_catalog::peek(cells[i].view())["name"].text(),
                      facets > 1 ? worded("огранка %d", facets) : "", "positive"));
    }
    return rows;
}

// --- What it does.

Value damage_facts(const Value& spec) {
    Value rows = Value::list();
    for (const Value& component : spec["damage"].items()) {
        const std::string type = component["type"].text();
        const Damage damage = damage_of(component);
        rows.add(fact("damage_" + type, damage_label(type), worded("%d–%d", damage.least, damage.most), "gold"));
    }
    return rows;
}

Value detector_facts(const Value& spec) {
    const Value& detector = spec["detector"];
    if (detector.empty())
        return Value::list();
    const int64_t seconds = detector["scan_seconds"].whole();
    const std::string_view mode = detector["mode"].view();
    // An exact detector has no error to tell. For the others the error is kept in pixels and
    // turned into meters for the card.
    std::string shown = mode == "exact" ? "точное место" : mode == "point" ? "точка" : "область";
    if (mode != "exact")
        shown += worded(" · ±%d м", rounded(detector["error"].real() * geometry::meters_per_pixel()));
    return Value::list(
        {fact("detector_scan", "Скан осколка", seconds > 1 ? worded("раз в %d с", seconds) : "каждую секунду", "gold"),
         fact("detector_mode", "Показывает", shown, "neutral")});
}

// Rows follow the order of the item's own bonuses. A bonus for a stat that is not among the
// definitions gets no row, and a negative one is shown in the negative tone.
Value stat_facts(const Value& spec) {
    Value rows = Value::list();
    const Value stats = character_stats::definitions();
    for (const Value& bonus : spec["stats"].items())
        for (const Value& stat : stats.items())
            if (stat["id"] == bonus["stat"]) {
                const std::string id = stat["id"].text();
                const double value = bonus["value"].real();
                rows.add(fact(id, stat["name"].text(id), character_stats::format_bonus(id, value),
                              value >= 0 ? "positive" : "negative"));
            }
    return rows;
}

// --- Its state and its weight.

Value condition_fact(const Value& item) {
    // An instance with no stored condition counts as whole. From 0 down a word replaces the
    // number, and the tone turns negative below 20, so 19.9 is negative and 20 still neutral.
    const double condition = item["condition"].real(100);
    return fact("condition", "Состояние", condition <= 0 ? "Уничтожено" : short_decimals(condition, 1) + "%",
                condition < 20 ? "negative" : "neutral");
}

Value content_facts(const Value& item) {
    Value rows = Value::list(
        {fact("mass", "Вес", inventory_capacity::format_mass(inventory_capacity::item_mass(item)), "neutral")});
    if (item.has("servings"))
        rows.add(fact("servings", "Вода", worded("%d / 5 порций", item["servings"].whole()), "positive"));
    // Fuel in the instance is not enough: the rules of its vehicle must also say that it needs
    // fuel.
    if (item.has("fuel_liters") && transport_model::needs_fuel(transport_model::vehicle_rules(item)))
        rows.add(fact("fuel", "Топливо", worded("%.2f л", item["fuel_liters"].real()), "gold"));
    return rows;
}

// The text goes into the label and the value stays blank. Each key takes the current length of
// `rows`, so a second call on the same list goes on from there and does not repeat a key: after 9
// rows the first line is `utility_9`.
void append_lines(Value& rows, const std::string& lines) {
    for (const std::string_view line : text::split(lines, "\n"))
        if (!line.empty())
            rows.add(fact(worded("utility_%d", rows.size()), line, "", "positive"));
}

// --- Against what is worn.

std::string signed_decimals(double value) {
    // Only the plus has to be added, as a negative number brings its own sign; zero gets a plus
    // too.
    return (value >= 0 ? "+" : "") + short_decimals(value, 1);
}

void compare_number(Value& rows, std::string_view key, std::string_view label, const char* unit, double before,
                    double after) {
    // A number that neither item has would only fill the card with zeros.
    if (before == 0 && after == 0)
        return;
    const std::string change = signed_decimals(after - before) + unit;
    rows.add(fact(key, label, worded("%s → %s (%s)", short_decimals(before, 1), short_decimals(after, 1), change),
                  tone_of(after - before)));
}

// Repeated bonuses to one stat are added up, and a definition without the stat gives 0. That is
// how an empty slot takes part in the comparison.
double stat_sum(const Value& spec, const Value& stat) {
    double sum = 0;
    for (const Value& bonus : spec["stats"].items())
        if (bonus["stat"] == stat)
            sum += bonus["value"].real();
    return sum;
}

Damage damage_sum(const Value& spec, std::string_view type) {
    Damage sum;
    for (const Value& component : spec["damage"].items())
        if (component["type"].view() == type) {
            sum.least += damage_of(component).least;
            sum.most += damage_of(component).most;
        }
    return sum;
}

// Goes through all defined stats and not the new item's bonuses, so a stat that only the worn item
// has still shows up as a loss.
void compare_stats(Value& rows, const Value& worn, const Value& spec) {
    const Value stats = character_stats::definitions();
    for (const Value& stat : stats.items()) {
        const double before = stat_sum(worn, stat["id"]);
        const double after = stat_sum(spec, stat["id"]);
        if (before == 0 && after == 0)
            continue;
        const std::string id = stat["id"].text();
        rows.add(
            fact(id, stat["name"].text(id),
                 worded("%s → %s (%s)", character_stats::format_bonus(id, before),
                        character_stats::format_bonus(id, after), character_stats::format_bonus(id, after - before)),
                 tone_of(after - before)));
    }
}

// Compares type by type, so swapping one type for another gives a row that falls to zero and a row
// that rises from it.
void compare_damage(Value& rows, const Value& worn, const Value& spec) {
    const Value types = item_catalog::damage_types();
    for (const Entry& type : types.entries()) {
        const Damage before = damage_sum(worn, type.name());
        const Damage after = damage_sum(spec, type.name());
        if (before.most == 0 && after.most == 0)
            continue;
        // The tone follows the sum of both ends, which orders ranges by their middle: 5–10 against
        // 4–12 is 16 − 15 = 1, a gain, although the lower end drops.
        const int64_t change = after.least + after.most - before.least - before.most;
        rows.add(fact("damage_" + std::string(type.name()), damage_label(type.name()),
                      worded("%d–%d → %d–%d", before.least, before.most, after.least, after.most),
                      tone_of(static_cast<double>(change))));
    }
}

}

// The order of the calls is the order on the card. `gem_facts` needs the count of rows at that
// very moment, and `append_lines` reads it from `rows` itself, so a row put in earlier shifts the
// numbers in their keys.
Value item_inspection::facts(const Value& item) {
    const Value& spec = item_catalog::definition_of(item);
    Value rows = marks(item, spec);
    append(rows, cut_facts(item, spec));
    append(rows, tool_facts(spec));
    append(rows, upgrade_facts(item, spec));
    append(rows, damage_facts(spec));
    append(rows, weapon_facts(spec));
    append(rows, detector_facts(spec));
    append(rows, stat_facts(spec));
    // Each line is read by position: id, label, value.
    for (const Value& line : pvp_lines(spec).items())
        rows.add(fact("pvp_" + line[0].text(), line[1].view(), line[2].view(), "gold"));
    if (item_catalog::durable(spec["id"].view()))
        rows.add(condition_fact(item));
    append(rows, gem_facts(item, spec, rows.size()));
    append(rows, content_facts(item));
    append_lines(rows, item_catalog::utility_summary(spec));
    append_lines(rows, survival_model::item_summary(spec));
    return rows;
}

// Works in both directions: a weapon gets the name of its ammunition, and a known kind of
// ammunition gets the weapons it fits with their count. Anything else gives an empty record, which
// callers have to test before adding it as a row.
Value item_inspection::ammo_line(const Value& definition) {
    if (definition["ammo"].is_text())
        return fact("ammo", "Патроны", item_catalog::peek(definition["ammo"].view())["name"].text(), "gold");
    for (const Ammunition& ammunition : AMMO_FITS)
        if (definition["id"].view() == ammunition.id) {
            const int64_t users = users_of(ammunition.id);
            return fact("ammo_fits", "Подходит к", worded("%s · %d %s", ammunition.fits, users, kinds_word(users)),
                        "gold");
        }
    return Value::record();
}

Value item_inspection::weapon_facts(const Value& definition) {
    Value rows = Value::list();
    if (definition["damage"].empty())
        return rows;
    const Value rule = field_loadout::weapon_definition(definition["id"].view());
    // A magazine is what makes a weapon ranged here: without a capacity the rate is worded as
    // blows, and magazine, reload and spread are left out.
    const bool ranged = rule["capacity"].whole() > 0;
    const auto add = [&](const char* key, const char* label, double number, int decimals, const char* unit) {
        rows.add(fact(key, label, short_decimals(number, decimals) + unit, "neutral"));
    };
    if (const Value line = ammo_line(definition); !line.empty())
        rows.add(line);
    // The interval is in seconds between attacks, so 0.5 gives 60 / 0.5 = 120 per minute. A rule
    // without one counts as 1 second.
    add("fire_rate", ranged ? "Скорострельность" : "Частота ударов", 60 / rule["interval"].real(1), 1, " / мин");
    if (ranged) {
        add("magazine", "Магазин", rule["capacity"].real(), 0, " патр.");
        add("reload", "Перезарядка", rule["reload"].real(), 2, " с");
    }
    add("range", "Дальность", rule["range"].real() * geometry::meters_per_pixel(), 1, " м");
    if (ranged)
        add("spread", "Разброс", rule["spread"].real(), 1, "°");
    return rows;
}

Value item_inspection::pvp_lines(const Value& definition) {
    Value lines = Value::list();
    const double resilience = definition["pvp"]["resilience"].real();
    const double power = definition["pvp"]["power"].real();
    if (resilience > 0)
        lines.add(Value::list({"resilience", "Стойкость против игроков", arena_model::percent(resilience)}));
    if (power > 0)
        lines.add(Value::list({"power", "Натиск против игроков", arena_model::percent(power)}));
    // The note on where the item comes from is added only after a real bonus, so ordinary items
    // return an empty list.
    if (!lines.empty())
        lines.add(Value::list({"source", "Снаряжение Арены", "привязано к персонажу"}));
    return lines;
}

Value item_inspection::comparison_facts(const Value& profile, const Value& item, std::string_view slot) {
    Value rows = Value::list();
    const Value& worn = profile["equipment"][slot];
    // There is nothing to compare without a slot or when this very instance is already worn. The
    // `is_record` test comes first so that an empty slot and an item without an `instance_id` are
    // not taken for the same thing.
    if (slot.empty() || (worn.is_record() && worn["instance_id"] == item["instance_id"]))
        return rows;
    const Value& before = item_catalog::definition_of(worn);
    const Value& after = item_catalog::definition_of(item);
    compare_number(rows, "item_level", "Рейтинг", " РТ", before["item_level"].real(), after["item_level"].real());
    // Stored in grams and shown in kilograms: 2500 becomes 2.5.
    compare_number(rows, "carry_bonus_g", "Переносимый вес", " кг", before["carry_bonus_g"].real() / 1000,
                   after["carry_bonus_g"].real() / 1000);
    compare_stats(rows, before, after);
    compare_damage(rows, before, after);
    return rows;
}
