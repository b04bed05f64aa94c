// The bank's lockers: one stash for all branches, larger with every tier.
#include "Data/Models/bank_model.h"

#include "Server/Inventory/lockers.h"
#include "Server/areas.h"

namespace {

void keep(turn& now, const char* what, const Value& value, int64_t revision) {
    Value bank = bank_model::state(now.profile);
    bank.set(what, value);
    bank.set("revision", revision);
    now.profile.set("bank", bank);
}

Refusal move(turn& now, Refusal (*way)(Value&, const Value&, locker&)) {
    if (!bank_model::available(now.profile, now.payload["npc_id"].view()))
        return "bank_unavailable";
    const Value bank = bank_model::state(now.profile);
    locker place{bank["items"],
                 bank_model::slots(now.profile),
                 bank["revision"].whole(),
                 [&now](const Value& item) { return bank_model::storable(now.profile, item); },
                 "bank_changed",
                 "bank_full",
                 "bank_equipped"};
    if (place.cells == 0)
        return "bank_locked";
    if (const Refusal refusal = way(now.profile, now.payload, place))
        return refusal;
    keep(now, "items", place.items, place.revision);
    return nullptr;
}

Refusal deposit(turn& now) {
    return move(now, lockers::put);
}

Refusal withdraw(turn& now) {
    return move(now, lockers::take);
}

Refusal upgrade(turn& now) {
    if (!bank_model::available(now.profile, now.payload["npc_id"].view()))
        return "bank_unavailable";
    const Value bank = bank_model::state(now.profile);
    const int64_t next = bank["level"].whole() + 1, revision = bank["revision"].whole();
    const Value tier = bank_model::rules()["tiers"][next - 1];
    if (!now.payload["revision"].is_whole(revision, revision))
        return "bank_changed";
    if (tier.is_null() || !now.payload["level"].is_whole(next, next))
        return "bank_level";
    const int64_t left = now.profile["rubles"].whole() - tier["price"].whole();
    if (left < 0)
        return "insufficient_funds";
    now.profile.set("rubles", left);
    keep(now, "level", next, revision + 1);
    return nullptr;
}

}

Commands bank_commands() {
    static const Command TABLE[] = {
        {"bank_deposit", deposit, {"bank_unavailable", "bank_locked", "bank_changed", "bank_full", "bank_equipped"}},
        {"bank_withdraw", withdraw, {"bank_unavailable", "bank_locked", "bank_changed", "inventory_full"}},
        {"bank_upgrade", upgrade, {"bank_unavailable", "bank_changed", "bank_level", "insufficient_funds"}},
    };
    return TABLE;
}
