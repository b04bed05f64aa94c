// black_market.cpp
// The smuggler takes gold plates of the sector, and nothing else.
#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/black_market_model.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/pet_model.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/Trading/receipts.h"
#include "Server/areas.h"

namespace {

constexpr double DAY = 86400;

bool has_room(const Value& profile, const Value& items) {
    int64_t mass = 0;
    for (const Value& item : items.items())
        mass += inventory_capacity::item_mass(item_catalog::make_instance(item[0].view(), "")) * item[1].whole(1);
    return inventory_capacity::can_add_mass(profile, mass);
}

void hand_over(turn& now, const Value& offer) {
    Value& profile = now.profile;
    for (const Value& item : offer["items"].items()) {
        backpack::add(profile, item[0].view(), item[1].whole(1));
        deeds::report(profile, {deed::Kind::received, item[0].view(), item[1].real(1)}, now.now);
    }
    if (offer.has("rubles"))
        profile.set("rubles", profile["rubles"].whole() + offer["rubles"].whole());
    if (offer["premium"].boolean())
        profile.set("premium_until", std::max(now.now, profile["premium_until"].real()) + offer["days"].real() * DAY);
    if (offer.has("pet")) {
        Value pets = pet_model::state(profile);
        pets.add(Path{"owned"}, offer["pet"]);
        pets.set("revision", pets["revision"].whole() + 1);
        profile.set("pets", pets);
    }
}

Refusal sell(turn& now, Value&, Value& receipt) {
    const Value offer = black_market_model::offer(now.payload["offer"].view());
    const Value& access = now.profile["feature_access"]["black_market"];
    if (offer.empty() || (access.is_boolean() && !access.boolean()))
        return "feature_unavailable";
    if (adventure_model::locked(now.profile) || !now.profile["travel"]["journey"].is_null())
        return "market_busy";
    if (const Refusal refusal = black_market_model::purchase_refusal(now.profile, offer))
        return refusal;
    // Halls have one look so far.
    if (offer.has("gang_look"))
        return "feature_unavailable";
    if (offer["rubles"].whole() > merchant_model::MAX_RUBLES - now.profile["rubles"].whole())
        return "currency_limit";
    if (!has_room(now.profile, offer["items"]))
        return "inventory_full";
    now.profile.set("zps", now.profile["zps"].whole() - offer["price"].whole());
    hand_over(now, offer);
    receipt.set("offer", offer["id"]);
    receipt.set("price", offer["price"]);
    receipt.set("purchased_at", now.now);
    receipt.set("delivery", "inventory");
    return nullptr;
}

Refusal buy(turn& now) {
    const Value untouched = Value::record({{"revision", 0}, {"last", nullptr}});
    return receipts::once(now, "black_market", untouched, "market_changed", sell);
}

}

Commands black_market_commands() {
    static const Command TABLE[] = {
        {"black_market_buy",
         buy,
         {"market_changed", "feature_unavailable", "market_busy", "market_level", "pet_owned", "market_owned",
          "gang_not_member", "gang_look_owned", "gang_look_boss", "insufficient_zps", "currency_limit",
          "inventory_full"},
         Command::During::anything},
    };
    return TABLE;
}
