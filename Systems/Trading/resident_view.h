// resident_view.h
// Who lives in a region, for the pages that show him.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace resident_view {

// The region, with `npc` as its `resident`: the one who lives there, or somebody who only trades there.
Value presentation(const Value& region, std::string_view npc);

}
