// presence.h
// Signs of life from clients that say nothing else.
#pragma once
#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

namespace presence {

// {"mode": "heartbeat"} while a client runs, "closed" when it ends.
answer hear(game& all, const call& request);
// A phone asks how the journey of a player goes who has put the game away.
answer poll_journey(game& all, const call& request);
// After a start: whoever was in a fight with players stands there still, whether his client asks for him or not.
void settle(game& all);

}
