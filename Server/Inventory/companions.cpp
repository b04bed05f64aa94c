// Who comes along with the character, and buying one more at the kennel.
#include "Data/Models/pet_model.h"
#include "Server/Inventory/backpack.h"
#include "Server/areas.h"

namespace {

void put(turn& now, Value pets) {
    pets.set("revision", pets["revision"].whole() + 1);
    now.profile.set("pets", pets);
}

Refusal select(turn& now) {
    const Value &id = now.payload["pet_id"], state = pet_model::state(now.profile);
    const bool rests = id.is_text() && id.view().empty();
    if (!pet_model::available(now.profile))
        return "pet_busy";
    if (now.payload["revision"] != state["revision"])
        return "pet_changed";
    if (!rests && !state["owned"].contains(id))
        return "pet_not_owned";
    if (!rests && now.profile["level"].whole(1) < pet_model::definition(id.view())["level"].whole())
        return "pet_level";
    Value pets = state;
    pets.set("active", id);
    put(now, pets);
    return nullptr;
}

Refusal buy(turn& now) {
    const Value &id = now.payload["pet_id"], state = pet_model::state(now.profile);
    const Value& pet = pet_model::definition(id.view());
    if (!pet_model::available(now.profile))
        return "pet_busy";
    if (!pet_model::kennel_available(now.profile, now.payload["npc_id"].view()))
        return "kennel_unavailable";
    if (now.payload["revision"] != state["revision"])
        return "pet_changed";
    if (pet.empty() || pet["quest_only"].boolean())
        return "pet_not_for_sale";
    if (pet["black_market"].boolean())
        return "pet_black_market";
    if (state["owned"].contains(id))
        return "pet_owned";
    if (now.profile["level"].whole(1) < pet["level"].whole())
        return "pet_level";
    const int64_t price = pet_model::purchase_price(now.profile, id.view());
    if (price > now.profile["rubles"].whole())
        return "insufficient_funds";
    backpack::earn(now.profile, -price);
    Value pets = state;
    pets.add(Path{"owned"}, id);
    put(now, pets);
    return nullptr;
}

}

Commands companion_commands() {
    static const Command TABLE[] = {
        {"pet_select", select, {"pet_busy", "pet_changed", "pet_not_owned", "pet_level"}},
        {"pet_buy",
         buy,
         {"pet_busy", "kennel_unavailable", "pet_changed", "pet_not_for_sale", "pet_black_market", "pet_owned",
          "pet_level", "insufficient_funds"}},
    };
    return TABLE;
}
