// gangs.h
// The gang channel: one snapshot of the player's gang and all territories, and the actions that change it.
#pragma once
#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

namespace gangs {

answer show(game& all, const call& request);
answer act(game& all, const call& request);

}
