/*
 * Prices repairs, finds who can do them nearby and checks the saved state of remote repair. A
 * price grows with the item's level, rarity and wear by the rules in `repair.json`;
 * `provider_quote` then passes it through the reputation price of the character whom `provider`
 * finds. In `remote_repair` a revision and the receipt of the last repair must agree.
 */
#include "Data/Models/repair_model.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/campaign_model.h"
#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/reputation_model.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"

namespace {

constexpr size_t LONGEST_INSTANCE = 256;

bool repairs(const Value& scope, const Value& item) {
    // A null item asks only whether any repairer is there. A scope of "all" skips the durability
    // check below.
    if (item.is_null() || scope.view() == "all")
        return true;
    // An item whose definition has damage is a weapon; the rest count as equipment.
    const std::string_view kind = item_catalog::definition_of(item)["damage"].empty() ? "equipment" : "weapons";
    return item_catalog::durable(item["definition_id"].view()) && scope.view() == kind;
}

bool valid_receipt(const Value& receipt, const Value& revision) {
    // Exactly these six keys: each is checked here, so a size of 6 leaves no room for others. A
    // condition of 100 is refused, as there would have been nothing to repair.
    return receipt.size() == 6 && text::is_hex(receipt["nonce"].view(), 32) &&
           checks::is_text(receipt["instance_id"], 1, LONGEST_INSTANCE) && receipt["revision"].is_whole() &&
           receipt["revision"] == revision && revision.whole() > 0 && receipt["condition"].is_number(0, 100) &&
           receipt["condition"].real() < 100 && receipt["price"].is_whole(1, checks::MOST_MONEY) &&
           checks::is_time(receipt["at"]);
}

}

const Value& repair_model::rules() {
    static const Value& parsed = game_data::parsed("repair.json");
    return parsed;
}

bool repair_model::valid(const Value& profile) {
    if (!profile.has("remote_repair"))
        return true;
    const Value& state = profile["remote_repair"];
    const Value& last = state["last"];
    // A missing `last` reads as null, so its presence is asked for separately.
    if (!state.is_record() || state.size() != 2 || !state.has("last") || !checks::is_revision(state["revision"]))
        return false;
    // Revision 0 goes with no receipt, and a later one with a receipt of that same revision.
    return last.is_null() ? state["revision"].whole() == 0 : valid_receipt(last, state["revision"]);
}

int64_t repair_model::value(std::string_view item_id) {
    const int64_t level = item_catalog::peek(item_id)["required_level"].whole(1);
    return rules()["value_base"].whole() + rules()["value_per_level"].whole() * level;
}

int64_t repair_model::quote(const Value& item) {
    const std::string id = item["definition_id"].text();
    // An item without a condition counts as unworn and costs nothing.
    const double worn = 100 - item["condition"].real(100);
    if (!item_catalog::durable(id) || worn <= 0)
        return 0;
    const double rarity =
        rules()["rarity_multiplier"][item_catalog::definition_of(item)["rarity"].text("common")].real(1);
    // A value of 200, a fraction of 0.5, a rarity of 2 and a condition of 75 make 200 * 0.5 * 2 *
    // 25 / 100 = 50.
    const double price = static_cast<double>(value(id)) * rules()["base_fraction"].real() * rarity * worn / 100;
    return std::max(rules()["minimum"].whole(), cut(std::ceil(price)));
}

std::string repair_model::provider(const Value& profile, const Value& item) {
    static const Value alone = Value::record({{"volchok", "all"}});
    // The first match in the order of the rules wins, even if another would be cheaper.
    for (const auto& [npc, scope] : checks::given(rules(), "providers", alone).entries())
        if (repairs(scope, item) && campaign_model::near(profile, npc.view()))
            return npc.text();
    return {};
}

bool repair_model::available(const Value& profile, const Value& item) {
    return !provider(profile, item).empty();
}

int64_t repair_model::provider_quote(const Value& profile, const Value& item) {
    const int64_t price = quote(item);
    const std::string npc = provider(profile, item);
    // With nobody near, the plain quote comes back, so a price doesn't mean that the repair is
    // available.
    return price == 0 || npc.empty() ? price : reputation_model::purchase_price(profile, npc, price);
}
