// attack_kinds.h
// How an enemy strikes: `kind` of its row in enemy_behaviors.json, `attack_kind` of its body in the field. What each
// kind looks and sounds like stands here alone; the check of the definitions knows the same kinds.
#pragma once
#include <span>
#include <string_view>

#include "Platform/Core/colour.h"

struct attack_kind {
    std::string_view id;
    // A bullet or a ray that flies from afar; else he must come close.
    bool shoots = false;
    // The sound that warns of it, and that of the blow itself; a shot without one sounds like its weapon.
    std::string_view warning = "notice", blow = {};
    // The glint in the eyes or at the muzzle before it, and the light of the shot.
    Colour glint = {1, 0.45f, 0.25f}, light = {};
    // He ducks before it.
    bool crouches = false;
};

namespace attack_kinds {

std::span<const attack_kind> all();
// Never fails: what isn't known strikes like a fist, without a sound of its own.
const attack_kind& of(std::string_view id);
// How this kind of enemy usually strikes.
const attack_kind& of_enemy(std::string_view enemy);

}
