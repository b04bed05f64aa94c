#include "Data/Models/bank_model.h"

#include <algorithm>
#include <unordered_set>

#include "Data/Models/adventure_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_state.h"

namespace {

constexpr int64_t MOST_LEVEL = 4;

}

const Value& bank_model::rules() {
    static const Value& parsed = game_data::parsed("bank.json");
    return parsed;
}

Value bank_model::state(const Value& profile) {
    static const Value closed = Value::record({{"level", 0}, {"revision", 0}, {"items", Value::list()}});
    return checks::given(profile, "bank", closed);
}

int64_t bank_model::slots(const Value& profile) {
    const Value bank = state(profile);
    const int64_t level = bank["level"].whole();
    if (level <= 0)
        return 0;
    const int64_t extra = std::clamp<int64_t>(bank["extra_slots"].whole(), 0, checks::MOST_MONEY);
    // The server may know more tiers than this build: a missing row adds nothing.
    return rules()["tiers"][level - 1]["slots"].whole() + extra;
}

bool bank_model::available(const Value& profile, std::string_view npc) {
    return rules()["providers"].contains(npc) && profile["health"].real() > 0 && !adventure_model::locked(profile) &&
           profile["travel"]["journey"].is_null() && campaign_model::near(profile, npc);
}

bool bank_model::storable(const Value& profile, const Value& item) {
    const Value& definition = item_catalog::definition_of(item);
    return !definition["parked_vehicle"].boolean() && !definition["virtual"].boolean() &&
           !definition.has("shelter_piece") && !item_state::worn(profile, item);
}

bool bank_model::valid(const Value& profile) {
    if (!profile.has("bank"))
        return true;
    const Value& bank = profile["bank"];
    const Value& items = bank["items"];
    if (!bank["level"].is_whole(0, MOST_LEVEL) || !checks::is_revision(bank["revision"]))
        return false;
    if (bank.has("extra_slots") && !(bank["extra_slots"].is_whole() && bank["extra_slots"].real() >= 0))
        return false;
    if (!items.is_list() || static_cast<int64_t>(items.size()) > slots(profile))
        return false;

    std::unordered_set<std::string_view> seen;
    for (const Value& carried : profile["inventory"].items())
        seen.insert(carried["instance_id"].view());
    const std::string owner = profile["id"].text();
    for (const Value& item : items.items()) {
        if (!checks::is_id(item["instance_id"]) || !seen.insert(item["instance_id"].view()).second)
            return false;
        if (item_catalog::definition_of(item).empty() || !item_state::valid(item) ||
            !item_state::binding_valid(item, owner))
            return false;
    }
    return true;
}
