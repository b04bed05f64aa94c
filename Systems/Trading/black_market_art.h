// black_market_art.h
// The pictures of the black market: its goods, the currencies, and the frames by rarity. Tiers go from 0 to 3.
#pragma once
#include <memory>
#include <string_view>

#include "Platform/Picture/picture.h"

class market_frame;

namespace black_market_art {

Picture product(std::string_view key);
// "ruble", "zps", "black_market", "wallet", "map", "premium", "kit0" to "kit2"; others get the market's own.
Picture icon(std::string_view key);
Colour rarity_color(int tier);
// Without the empty ground around it.
Picture price_plank();
std::shared_ptr<market_frame> frame(int tier, double padding = 16);

}
