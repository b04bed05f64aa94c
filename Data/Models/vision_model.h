// vision_model.h
// Worn night-vision goggles ("nvg") and flashlights ("flashlight"), and the record `vision` that says which are on.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace vision_model {

// The first unbroken device of the kind that is worn; null when there is none.
Value equipped(const Value& profile, std::string_view kind);
// The rules of that device: `battery_seconds`, `range_m`, `cone_degrees`.
Value spec(const Value& profile, std::string_view kind);
// Switched on and charged.
bool active(const Value& profile, std::string_view kind);
bool valid(const Value& profile);

}
