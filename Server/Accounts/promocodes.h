// promocodes.h
// Codes that give something once to each account (`Data/Server/promocodes.json`).
#pragma once
#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

namespace promocodes {

answer redeem(game& all, const call& request, character& who);
// What the account has redeemed, newest first.
Value used(game& all, int64_t account);

}
