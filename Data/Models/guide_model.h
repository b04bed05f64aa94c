// guide_model.h
// Guides, who take the player for money to places where he has been before.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace guide_model {

// The trips of the guide on this map, cheapest first: rows of `map_id`, `name`, `level`, `price` and `why`
// ("level" or "money" where the player can't go, else empty).
Value offers(const Value& profile, std::string_view map_id);

}
