// People who mend things for money.
#include <cmath>

#include "Data/Models/item_catalog.h"
#include "Data/Models/repair_model.h"
#include "Server/Inventory/backpack.h"
#include "Server/areas.h"

namespace {

constexpr double PERFECT = 100;
// A condition travels as decimal text.
constexpr double TOLERANCE = 1e-6;

Refusal repair(turn& now) {
    Value item = backpack::find(now.profile, now.payload["instance_id"].view());
    if (now.profile["health"].real() <= 0 || !now.profile["travel"]["journey"].is_null())
        return "repair_busy";
    if (item.is_null())
        return "item_not_owned";
    if (!item_catalog::durable(item["definition_id"].view()) || !repair_model::available(now.profile, item))
        return "repair_unavailable";
    const double condition = item["condition"].real(PERFECT);
    if (!now.payload["condition"].is_number() || std::abs(now.payload["condition"].real() - condition) > TOLERANCE)
        return "repair_changed";
    if (condition >= PERFECT)
        return "repair_not_needed";
    const int64_t left = now.profile["rubles"].whole() - repair_model::provider_quote(now.profile, item);
    if (left < 0)
        return "insufficient_funds";
    now.profile.set("rubles", left);
    item.set("condition", PERFECT);
    backpack::replace(now.profile, item);
    return nullptr;
}

}

Commands repair_commands() {
    static const Command TABLE[] = {
        {"repair",
         repair,
         {"repair_busy", "item_not_owned", "repair_unavailable", "repair_changed", "repair_not_needed",
          "insufficient_funds"}},
    };
    return TABLE;
}
