// The smuggler takes gold plates of the sector, and nothing else.
#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/black_market_model.h"
#include "Data/Models/checks.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/pet_model.h"
#include "Server/Gangs/gangs.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/Social/letters.h"
#include "Server/Trading/receipts.h"
#include "Server/areas.h"

namespace {

constexpr double DAY = 86400;
constexpr const char* PARCEL =
    "В рюкзак не влезло — бывает, мы не осуждаем. Донесли сюда, тихо, без накладных.\n\n"
    "Освободите место и забирайте. Если спросят, вы нас не видели. Мы вас — тоже.";

bool hand_over(turn& now, const Value& things) {
    if (!backpack::take_in(now.profile, things))
        return false;
    for (const Value& thing : things.items())
        deeds::report(now.profile, {deed::Kind::received, thing["definition_id"].view(), thing["quantity"].real(1)},
                      now.now);
    return true;
}

void grant(turn& now, const Value& offer) {
    Value& profile = now.profile;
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
    gangs::mark(now.all, now.who.id, now.profile);
    if (const Refusal refusal = black_market_model::purchase_refusal(now.profile, offer))
        return refusal;
    if (offer["rubles"].whole() > checks::MOST_MONEY - now.profile["rubles"].whole())
        return "currency_limit";
    if (offer.has("gang_look"))
        gangs::add_look(now.all, now.who.id, offer["gang_look"].view());
    now.profile.set("zps", now.profile["zps"].whole() - offer["price"].whole());
    grant(now, offer);
    Value things = Value::list();
    for (const Value& item : offer["items"].items())
        for (Value thing : backpack::fresh(now.profile, item[0].view(), item[1].whole(1)).items()) {
            thing.set("paid", true);
            things.add(thing);
        }
    const bool fits = hand_over(now, things);
    if (!fits)
        letters::send(now.all, now.who.id, letter{"Чёрный рынок: " + offer["name"].text(), PARCEL, things});
    receipt.set("offer", offer["id"]);
    receipt.set("price", offer["price"]);
    receipt.set("purchased_at", now.now);
    receipt.set("delivery", fits ? "inventory" : "mail");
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
          "gang_not_member", "gang_look_owned", "gang_look_boss", "insufficient_zps", "currency_limit"},
         Command::During::anything},
    };
    return TABLE;
}
