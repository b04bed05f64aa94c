// black_market_model.h
// The black market and the premium currency (`zps`, `premium_until` and `black_market` of the profile).
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace black_market_model {

const Value& data();
// `revision` and `last`, the receipt of the latest purchase or null.
Value state(const Value& profile);
// An offer's row, or nothing.
Value offer(std::string_view id);
// Why the player can't buy that, as the server's code; null when he can.
const char* purchase_refusal(const Value& profile, const Value& offer);
bool valid(const Value& profile);

}
