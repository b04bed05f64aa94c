#include "Data/Models/player_profile.h"

#include <algorithm>
#include <initializer_list>
#include <string>
#include <unordered_map>

#include "Data/Models/achievement_model.h"
#include "Data/Models/adventure_model.h"
#include "Data/Models/bank_model.h"
#include "Data/Models/battle_pass_model.h"
#include "Data/Models/black_market_model.h"
#include "Data/Models/casino_model.h"
#include "Data/Models/character_stats.h"
#include "Data/Models/checks.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/field_record.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_state.h"
#include "Data/Models/ordnance_model.h"
#include "Data/Models/pet_model.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/radio_model.h"
#include "Data/Models/repair_model.h"
#include "Data/Models/reputation_model.h"
#include "Data/Models/starter_profile.h"
#include "Data/Models/survival_model.h"
#include "Data/Models/talent_model.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/vision_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/log.h"
#include "Platform/Core/text.h"

namespace {

constexpr size_t MOST_COOLDOWNS = 512;

bool valid_identity(const Value& profile) {
    const Value& name = profile["display_name"];
    const auto is_filled = [](const Value& value) { return value.is_text() && !value.view().empty(); };
    const Value checked = player_profile::validate_display_name(name.view());
    return is_filled(profile["id"]) && is_filled(profile["location"]) && name.is_text() && checked["ok"].boolean() &&
           checked["name"] == name;
}

bool valid_feature_access(const Value& profile) {
    const Value& access = profile["feature_access"];
    return !profile.has("feature_access") ||
           (access.size() == 2 && access["black_market"].is_boolean() && access["battle_pass"].is_boolean());
}

bool valid_cooldowns(const Value& profile) {
    const Value cooldowns = checks::given(profile, "trade_cooldowns", Value::record());
    return cooldowns.is_record() && cooldowns.size() <= MOST_COOLDOWNS &&
           std::ranges::all_of(cooldowns.entries(), [](const Entry& entry) {
               return checks::is_id(entry.key) && entry.value.is_number(0, checks::END_OF_TIME);
           });
}

bool valid_condition(const Value& profile, const Value& previous) {
    const auto are_valid = [&](const char* key) {
        return (previous.has(key) && same(previous[key], profile[key])) || character_stats::valid_values(profile[key]);
    };
    const Value& stats = profile["stats"];
    return profile["level"].is_whole(1, INT64_MAX) && are_valid("base_stats") && are_valid("stats") &&
           profile["health"].is_whole(0, stats["health"].whole()) &&
           profile["stamina"].is_whole(0, stats["stamina"].whole()) && profile["radiation"].is_whole(0, 100);
}

// --- Inventory, equipment and bank

using ItemsById = std::unordered_map<std::string_view, const Value*>;

// The inventory that was checked before: what hasn't changed since isn't checked again.
class CheckedItems {
public:
    explicit CheckedItems(const Value& inventory) : _items(inventory) {}

    bool holds(const Value& item, size_t place) {
        // Nearly always it still stands where it was.
        return same(_items[place], item) || _items[place] == item || (find(item) && *find(item) == item);
    }

private:
    const Value* find(const Value& item) {
        if (_by_id.empty()) {
            for (size_t i = 0; i < _items.size(); i++)
                _by_id[_items[i]["instance_id"].view()] = &_items[i];
        }
        const auto found = _by_id.find(item["instance_id"].view());
        return found == _by_id.end() ? nullptr : found->second;
    }

