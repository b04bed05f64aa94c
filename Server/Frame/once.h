// once.h
// Commands with a `request_id`: a repeat of one that was carried out does nothing and gives the first result.
#pragma once
#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

// The function's answer, without what is the same for every answer of its address: that belongs to the present.
answer once(game& all, const call& request, answer (*run)(game& all, const call& request));
// Nobody repeats a command after a day, or once he has given thousands of others.
void forget_old_commands(game& all);
