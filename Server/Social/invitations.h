// invitations.h
// One player asks another to join him: for a group, a duel or a trade. The other has two minutes to answer.
//
// Whoever adds a kind gives it a row in `invitations.cpp`, lets its request call `ask` and its answers `take` and
// `decline`.
#pragma once
#include <cstdint>
#include <string_view>

#include "Server/Frame/game.h"

namespace invitations {

// Why nobody can ask this character for anything just now, as a code that the client has a text for; null when one can.
// `who` asks.
const char* hindrance(game& all, const character& who, std::string_view other);
// What keeps a character busy, as the same code; null when nothing does.
const char* occupation(const Value& profile);
// Asks him, unless there is a hindrance. `about` is what the kind itself needs to know later.
const char* ask(game& all, const character& who, std::string_view other, std::string_view kind,
                std::string_view about = {});
// Whoever has asked is told that the other one has heard of it. `id` tells one question from the next.
void confirm(game& all, const character& who, std::string_view other, std::string_view id);
// One that was made to this character and still holds: `asking` and `about`; null for all others.
Value find(game& all, const character& who, std::string_view kind, std::string_view id);
// The same, and it is gone then.
Value take(game& all, const character& who, std::string_view kind, std::string_view id);

// No: whoever has asked is told so, and can't ask the same again before it would have ended.
const char* decline(game& all, const character& who, std::string_view kind, std::string_view id);

// The same for what isn't asked by an invitation: he asked for it in vain, and for so long he can't ask again.
void refuse(game& all, std::string_view asking, std::string_view asked, std::string_view kind, double seconds);
bool was_refused(game& all, std::string_view asking, std::string_view asked, std::string_view kind);

// The part of the snapshot: a list for each kind.
void show(game& all, const character& who, Value& snapshot);
// How many stand there.
int64_t waiting(const Value& snapshot);
// Those that have ended; whoever waits for an answer is told that there is none.
void clear_out(game& all);

}
