// field_fight.h
// Whether the record of a fight in the field (`field` of an encounter) is sound: bodies, their places, danger zones.
#pragma once
#include "Platform/Core/value.h"

namespace field_fight {

// `enemy` is the encounter's, as `adventure_model::enemy` gives it.
bool valid(const Value& profile, const Value& encounter, const Value& enemy);

}
