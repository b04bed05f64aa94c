// field_fight.h
// The enemies around the character: who stands in his way, and whether the record of a fight in the field (`field` of
// an encounter) is sound.
#pragma once
#include "Data/Models/geometry.h"
#include "Platform/Core/value.h"

namespace field_fight {

// Of those around him, and of what comes down or up there.
inline constexpr size_t MOST_BODIES = 16, MOST_HAZARDS = 16;

// `enemy` is the encounter's, as `adventure_model::enemy` gives it. `previous` is the encounter that was checked
// before, or null.
bool valid(const Value& profile, const Value& encounter, const Value& enemy, const Value& previous);

// Whom a step of the character must not push into, in a fight and out of it. Client and server go by the same profile.
geometry::Obstacles bodies(const Value& profile);

}
