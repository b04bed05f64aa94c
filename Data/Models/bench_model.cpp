#include "Data/Models/bench_model.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/shelter_model.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"

namespace {

constexpr const char* TIER_NAMES[] = {"кустарный", "заводской", "лабораторный", "полынный"};
constexpr const char* CLOTHING[] = {"head",  "face",     "chest", "legs",        "feet",
                                    "hands", "backpack", "armor", "night_vision"};

// Why a thing or a recipe can't be worked on at all.
constexpr const char *UNKNOWN = "recipe_unknown", *BROKEN = "item_broken", *FINISHED = "not_available";
constexpr const char* REFUSALS[] = {UNKNOWN, BROKEN, FINISHED};

Value found(const Value& profile, std::string_view instance) {
    return rows::find(profile["inventory"], "instance_id", instance);
}

std::string name_of(std::string_view item) {
    return item_catalog::peek(item)["name"].text(std::string(item));
}

bool knows(const Value& profile, std::string_view profession, const Value& recipe) {
    return recipe["default"].boolean() ||
           profession_model::active(profile, profession)["recipes"].contains(recipe["id"].view());
}

void object(Value& plan, const char* refusal, const std::string& error) {
    plan.set("refusal", refusal);
    plan.set("error", error);
}

// What can't be improved any further takes nothing and promises nothing.
Value at_its_limit(std::string_view mode, const Value& item, const std::string& error) {
    Value plan = Value::record({{"mode", mode}, {"level", 0}, {"base", 0.0}, {"product", item["definition_id"]}});
    object(plan, FINISHED, error);
    return plan;
}

Value planned(std::string_view mode, const Value& row, const Value& product, Value talents) {
    return Value::record({{"mode", mode},
                          {"level", row["level"]},
                          {"tools", row["tools"]},
                          {"base", row["chance"]},
                          {"talents", std::move(talents)},
                          {"materials", row["materials"]},
                          {"product", product}});
}

void want_recipe(Value& plan, const Value& profile, std::string_view profession, const Value& recipe) {
    if (!knows(profile, profession, recipe))
        object(plan, UNKNOWN, worded("Рецепт «%s» — у учителя", recipe["name"].text(name_of(plan["product"].view()))));
}

Value making(const Value& profile, std::string_view profession, std::string_view chosen) {
    const Value pair = profession_model::recipe_of(chosen);
    const Value &recipe = pair[0], &variant = pair[1];
    if (recipe["profession"].view() != profession || recipe["bench"].view() != "work")
        return {};
    const int64_t level = recipe["level"].whole();
    const Value& work = bench_model::rules(profession)["work"];
    const Value row =
        Value::record({{"level", level},
                       {"tools", bench_model::work_need(profession, level)},
                       {"chance", work["base"].real(0.9) - work["per_level"].real(0.003) * static_cast<double>(level)},
                       {"materials", variant["ingredients"]}});
    Value plan = planned("make", row, variant["product"], Value::list({"bench_success"}));
    plan.set("count", recipe["count"].whole(1));
    want_recipe(plan, profile, profession, recipe);
    return plan;
}

Value cutting(const Value& profile, std::string_view profession, std::string_view chosen) {
    const Value shard = found(profile, chosen);
    const int64_t tier = item_catalog::definition_of(shard)["shard"]["tier"].whole();
    const Value& row = bench_model::rules(profession)["cut"][std::to_string(tier)];
    if (tier == 0 || row.is_null())
        return {};
    const Value& recipe = profession_model::recipe(row["recipe"].view());
    Value product = "";
    for (const Value& variant : recipe["variants"].items())
        if (variant["ingredients"].has(shard["definition_id"].view()))
            product = variant["product"];
    Value plan = planned("cut", row, product, Value::list({"cut_success"}));
    plan.set("dust", row["dust"]);
    plan.set("shard", shard["definition_id"]);
    want_recipe(plan, profile, profession, recipe);
    return plan;
}

Value refaceting(const Value& profile, std::string_view profession, std::string_view chosen) {
    const Value stone = found(profile, chosen);
    const int64_t tier = item_catalog::definition_of(stone)["cell"]["tier"].whole(), now = stone["facets"].whole(1);
    const Value& rules = bench_model::rules(profession);
    if (tier == 0 || !rules.has("facet"))
        return {};
    if (now >= rules["max_facets"].whole()) {
        Value plan = at_its_limit("facet", stone, worded("Камень огранён до предела: %d★", now));
        plan.set("cost", 0);
        plan.set("facets", now);
        return plan;
    }
    const Value& row = rules["facet"][std::to_string(now + 1)];
    Value plan = planned("facet", row, stone["definition_id"], Value::list({"facet_success"}));
    for (const Entry& tool : row["tools"].entries())
        plan.set({"tools", tool.name()}, std::max(tool.value.whole(), tier));
    plan.set("cost", static_cast<int64_t>(std::ceil(rules["facet_dust"][tier - 1].real() * row["dust"].real())));
    plan.set("facets", now);
    return plan;
}

Value improving(const Value& profile, std::string_view profession, std::string_view chosen) {
    const Value item = found(profile, chosen);
    if (item.is_null() || !bench_model::upgradable(profession, item_catalog::definition_of(item)))
        return {};
    const Value& rules = bench_model::rules(profession)["upgrade"];
    const int64_t now = bench_model::steps_done(profession, item);
    if (now >= rules["max"].whole()) {
        Value plan = at_its_limit("upgrade", item, worded("%s до предела: +%d", rules["name"].text(), now));
        plan.set("step", now);
        return plan;
    }
    Value plan = planned("upgrade", rules["steps"][std::to_string(now + 1)], item["definition_id"],
                         Value::list({"bench_success", "upgrade_success"}));
    plan.set("step", now);
    if (item["condition"].real(100) <= 0)
        object(plan, BROKEN, "Сначала почините вещь");
    return plan;
}

struct Mode {
    std::string_view name;
    Value (*plan)(const Value& profile, std::string_view profession, std::string_view chosen);
};
constexpr Mode MODES[] = {{"make", making}, {"cut", cutting}, {"facet", refaceting}, {"upgrade", improving}};

int64_t highest(const Value& tools) {
    int64_t tier = 0;
    for (const Entry& tool : tools.entries())
        tier = std::max(tier, tool.value.whole());
    return tier;
}

std::string tool_name(std::string_view profession, std::string_view kind) {
    const Value& tools = bench_model::rules(profession)["tools"];
    return text::lower(rows::find(tools, "id", kind)["name"].text(std::string(kind)));
}

}

