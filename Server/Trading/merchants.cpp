// Buying from merchants and selling to them, at the prices that the client works out by the same rules.
#include <algorithm>

#include "Data/Models/merchant_model.h"
#include "Data/Models/reputation_model.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/areas.h"

namespace {

// A merchant who knows the character thinks better of him with each ruble that changes hands. What is too little for a
// point counts with the next deal, so that many small ones are worth as much as a large one.
void earn_trust(Value& profile, std::string_view merchant, int64_t rubles) {
    if (!reputation_model::met(profile, merchant))
        return;
    const Value& rules = reputation_model::rules();
    const int64_t most = rules["levels"][rules["levels"].size() - 1]["points"].whole();
    const int64_t point = std::max<int64_t>(1, rules["rubles_per_trade_point"].whole(100));
    const int64_t sum = profile["trade_rests"][merchant].whole() + rubles;
    const int64_t points = profile["reputation"]["npcs"][merchant]["trade_points"].whole() + sum / point;
    profile.set({"trade_rests", merchant}, sum % point);
    profile.set({"reputation", "npcs", merchant, "trade_points"}, std::min(points, most));
}

// Notes when the goods are back, and forgets those that are.
void start_waiting(turn& now, const std::string& goods, double seconds) {
    Value waiting = Value::record();
    for (const Entry& other : now.profile["trade_cooldowns"].entries())
        if (other.value.real() > now.now)
            waiting.set(other.name(), other.value);
    waiting.set(goods, now.now + seconds);
    now.profile.set("trade_cooldowns", waiting);
}

Refusal buy(turn& now) {
    const std::string merchant = now.payload["merchant_id"].text(), item = now.payload["item_id"].text();
    const int64_t count = now.payload["quantity"].is_whole() ? now.payload["quantity"].whole() : 0;
    if (const Refusal refusal = merchant_model::purchase_refusal(now.profile, merchant, item, count))
        return refusal;
    const Value offer = merchant_model::offer(merchant, item);
    const int64_t price = merchant_model::purchase_price(now.profile, merchant, item) * count;
    const int64_t pieces = count * merchant_model::pack(merchant, item);
    now.profile.set("rubles", now.profile["rubles"].whole() - price);
    backpack::add(now.profile, item, pieces);
    deeds::report(now.profile, {deed::Kind::received, item, static_cast<double>(pieces)}, now.now);
    if (offer["cooldown_seconds"].whole() > 0)
        start_waiting(now, merchant + "/" + item, offer["cooldown_seconds"].real());
    earn_trust(now.profile, merchant, price);
    return nullptr;
}

Refusal sell(turn& now) {
    const std::string merchant = now.payload["merchant_id"].text(), instance = now.payload["item_id"].text();
    const Value item = backpack::find(now.profile, instance);
    const int64_t count = now.payload["quantity"].is_whole() ? now.payload["quantity"].whole() : 0;
    if (const Refusal refusal = merchant_model::sale_refusal(now.profile, merchant, item, count))
        return refusal;
    const int64_t price = merchant_model::sale_price(merchant, item, now.profile);
    Value changed = now.profile;
    backpack::take(changed, instance, count);
    changed.set("rubles", changed["rubles"].whole() + price * count);
    earn_trust(changed, merchant, price * count);
    deeds::report(changed, {deed::Kind::earned, merchant, static_cast<double>(price * count)}, now.now);
    now.profile = changed;
    return nullptr;
}

}

Commands merchant_commands() {
    static const Command TABLE[] = {
        {"buy",
         buy,
         {"merchant_unavailable", "item_not_tradable", "invalid_quantity", "level_required", "purchase_cooldown",
          "insufficient_funds", "inventory_full"}},
        {"sell",
         sell,
         {"merchant_unavailable", "item_not_owned", "personal_item", "invalid_quantity", "item_not_tradable",
          "currency_limit", "backpack_full"}},
    };
    return TABLE;
}
