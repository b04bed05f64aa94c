// worlds.h
// The list of worlds, the rules that hold in them, and the way in.
#pragma once
#include <string_view>

#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

namespace worlds {

// Where an account gets its first character.
std::string_view first();
int64_t capacity(const game& all, std::string_view world);
// The character of whoever asks, in the world that it entered last or, before any, in the first; null if it has none.
character* played(game& all, const call& request);
// The same for whoever has a seat there: null when he waits for one, or another login has taken it over.
character* seated(game& all, const call& request);
// What is said to him then.
answer lost_seat(game& all, const call& request);
// His profile, for a client that holds this revision of it; a refusal when he never had one that makes sense.
answer show(const character& who, std::string_view held);

// What a client that can't play on this server is told; status 200 for all others.
answer refuse_old_client(const call& request);

answer directory(game& all, const call& request);
// Lets in, queues, takes the player out of the queue, or notes that the rules were accepted.
answer choose(game& all, const call& request);

}