const Value& bench_model::rules(std::string_view profession) {
    return profession_model::data()["bench"][profession];
}

Value bench_model::plan(const Value& profile, std::string_view profession, std::string_view mode,
                        std::string_view chosen) {
    const auto* its = std::ranges::find(MODES, mode, &Mode::name);
    return its == std::end(MODES) || chosen.empty() || rules(profession).is_null()
               ? Value()
               : its->plan(profile, profession, chosen);
}

Value bench_model::work_need(std::string_view profession, int64_t level) {
    static const Value USUAL = Value::list({1, 20, 45, 70});
    const Value &own = rules(profession)["work"]["bands"], &bands = own.is_list() ? own : USUAL;
    const int64_t band =
        std::ranges::count_if(bands.items(), [&](const Value& least) { return least.whole() <= level; });
    Value need = Value::record();
    for (const Value& tool : rules(profession)["tools"].items())
        if (static_cast<int64_t>(need.size()) < band)
            need.set(tool["id"].view(), band);
    return need;
}

int64_t bench_model::most_needed(std::string_view profession) {
    const Value& its = rules(profession);
    // The best stones want tools of their own tier.
    int64_t most = std::max<int64_t>(1, std::ssize(its["facet_dust"]));
    for (const Value* works : {&its["cut"], &its["facet"], &its["upgrade"]["steps"]})
        for (const Entry& work : works->entries())
            most = std::max(most, highest(work.value["tools"]));
    for (const Value& recipe : profession_model::recipes_of(profession).items())
        if (recipe["bench"].view() == "work")
            most = std::max(most, highest(work_need(profession, recipe["level"].whole())));
    return most;
}

bool bench_model::upgradable(std::string_view profession, const Value& definition) {
    const std::string_view target = rules(profession)["upgrade"]["target"].view();
    if (definition.empty() || definition["consumed_on_attack"].boolean())
        return false;
    if (target == "weapon")
        return profession_model::weapon(definition) && !definition["damage"].empty();
    if (target == "clothing")
        return !profession_model::weapon(definition) && !definition["stats"].empty() &&
               std::ranges::any_of(CLOTHING, [&](const char* slot) { return definition["slots"].contains(slot); });
    if (target == "durable")
        return item_catalog::durable(definition["id"].view()) && !definition["tool"].is_record();
    return target == "socketed" && profession_model::sockets(definition) > 0;
}

