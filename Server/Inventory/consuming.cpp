#include "Server/Inventory/consuming.h"

#include <algorithm>
#include <initializer_list>

#include "Data/Models/field_loadout.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/survival_model.h"
#include "Data/Models/talent_model.h"
#include "Platform/Core/number.h"
#include "Server/Inventory/backpack.h"

namespace {

constexpr double MEDICINE_PAUSE = 30;
// Above this nobody is hungry or thirsty.
constexpr double FULL = 95;

void add_need(Value& needs, const char* key, double amount) {
    needs.set(key, std::clamp(needs[key].real() + amount, 0.0, 100.0));
}

void remove_effect(Value& needs, std::string_view id) {
    Value left = Value::list();
    for (const Value& effect : needs["effects"].items())
        if (effect["id"] != id)
            left.add(effect);
    needs.set("effects", left);
}

// A number of the profile that has a maximum, such as health.
void add_whole(Value& profile, const char* key, double amount, double most) {
    profile.set(key, cut(std::clamp(profile[key].real() + amount, 0.0, most)));
}

// What a cook's talents make of his kind of dishes: they do more, and for longer.
struct Cooking {
    double power = 1;
    double lasts = 1;
};

Cooking cooking(const Value& profile, const Value& dish) {
    constexpr const char* COOK = "cook";
    const auto makes_it = [&dish](const Value& recipe) { return recipe["product"] == dish["id"]; };
    if (profession_model::active(profile, COOK).empty() ||
        std::ranges::none_of(profession_model::recipes_of(COOK).items(), makes_it))
        return {};
    return {1 + profession_model::bonus(profile, COOK, "meal_power"),
            1 + profession_model::bonus(profile, COOK, "buff_duration")};
}

Value strengthened(Value effects, double power, std::initializer_list<const char*> keys) {
    for (const char* key : keys)
        if (effects[key].real() > 0)
            effects.set(key, effects[key].real() * power);
    return effects;
}

void apply(Value& profile, const Value& effects, double now, double lasts) {
    Value needs = profile["needs"];
    for (const char* key : {"hunger", "thirst", "toxicity"})
        add_need(needs, key, effects[key].real());
    if (effects.has("psyche") && needs.has("psyche"))
        add_need(needs, "psyche", effects["psyche"].real());
    if (effects["hunger"].real() > 0 && needs["hunger"].real() >= 100)
        add_effect(needs, "satiated", now);
    if (effects["thirst"].real() > 0 && needs["thirst"].real() >= 100)
        add_effect(needs, "hydrated", now);
    if (effects["remove_effect"].is_text())
        remove_effect(needs, effects["remove_effect"].view());
    if (effects["effect"].is_text())
        add_effect(needs, effects["effect"].view(), now, lasts);
    profile.set("needs", needs);

    const double health = profile["stats"]["health"].real();
    add_whole(profile, "health", effects["health"].real() + effects["health_percent"].real() * health / 100, health);
    add_whole(profile, "stamina", effects["stamina"].real(), profile["stats"]["stamina"].real());
    add_whole(profile, "radiation", effects["radiation"].real(), 100);
}

// Whether anything on its card does him good now.
bool would_help(const Value& profile, const Value& effects, double now) {
    const Value& needs = profile["needs"];
    const auto fills = [&](const char* need) { return effects[need].real() > 0 && needs[need].real() <= FULL; };
    const auto lowers = [&](const char* harm, const Value& from) {
        return effects[harm].real() < 0 && from[harm].real() > 0;
    };
    const auto lacks = [&](const char* key) { return profile[key].real() < profile["stats"][key].real(); };
    const bool heals = effects["health"].real() > 0 || effects["health_percent"].real() > 0;
    return fills("hunger") || fills("thirst") || (heals && lacks("health")) ||
           (effects["stamina"].real() > 0 && lacks("stamina")) || lowers("toxicity", needs) ||
           lowers("psyche", needs) || lowers("radiation", profile) || effects.has("effect") ||
           survival_model::has_effect(profile, effects["remove_effect"].view(), now);
}

}

void add_effect(Value& needs, std::string_view id, double now, double lasts) {
    const Value& known = survival_model::definitions()["effects"];
    if (!known.has(id))
        return;
    const Value& group = known[id]["group"];
    Value left = Value::list();
    for (const Value& effect : needs["effects"].items()) {
        const bool is_replaced =
            effect["id"] == id || (!group.is_null() && known[effect["id"].view()]["group"] == group);
        if (!is_replaced)
            left.add(effect);
    }
    left.add(Value::record({{"id", id}, {"expires_at", now + known[id]["duration"].real() * lasts}}));
    needs.set("effects", left);
}

void use_up(Value& profile, const Value& item) {
    const std::string instance = item["instance_id"].text(),
                      vessel = item_catalog::definition_of(item)["returns_item"].text();
    const int64_t servings = item["servings"].whole(1);
    if (servings > 1) {
        Value less = item;
        less.set("servings", servings - 1);
        return backpack::replace(profile, less);
    }
    backpack::take(profile, instance, 1);
    if (!vessel.empty())
        backpack::add(profile, vessel, 1);
}

Refusal consume(turn& now, const Value& item) {
    const Value definition = item_catalog::definition(item["definition_id"].view());
    Value effects = definition["consumable"];
    const bool is_medicine = field_loadout::is_medicine(definition);
    if (effects.is_null())
        return "not_consumable";
    if (now.profile["level"].whole() < definition["required_level"].whole(1))
        return "level_required";
    if (is_medicine && field_loadout::cooldown(now.profile, now.now) > 0)
        return "medicine_cooldown";
    if (!would_help(now.profile, effects, now.now))
        return effects["hunger"].real() > 0 || effects["thirst"].real() > 0 ? "already_full" : "nothing_gained";
    const Cooking skill = cooking(now.profile, definition);
    effects = strengthened(effects, skill.power, {"hunger", "thirst", "health", "stamina"});
    if (is_medicine)
        effects = strengthened(effects, 1 + talent_model::bonus(now.profile, "healing"), {"health", "health_percent"});
    apply(now.profile, effects, now.now, skill.lasts);
    if (is_medicine)
        now.profile.set({"needs", "medicine_ready_at"}, now.now + MEDICINE_PAUSE);
    use_up(now.profile, item);
    return nullptr;
}
