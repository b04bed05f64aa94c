#include "Data/Models/character_stats.h"

#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <vector>

#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/remembered.h"
#include "Data/Models/rows.h"
#include "Data/Models/survival_model.h"
#include "Data/Models/talent_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"

namespace {

// Sums by stat or set id. Reals: no number from outside can overflow them, and whole ones stay exact.
using Sums = std::map<std::string, double, std::less<>>;

const Value& file() {
    static const Value& parsed = game_data::parsed("character_stats.json");
    return parsed;
}

Sums count_sets() {
    Sums sizes;
    for (const Value& item : item_catalog::all_items().items()) {
        if (!item["equipment_set"].text().empty())
            sizes[item["equipment_set"].text()] += 1;
    }
    return sizes;
}

// What is worn, each thing once: some fill two slots.
std::vector<Value> worn_items(const Value& profile) {
    std::vector<Value> worn;
    std::set<std::string_view> seen;
    for (const Entry& slot : profile["equipment"].entries()) {
        const std::string_view id = slot.value["instance_id"].view();
        if (!id.empty() && seen.insert(id).second)
            worn.push_back(slot.value);
    }
    return worn;
}

void add_stats(Sums& sums, const Value& definition) {
    for (const Value& row : definition["stats"].items())
        sums[row["stat"].text()] += std::trunc(row["value"].real());
}

Sums sums_of_sets(const Value& profile) {
    struct Set {
        int64_t worn = 0;
        Sums stats;
    };
    std::map<std::string, Set, std::less<>> sets;
    for (const Value& item : worn_items(profile)) {
        const Value& definition = item_catalog::definition_of(item);
        const std::string id = definition["equipment_set"].text();
        if (id.empty())
            continue;
        sets[id].worn++;
        add_stats(sets[id].stats, definition);
    }
    Sums bonuses;
    for (const auto& [id, set] : sets) {
        const double share = character_stats::set_share(id, set.worn);
        for (const auto& [stat, sum] : set.stats) {
            if (sum > 0 && share > 0)
                bonuses[stat] += std::floor(sum * share + 0.5);
        }
    }
    return bonuses;
}

int64_t percent(double share) {
    return rounded(share * 100);
}

// The set's own title stands in the item's name: "Куртка «Старатель»".
std::string set_title(const Value& definition) {
    const std::string name = definition["name"].text();
    const size_t quote = name.find("«");
    return quote == std::string::npos ? definition["equipment_set"].text() : name.substr(quote);
}

// What wearing more of the set would add.
std::string next_tier_line(int64_t worn, int64_t size) {
    const Value& rule = file()["set_bonus"];
    const int64_t full = percent(rule["full"].real());
    for (const Value& tier : rule["tiers"].items()) {
        const int64_t count = tier[0].whole();
        if (count > worn && count < size)
            return worded("\n%d вещей: +%d%%, весь комплект: +%d%%", count, percent(tier[1].real()), full);
    }
    return worded("\nВесь комплект: +%d%%", full);
}

// Of the food that he has eaten.
double stamina_multiplier(const Value& profile) {
    return survival_model::stamina_multiplier(profile, profile["needs"]["updated_at"].real());
}

// One stat, whose definition is the row, with all that adds to it.
int64_t all_in_all(const Value& profile, const Value& row, const Value& worn) {
    const std::string_view stat = row["id"].view();
    double value = std::trunc(profile["base_stats"][stat].real(row["base"].real())) +
                   std::trunc(character_stats::level_bonus(profile, stat)) + worn[stat].real() +
                   std::trunc(talent_model::bonus(profile, stat));
    if (stat == "stamina")
        value = std::floor(value * stamina_multiplier(profile));
    value = std::max(value, row["min"].real());
    if (const Value& most = row["max"]; !most.is_null())
        value = std::min(value, most.real());
    return cut(value);
}

Value add_up(const Value& profile) {
    const Value worn = character_stats::bonuses(profile);
    // The same keys.
    Value result = worn;
    for (const Value& row : character_stats::definitions().items())
        result.set(row["id"].view(), all_in_all(profile, row, worn));
    return result;
}

}

const Value& character_stats::definitions() {
    return file()["stats"];
}

double character_stats::level_bonus(const Value& profile, std::string_view stat, int64_t level) {
    const double reached = static_cast<double>(level >= 0 ? level : profile["level"].whole(1));
    return std::max(0.0, reached - 1) * file()["level_growth"][stat].real();
}