    const Value& _items;
    ItemsById _by_id;
};

bool valid_item(const Value& item, std::string_view owner) {
    return item["definition_id"].is_text() && !item_catalog::definition_of(item).is_null() && item_state::valid(item) &&
           item_state::binding_valid(item, owner);
}

// Fills `items` with the inventory.
bool valid_inventory(const Value& profile, const Value& previous, ItemsById& items) {
    const Value& inventory = profile["inventory"];
    if (!inventory.is_list())
        return false;
    CheckedItems checked(previous["inventory"]);
    items.reserve(inventory.size());
    for (size_t i = 0; i < inventory.size(); i++) {
        const Value& item = inventory[i];
        if (!checks::is_id(item["instance_id"]) || !items.emplace(item["instance_id"].view(), &item).second)
            return false;
        if (!checked.holds(item, i) && !valid_item(item, profile["id"].view()))
            return false;
    }
    return true;
}

bool valid_equipment(const Value& equipment, const ItemsById& items) {
    const size_t slots = player_profile::EQUIPMENT_SLOTS.size();
    if (!equipment.is_record() || equipment.size() != (equipment.has("night_vision") ? slots : slots - 1))
        return false;
    std::vector<std::string_view> worn;
    for (const std::string_view slot : player_profile::EQUIPMENT_SLOTS) {
        const Value& item = equipment[slot];
        if (item.is_null() && (equipment.has(slot) || slot == "night_vision"))
            continue;
        const std::string_view id = item["instance_id"].view();
        const auto owned = items.find(id);
        if (!item.is_record() || owned == items.end() || *owned->second != item ||
            std::ranges::find(worn, id) != worn.end() || item["condition"].real(100) <= 0 ||
            !player_profile::fits(equipment, item, slot))
            return false;
        worn.push_back(id);
    }
    return true;
}

bool valid_items(const Value& profile, const Value& previous) {
    ItemsById items;
    return valid_inventory(profile, previous, items) && bank_model::valid(profile) &&
           valid_equipment(profile["equipment"], items);
}

// --- What is checked, and when

struct Check {
    // The changed keys that make it run. The first names it.
    std::initializer_list<std::string_view> keys;
    // `previous` is the last profile of the same character, or null.
    bool (*passes)(const Value& profile, const Value& previous);
    bool is_always_due = false;
};

template <bool (*valid)(const Value&)>
bool alone(const Value& profile, const Value&) {
    return valid(profile);
}

const Check CHECKS[] = {
    {{"display_name", "location"}, alone<valid_identity>},
    {{"energy"}, [](const Value& profile, const Value&) { return !profile.has("energy"); }},
    {{"rubles"}, [](const Value& profile, const Value&) { return checks::is_money(profile["rubles"]); }},
    {{"feature_access"}, alone<valid_feature_access>},
    {{"trade_cooldowns"}, alone<valid_cooldowns>},
    {{"needs"}, [](const Value& profile, const Value&) { return survival_model::is_valid(profile["needs"]); }},
    {{"medicine_slot", "needs"}, alone<field_loadout::valid>},
    {{"vision"}, alone<vision_model::valid>},
    {{"pets"}, alone<pet_model::valid>},
    {{"reputation"}, alone<reputation_model::valid>},
    {{"battle_pass"}, alone<battle_pass_model::valid>},
    {{"casino"}, alone<casino_model::valid>},
    {{"zps", "premium_until", "black_market"}, alone<black_market_model::valid>},
    {{"remote_repair"}, alone<repair_model::valid>},
    {{"level", "talents"}, alone<talent_model::valid>},
    {{"achievements"}, alone<achievement_model::valid>},
    {{"radio"}, alone<radio_model::valid>},
    {{"field_record"}, alone<field_record::valid>},
    {{"pvp"}, alone<pvp_model::valid>},
    {{"level", "health", "stamina", "radiation", "base_stats", "stats", "talents"}, valid_condition},
    {{"adventure"}, adventure_model::valid_state, true},
    {{"travel"},
     [](const Value& profile, const Value& previous) {
         return travel_model::is_valid(profile["travel"], previous["travel"]);
     }},
    {{"travel", "adventure"}, alone<ordnance_model::valid>},
    {{"inventory", "equipment", "bank"}, valid_items},
    {{"stats", "base_stats", "equipment", "inventory", "level", "talents", "needs"}, alone<character_stats::stand>},
};

// The first check that fails; null for a valid profile.
const Check* failing(const Value& profile, const Value& previous, const Value& changed) {
    const bool is_known = !previous.empty() && previous["id"] == profile["id"];
    const bool in_full = !is_known || changed.empty() || changed.has("id");
    const Value before = is_known ? previous : Value();
    for (const Check& check : CHECKS) {
        const bool is_due = in_full || check.is_always_due ||
                            std::ranges::any_of(check.keys, [&](auto key) { return changed.has(key); });
        if (is_due && !check.passes(profile, before))
            return &check;
    }
    return nullptr;
}

// The innermost part, below these steps, that alone makes the check fail: it passes with what a newcomer has there, or
// with nothing.
std::string innermost(const Check& check, const Value& profile, const Value& newcomer, std::vector<Step>& steps) {
    const auto passes_with = [&](const Value& sound, bool is_there) {
        Value tried = profile;
        is_there ? tried.set(Path(steps), sound) : tried.remove(Path(steps));
        return check.passes(tried, {});
    };
    const auto is_to_blame = [&](const Step& step, const Value& its, const Value& sound, bool is_there) {
        steps.push_back(step);
        if (passes_with(sound, is_there) || (its.is_list() && passes_with(Value::list(), true)))
            return true;
        steps.pop_back();
        return false;
    };
    const Value part = steps.empty() ? profile : profile.at(Path(steps));
    for (const Entry& its : part.entries())
        if (is_to_blame(its.name(), its.value, newcomer[its.name()], newcomer.has(its.name())))
            return innermost(check, profile, newcomer[its.name()], steps);
    for (size_t i = 0; part.is_list() && i < part.size(); i++)
        if (is_to_blame(i, part[i], {}, false))
            return innermost(check, profile, {}, steps);
    std::vector<std::string> names;
    for (const Step& step : steps)
        names.push_back(step.is_index() ? std::to_string(step.index()) : std::string(step.key()));
    return text::join(names, "/");
}

}