int64_t bench_model::steps_done(std::string_view profession, const Value& item) {
    return item[rules(profession)["upgrade"]["field"].text("upgrade")].whole();
}

bool bench_model::fits(const Value& item, std::string_view profession, std::string_view kind, int64_t tier) {
    const Value& tool = item_catalog::definition_of(item)["tool"];
    return tool["profession"].view() == profession && tool["kind"].view() == kind && tool["tier"].whole() >= tier &&
           item["condition"].real(100) > 0;
}

Value bench_model::tools(const Value& profile, std::string_view profession, const Value& plan, const Value& picked) {
    Value chosen = Value::record();
    const auto tier_of = [](const Value& item) { return item_catalog::definition_of(item)["tool"]["tier"].whole(); };
    for (const Entry& need : plan["tools"].entries()) {
        const std::string_view kind = need.name();
        Value best = found(profile, picked[kind].view());
        if (!fits(best, profession, kind, need.value.whole())) {
            best = {};
            for (const Value& item : profile["inventory"].items())
                if (fits(item, profession, kind, need.value.whole()) &&
                    (best.is_null() || tier_of(item) > tier_of(best)))
                    best = item;
        }
        if (!best.is_null())
            chosen.set(kind, best);
    }
    return chosen;
}

double bench_model::chance(const Value& profile, std::string_view profession, const Value& plan, const Value& tools) {
    const Value& row = profession_model::active(profile, profession);
    if (row.empty() || !plan.has("base") || plan["talents"].empty())
        return 0;
    const Value& its = rules(profession);
    const auto outgrown = static_cast<double>(std::max<int64_t>(0, row["level"].whole(1) - plan["level"].whole()));
    double value = plan["base"].real() + std::min(its["level_bonus_cap"].real(), its["level_bonus"].real() * outgrown);
    double better = 0;
    for (const Entry& need : plan["tools"].entries()) {
        const Value& tool = tools[need.name()];
        if (tool.is_null())
            return 0;
        better += item_catalog::definition_of(tool)["tool"]["tier"].real() - need.value.real();
    }
    if (!plan["tools"].empty())
        value += its["tier_bonus"].real() * better / static_cast<double>(plan["tools"].size());
    for (const Value& talent : plan["talents"].items())
        value += profession_model::bonus(profile, profession, talent.view());
    return std::clamp(value, its["chance"][0].real(0), its["chance"][1].real(1));
}

std::vector<bench_model::Objection> bench_model::objections(const Value& profile, std::string_view profession,
                                                            const Value& plan, const Value& tools) {
    std::vector<Objection> found;
    const int64_t wanted = highest(plan["tools"]), here = shelter_model::bench_here(profile, profession);
    if (wanted > here)
        found.push_back({here == 0 ? "bench_required" : "bench_level_required",
                         worded("Нужен станок %d уровня (здесь %d): улучшите его на верстаке убежища.", wanted, here)});
    if (plan.empty())
        return found;
    for (const char* refusal : REFUSALS)
        if (plan["refusal"].view() == refusal)
            found.push_back({refusal, plan["error"].text()});
    const Value& row = profession_model::active(profile, profession);
    if (row.empty() || row["level"].whole(1) < plan["level"].whole())
        found.push_back({row.empty() ? "profession_required" : "profession_level_required",
                         worded("Нужен %d уровень профессии", plan["level"].whole())});
    if (profile["dust"].whole() < plan["cost"].whole())
        found.push_back({"materials_missing", "Не хватает пыльцы"});
    for (const Entry& material : plan["materials"].entries())
        if (workshop_model::count(profile, material.name()) < material.value.whole())
            found.push_back({"materials_missing", "Не хватает: " + name_of(material.name())});
    for (const Entry& need : plan["tools"].entries())
        if (!tools.has(need.name())) {
            const int64_t tier = std::clamp<int64_t>(need.value.whole(), 1, std::size(TIER_NAMES));
            found.push_back({"not_available", worded("Нужен инструмент: %s, %s или лучше",
                                                     tool_name(profession, need.name()), TIER_NAMES[tier - 1])});
        }
    return found;
}
