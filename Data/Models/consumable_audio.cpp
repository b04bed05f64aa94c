#include "Data/Models/consumable_audio.h"

#include <algorithm>

#include "Data/Models/item_catalog.h"
#include "Platform/Core/text.h"

namespace {

constexpr std::string_view TINNED[] = {"stew", "saury", "sprats_tomato"};

bool is_less(const Value& after, const Value& before, std::string_view count) {
    return after[count].whole(1) < before[count].whole(1);
}

std::string medicine_key(const Value& definition) {
    const std::string name = text::lower(definition["name"].view());
    if (text::holds(name, "бинт"))
        return "use_bandage";
    const bool is_injected = text::holds(name, "ампул") || text::holds(name, "шприц") || definition.has("booster");
    return is_injected ? "use_injection" : "use_pills";
}

}

Value consumable_audio::item(const Value& profile, std::string_view id) {
    for (const Value& item : profile["inventory"].items())
        if (item["instance_id"].view() == id)
            return item;
    return {};
}

std::string consumable_audio::key(const Value& definition) {
    if (!definition.has("consumable"))
        return {};
    const std::string category = item_catalog::category(definition);
    if (category == "drinks")
        return "use_drink";
    if (category == "food")
        return std::ranges::find(TINNED, definition["id"].view()) != std::end(TINNED) ? "use_can" : "use_eat";
    if (category == "medicine" || category == "medical")
        return medicine_key(definition);
    return {};
}

std::string consumable_audio::confirmed(const Value& before, const Value& after, std::string_view id) {
    const Value had = id.empty() ? Value() : item(before, id);
    if (had.is_null())
        return {};
    const Value has = item(after, id);
    const bool is_untouched = has["definition_id"] == had["definition_id"] && !is_less(has, had, "quantity") &&
                              !is_less(has, had, "servings");
    return is_untouched ? "" : key(item_catalog::definition_of(had));
}