Value player_profile::validate_display_name(std::string_view name) {
    const auto answer = [](bool ok, std::string_view stripped, std::string_view error) {
        return Value::record({{"ok", ok}, {"name", stripped}, {"error", error}});
    };
    const auto is_allowed = [](char32_t c) {
        return text::is_letter(c) || text::is_numeric(c) || c == U' ' || c == U'_' || c == U'-';
    };
    if (!std::ranges::all_of(text::characters(name), is_allowed))
        return answer(false, "", "Допустимы буквы, цифры, пробел, дефис и подчёркивание.");
    const std::string_view stripped = text::trim(name);
    const size_t length = text::length(stripped);
    if (length < 3 || length > 24)
        return answer(false, stripped, "Имя должно содержать от 3 до 24 символов.");
    return answer(true, stripped, "");
}

bool player_profile::fits(const Value& equipment, const Value& item, std::string_view slot) {
    const std::string_view id = item["definition_id"].view();
    return item_catalog::fits(id, slot) ||
           (slot == "head" && equipment["night_vision"].is_null() && item_catalog::fits(id, "night_vision"));
}

std::string_view player_profile::fault(const Value& profile, const Value& previous, const Value& changed) {
    if (!profile.is_record())
        return "profile";
    const Check* failed = failing(profile, previous, changed);
    return failed ? *failed->keys.begin() : std::string_view();
}

void player_profile::tell_fault(std::string_view event, const Value& profile, const Value& previous,
                                const Value& changed) {
    static int left = 50;
    std::string place(fault(profile, previous, changed));
    const Check* failed = profile.is_record() ? failing(profile, previous, changed) : nullptr;
    if (failed && left-- > 0) {
        std::vector<Step> steps;
        const Value newcomer = starter_profile::make("newcomer", "Новичок", profile["travel"]["updated_at"].real());
        if (const std::string inner = innermost(*failed, profile, newcomer, steps); !inner.empty())
            place = inner;
    }
    tell_once(worded("%s: unsound \"%s\" of %s", event, place, profile["display_name"].view()));
}

bool player_profile::is_valid(const Value& profile, const Value& previous, const Value& changed) {
    return fault(profile, previous, changed).empty();
}
