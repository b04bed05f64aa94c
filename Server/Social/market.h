// market.h
// Lots that players put up for each other. Things leave the seller's backpack when he lists them; what is sold, bought
// or left over travels by mail, and money goes from account to account.
//
// The server's own people trade there, too: who buys and offers what stands in `hawkers.h`.
#pragma once
#include <cstdint>
#include <string_view>

#include "Server/Frame/game.h"

namespace market {

// What nobody bought in time goes back, and the server's people have done their business by now. Whoever looks at the
// market calls it, and `tidy` does for those who are away.
void go_on(game& all);

// Puts a thing up, for one who has given it away already. `wanted_at`: when somebody will buy it; 0 for never.
void list(game& all, std::string_view seller, std::string_view world, const Value& item, int64_t unit_price,
          double expires, double wanted_at);

}
