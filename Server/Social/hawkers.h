// hawkers.h
// What the server's own people do on the market, so that nobody sells into the void: they offer what merchants don't
// have, and buy what costs no more than it is worth to them (`market_model`).
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Server/Frame/game.h"

namespace hawkers {

// Something that one of them might sell; null where nothing has a price.
Value ware();
// Every hour they bring new lots in place of those that have gone.
void offer(game& all);
// When one of them will take a player's lot at that price; 0 for never.
double wants_at(const Value& thing, int64_t unit_price, double now);
// Somebody's name.
std::string buyer(game& all, std::string_view world);

}
