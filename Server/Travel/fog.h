// fog.h
// What a character has seen of the world map: `explored` and `discovered_regions` of the travel record.
#pragma once
#include "Platform/Core/value.h"

namespace fog {

// Around the character, as far as he sees at that hour.
void clear_around(Value& profile, double now);
// All within an outline of world points: what a repaired tower covers.
void clear_area(Value& profile, const Value& polygon);
void clear_sector(Value& profile, const Value& sector);

}
