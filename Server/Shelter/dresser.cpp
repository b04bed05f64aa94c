// What lies in the dresser of the character's house.
#include "Data/Models/shelter_model.h"
#include "Server/Inventory/lockers.h"
#include "Server/areas.h"

namespace {

Refusal move(turn& now, Refusal (*way)(Value&, const Value&, locker&)) {
    Value shelter = shelter_model::state(now.profile);
    locker place{shelter["stash"],
                 shelter_model::capacity(now.profile),
                 shelter["revision"].whole(),
                 [&now](const Value& item) { return shelter_model::storable(now.profile, item); },
                 "shelter_changed",
                 "shelter_stash_full",
                 "shelter_not_storable"};
    if (!shelter_model::inside(now.profile) || place.cells == 0)
        return "shelter_dresser_required";
    if (const Refusal refusal = way(now.profile, now.payload, place))
        return refusal;
    shelter.set("stash", place.items);
    shelter.set("revision", place.revision);
    now.profile.set("shelter", shelter);
    return nullptr;
}

Refusal put(turn& now) {
    return move(now, lockers::put);
}

Refusal take(turn& now) {
    return move(now, lockers::take);
}

}

Commands dresser_commands() {
    static const Command TABLE[] = {
        {"shelter_stash_put",
         put,
         {"shelter_dresser_required", "shelter_changed", "shelter_stash_full", "shelter_not_storable"}},
        {"shelter_stash_take", take, {"shelter_dresser_required", "shelter_changed", "inventory_full"}},
    };
    return TABLE;
}