int64_t character_stats::health_value(const Value& profile, int64_t value) {
    const int64_t most = std::max<int64_t>(0, profile["stats"]["health"].whole());
    const int64_t health = std::clamp<int64_t>(value, 0, most);
    const double least = static_cast<double>(most) * file()["minimum_alive_percent"].real(1);
    return static_cast<double>(health) * 100 < least ? 0 : health;
}

Value character_stats::bonuses(const Value& profile) {
    Sums sums = sums_of_sets(profile), cells;
    for (const Value& item : worn_items(profile)) {
        const Value& definition = item_catalog::definition_of(item);
        add_stats(sums, definition);
        if (profession_model::weapon(definition))
            continue;
        for (const Entry& cell : profession_model::cell_stats(item, "armor").entries())
            cells[std::string(cell.name())] += cell.value.real();
    }
    Value result = Value::record();
    for (const Value& row : character_stats::definitions().items()) {
        const std::string stat = row["id"].text();
        // 2.9999999999 is three cells of a third each.
        result.set(stat, cut(sums[stat] + std::floor(cells[stat] + 1e-9)));
    }
    return result;
}

int64_t character_stats::set_size(std::string_view set) {
    static game_data::Prepared<Sums> sizes(count_sets);
    const auto found = sizes.get().find(set);
    return found == sizes.get().end() ? 0 : cut(found->second);
}

double character_stats::set_share(std::string_view set, int64_t worn) {
    const int64_t size = set_size(set);
    if (size == 0)
        return 0;
    const Value& rule = file()["set_bonus"];
    if (worn >= size)
        return rule["full"].real();
    double share = 0;
    for (const Value& tier : rule["tiers"].items()) {
        if (worn >= tier[0].whole())
            share = std::max(share, tier[1].real());
    }
    return share;
}

Value character_stats::set_bonuses(const Value& profile) {
    Value result = Value::record();
    for (const auto& [stat, sum] : sums_of_sets(profile))
        result.set(stat, cut(sum));
    return result;
}

std::string character_stats::set_line(const Value& profile, const Value& definition) {
    const std::string set = definition["equipment_set"].text();
    if (set.empty())
        return "";
    const std::vector<Value> items = worn_items(profile);
    const int64_t worn = std::ranges::count_if(
        items, [&](const Value& item) { return item_catalog::definition_of(item)["equipment_set"] == set; });
    const int64_t size = set_size(set);
    const int64_t bonus = percent(set_share(set, worn));
    std::string text = worded("Комплект %s: надето %d из %d", set_title(definition), worn, size);
    if (bonus > 0)
        text += worded(" · бонус +%d%% к характеристикам вещей", bonus);
    return worn < size ? text + next_tier_line(worn, size) : text;
}

Value character_stats::calculate(const Value& profile) {
    static remembered<Value> known(add_up);
    return known.of(profile, {profile["equipment"], profile["base_stats"], profile["level"], profile["talents"],
                              stamina_multiplier(profile)});
}

bool character_stats::stand(const Value& profile) {
    const Value &stats = profile["stats"], right = calculate(profile);
    return same(stats, right) || std::ranges::all_of(definitions().items(), [&](const Value& row) {
               return stats[row["id"].view()].whole() == right[row["id"].view()].whole();
           });
}

void character_stats::refresh(Value& profile) {
    const Value stats = calculate(profile);
    // Equal ones, too: what is the same needs no comparison next time.
    if (!same(stats, profile["stats"]))
        profile.set("stats", stats);
    for (const char* stat : {"health", "stamina"})
        profile.set(stat, std::clamp<int64_t>(profile[stat].whole(), 0, std::max<int64_t>(0, stats[stat].whole())));
}

std::string character_stats::format_bonus(std::string_view stat, double value) {
    const Value row = rows::find(definitions(), "id", stat);
    return worded("%s%d%s", value > 0 ? "+" : "", cut(value), row["unit"].text());
}

bool character_stats::is_integer(const Value& value) {
    return value.is_whole();
}

bool character_stats::valid_values(const Value& values) {
    if (!values.is_record() || values.size() != definitions().size())
        return false;
    return std::ranges::all_of(definitions().items(), [&](const Value& row) {
        const Value& value = values[row["id"].view()];
        return value.is_whole() && value.real() >= row["min"].real() &&
               (!row.has("max") || value.real() <= row["max"].real());
    });
}
