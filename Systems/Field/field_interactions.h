// field_interactions.h
// What the character can use where he stands: doors and ways out, people, wells, places to search, the fallen.
//
// An object has `id`, `kind`, `name`, `point` and whatever its kind needs.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

class canvas;

namespace field_interactions {

// All within reach, the nearest first. `current` is the id of the one that was offered last: it stays in reach a little
// longer. `others` can be used, too, unless he fights.
Value nearby(const canvas& scene, const Value& profile, std::string_view current, const Value& others = {});
// The one to offer: the current one, unless another is clearly nearer. Null for none.
Value chosen(const canvas& scene, const Value& objects, std::string_view current);
// A way out of a fight; not while an enemy stands by.
bool leads_out(const Value& object);
bool is_enemy_near(const canvas& scene);
// The name of the picture on the button.
std::string_view icon(const Value& object, const canvas& scene);

}
