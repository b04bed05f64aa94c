// content.h
// Definitions that players get without a new client: the pack in `content/` of the data folder.
#pragma once
#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

namespace content {

// Whether the client must fetch the published pack before it can play here.
bool is_outdated(const game& all, const call& request);

}
