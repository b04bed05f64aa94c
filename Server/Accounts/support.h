// support.h
// Letters to the support staff, and what they answer.
#pragma once
#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

namespace support {

answer show(game& all, const call& request);
answer write(game& all, const call& request);

}
