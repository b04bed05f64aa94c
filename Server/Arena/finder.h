// finder.h
// For who plays alone: whoever looks for company against a great boss is joined by others who do and, one after the
// other, by people whom the server plays. When all are there and have said yes, they are taken to its lair, and
// whoever came from elsewhere may go back there for a while.
//
// The bosses stand in `Data/Server/arena.json`. Who gathers is known for as long as the server runs; the way back lies
// in the area "finder" of a character's state.
#pragma once
#include <string_view>

#include "Server/Social/social.h"

namespace finder {

// Who has gathered so far, and everybody's way back.
void go_on(game& all);
// The part of the snapshot.
Value shown(game& all, const character& who);
// Whether all have come together, and he is asked if he comes.
bool is_called(game& all, std::string_view character);
// Somebody goes without a word.
void part(game& all, std::string_view character);
// An answer to the question whether he comes; null where that was asked, else the code of the refusal.
const char* answer(game& all, const character& who, std::string_view gathering, bool comes);

}
