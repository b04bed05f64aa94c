// Commands of a fight: the trigger, the magazine, the weapon in hand, grenades and medicine.
#include <algorithm>

#include "Data/Models/checks.h"
#include "Data/Models/field_loadout.h"
#include "Platform/Core/number.h"
#include "Server/Field/weapons.h"
#include "Server/Inventory/consuming.h"
#include "Server/areas.h"

namespace {

constexpr std::array<std::string_view, 5> SLOTS = {"primary_weapon", "secondary_weapon", "melee", "grenade", "unarmed"};
constexpr double WEAKEST = 0.15;

// He can only be brought to the sick room any more.
bool has_fallen(const Value& profile) {
    return profile["adventure"]["encounter"]["phase"].view() == "defeat";
}

Refusal cordon_fire(turn& now) {
    const Value& payload = now.payload;
    const bool held = payload["held"].boolean();
    if (!payload["held"].is_boolean() || (payload.has("direction") && !payload["direction"].is_whole(0, 7)) ||
        (held && !payload["aim"].is_number()))
        return "invalid_payload";
    if (!field::lives(now.profile))
        return "cordon_resync";
    if (payload.has("direction"))
        now.field.set("direction", payload["direction"]);
    if (payload["aim"].is_number())
        now.field.set("aim", wrapped(payload["aim"].real()));
    weapons::pull(now.field, {held, payload["ads"].boolean()}, now.seen);
    return nullptr;
}

Refusal cordon_reload(turn& now) {
    weapons::reload(now.field);
    return nullptr;
}

// Whoever has reached for the wrong one reaches for another at once, and begins anew.
Refusal cordon_weapon(turn& now) {
    const Value& slot = now.payload["slot"];
    if (!checks::is_one_of(slot, SLOTS))
        return "invalid_payload";
    return weapons::draw(now.field, slot.view()) ? nullptr : "item_not_equipped";
}

Refusal cordon_throw(turn& now) {
    const Value& payload = now.payload;
    const Value cordon = now.field.cordon();
    if (!payload["seq"].is_whole() || !payload["angle"].is_number() || !payload["power"].is_number(0, 1))
        return "invalid_payload";
    if (has_fallen(now.profile))
        return "not_available";
    // One that has left already, asked for again.
    if (payload["seq"].whole() != cordon["throw_seq"].whole() + 1)
        return nullptr;
    if (cordon["weapon"]["family"].view() != "grenade" || !now.profile["equipment"]["grenade"].is_record())
        return "item_not_equipped";
    if (weapons::is_drawing(now.field))
        return "weapon_switching";
    if (cordon["projectiles"].size() >= static_cast<size_t>(field_loadout::rules()["throwing"]["max_active"].whole()))
        return "slow_down";
    weapons::throw_grenade(now.field, payload["angle"].real(), std::max(WEAKEST, payload["power"].real()));
    return nullptr;
}

Refusal cordon_medicine(turn& now) {
    if (has_fallen(now.profile))
        return "not_available";
    const Value medicine = field_loadout::medicine(now.profile);
    if (medicine.empty())
        return "medicine_missing";
    const Refusal refused = consume(now, medicine);
    // Whoever reaches for it too early keeps it and runs on: a refusal would stop him where he is.
    const std::string_view why = refused ? refused : "";
    return why == "nothing_gained" || why == "already_full" ? nullptr : refused;
}

}

Commands arms_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {"cordon_fire", cordon_fire, {"invalid_payload", "cordon_resync"}, anything},
        {"cordon_reload", cordon_reload, {}, anything},
        {"cordon_weapon", cordon_weapon, {"invalid_payload", "item_not_equipped"}, anything},
        {"cordon_throw",
         cordon_throw,
         {"invalid_payload", "not_available", "item_not_equipped", "weapon_switching", "slow_down"},
         anything},
        {"cordon_medicine",
         cordon_medicine,
         {"not_available", "medicine_missing", "medicine_cooldown", "level_required", "not_consumable"},
         anything},
    };
    return TABLE;
}
