// combat_presentation.h
// How a weapon looks at work: the colour of its shots and blasts, the way a blade swings.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace combat_presentation {

// `color` (rrggbb), `energy`, `chemical`, for arena gear also `pvp` and `item_id`, beside what the family's row holds.
Value spec(const Value& weapon);
// `style` of the swing and the `sprites` to look for.
Value melee_view(std::string_view item);

}
