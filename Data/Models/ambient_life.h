// ambient_life.h
// People who sit around the fires of the field: their clothes and their talk, which the world time alone decides.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace ambient_life {

// `ambient_life.json`
const Value& data();
// The outfit as worn equipment, for the figure that wears it.
Value outfit(std::string_view id);
// What a level of graphics shows: `bubbles`.
Value quality(int level);

// All that the people of a camp may talk about.
Value exchanges(const Value& camp);
// Who speaks now: `seat` and `text`; null while nobody does. `pool` saves working out the exchanges each time.
Value line_at(const Value& camp, double time, const Value& pool = {});

}
