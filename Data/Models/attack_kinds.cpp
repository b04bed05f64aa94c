#include "Data/Models/attack_kinds.h"

#include <algorithm>

#include "Data/Models/game_data.h"

namespace {

constexpr attack_kind ALL[] = {
    {.id = "bite", .blow = "dog_bite_0"},
    {.id = "pounce", .warning = "dog_growl_0", .blow = "dog_bite_0", .crouches = true},
    {.id = "claw", .blow = "melee_0"},
    {.id = "slam", .blow = "melee_0"},
    {.id = "bullet", .shoots = true, .glint = {1, 0.9f, 0.6f}, .light = rgb(0xffd494)},
    {.id = "energy", .shoots = true, .glint = {0.6f, 0.85f, 1}, .light = rgb(0x64bbff)},
    {.id = "self_destruct"},
};

}

std::span<const attack_kind> attack_kinds::all() {
    return ALL;
}

const attack_kind& attack_kinds::of(std::string_view id) {
    static constexpr attack_kind OTHER;
    const auto* found = std::ranges::find(ALL, id, &attack_kind::id);
    return found == std::end(ALL) ? OTHER : *found;
}

const attack_kind& attack_kinds::of_enemy(std::string_view enemy) {
    const Value& behaviors = game_data::parsed("enemy_behaviors.json");
    return of(behaviors["archetypes"][behaviors["enemies"][enemy].view()]["kind"].view());
}
