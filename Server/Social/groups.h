// groups.h
// Those who go together. Of the players who are there, whoever has been in a group for the longest leads it.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Server/Frame/game.h"

namespace groups {

// The ids of all in the character's group, as they came; nobody without a group, and a group of one is none.
std::vector<std::string> members(game& all, std::string_view character);
// Who leads them just now; null while no player is there.
character* leader(game& all, const std::vector<std::string>& members);
// They go together from now on.
void gather(game& all, const std::vector<std::string>& people);
// Somebody goes without a word.
void part(game& all, std::string_view character);
// The part of the snapshot: empty without a group.
Value shown(game& all, const character& who);

}
