// What teachers sell, and what becomes of a profession: ranks, recipes and talents.
#include "Data/Models/campaign_model.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/shelter_model.h"
#include "Server/Inventory/backpack.h"
#include "Server/areas.h"

namespace {

// Whether the one named in the request stands here and teaches it.
Refusal ask_teacher(const turn& now, std::string_view profession) {
    const Value& npc = now.payload["npc"];
    if (!campaign_model::near(now.profile, npc.view()))
        return "teacher_too_far";
    return profession_model::definition(profession)["teachers"].contains(npc) ? nullptr : "teacher_unavailable";
}

Refusal pay(turn& now, int64_t price) {
    if (now.profile["rubles"].whole() < price)
        return "not_enough_money";
    backpack::earn(now.profile, -price);
    return nullptr;
}

// Whoever takes a profession up again still has the bench.
void give_bench(Value& profile, std::string_view profession) {
    const Value& item = shelter_model::rules()["benches"][profession]["item"];
    if (shelter_model::lacks(profile, item))
        backpack::deliver(profile, item.view(), 1);
}

Refusal learn(turn& now) {
    const std::string profession = now.payload["profession"].text();
    if (profession_model::definition(profession).empty())
        return "profession_unknown";
    if (const Refusal refused = ask_teacher(now, profession))
        return refused;
    if (profession_model::state(now.profile).has(profession))
        return "profession_known";
    if (!profession_model::can_learn_more(now.profile))
        return "profession_limit";
    const Value& first = profession_model::data()["ranks"][0];
    if (const Refusal refused = pay(now, first["price"].whole()))
        return refused;
    Value recipes = Value::list();
    for (const Value& recipe : profession_model::recipes_of(profession).items())
        if (recipe["default"].boolean())
            recipes.add(recipe["id"]);
    now.profile.set(
        {"professions", profession},
        Value::record({{"level", 1}, {"xp", 0}, {"rank", 0}, {"recipes", recipes}, {"talents", Value::record()}}));
    give_bench(now.profile, profession);
    return nullptr;
}

Refusal raise_rank(turn& now) {
    const std::string profession = now.payload["profession"].text();
    const Value row = profession_model::active(now.profile, profession);
    if (row.empty())
        return "profession_required";
    if (const Refusal refused = ask_teacher(now, profession))
        return refused;
    const Value& next = profession_model::data()["ranks"][row["rank"].whole() + 1];
    if (next.empty())
        return "rank_max";
    if (row["level"].whole() < profession_model::cap(row) ||
        now.profile["level"].whole(1) < next["player_level"].whole())
        return "rank_level_required";
    if (const Refusal refused = pay(now, next["price"].whole()))
        return refused;
    now.profile.set({"professions", profession, "rank"}, row["rank"].whole() + 1);
    return nullptr;
}

Refusal learn_recipe(turn& now) {
    const Value recipe = profession_model::recipe(now.payload["recipe"].view());
    const std::string profession = recipe["profession"].text();
    const Value row = profession_model::active(now.profile, profession);
    if (recipe.empty())
        return "recipe_unknown";
    if (row.empty())
        return "profession_required";
    if (const Refusal refused = ask_teacher(now, profession))
        return refused;
    if (recipe["default"].boolean() || row["recipes"].contains(recipe["id"]))
        return "recipe_known";
    if (row["level"].whole() < recipe["level"].whole())
        return "profession_level_required";
    if (const Refusal refused = pay(now, recipe["price"].whole()))
        return refused;
    now.profile.add({"professions", profession, "recipes"}, recipe["id"]);
    return nullptr;
}

Refusal learn_talent(turn& now) {
    const std::string profession = now.payload["profession"].text();
    const Value row = profession_model::active(now.profile, profession);
    const Value& talent = rows::find(profession_model::definition(profession)["talents"], "id", now.payload["talent"]);
    if (row.empty())
        return "profession_required";
    if (talent.is_null())
        return "talent_unknown";
    const std::string id = talent["id"].text();
    if (row["talents"][id].whole() >= talent["ranks"].whole())
        return "talent_max";
    if (row["level"].whole() < talent["level"].whole())
        return "profession_level_required";
    if (profession_model::talent_points(row) <= 0)
        return "talent_points";
    now.profile.set({"professions", profession, "talents", id}, row["talents"][id].whole() + 1);
    return nullptr;
}

Refusal abandon(turn& now) {
    const std::string profession = now.payload["profession"].text();
    if (!profession_model::state(now.profile).has(profession))
        return "profession_required";
    now.profile.remove({"professions", profession});
    return nullptr;
}

}

Commands lesson_commands() {
    static const Command TABLE[] = {
        {"profession_learn",
         learn,
         {"profession_unknown", "teacher_too_far", "teacher_unavailable", "profession_known", "profession_limit",
          "not_enough_money"}},
        {"profession_rank",
         raise_rank,
         {"profession_required", "teacher_too_far", "teacher_unavailable", "rank_max", "rank_level_required",
          "not_enough_money"}},
        {"recipe_learn",
         learn_recipe,
         {"recipe_unknown", "profession_required", "teacher_too_far", "teacher_unavailable", "recipe_known",
          "profession_level_required", "not_enough_money"}},
        {"profession_talent",
         learn_talent,
         {"profession_required", "talent_unknown", "talent_max", "profession_level_required", "talent_points"}},
        {"profession_abandon", abandon, {"profession_required"}},
    };
    return TABLE;
}
