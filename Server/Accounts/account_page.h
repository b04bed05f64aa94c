// account_page.h
// The account page: what it shows, and the actions that only the owner of the account may do.
#pragma once
#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

namespace account_page {

answer show(game& all, const call& request);
answer act(game& all, const call& request);
answer rename(game& all, const call& request);

// Resets and deletions whose hour has come.
void carry_out_due(game& all);

}
