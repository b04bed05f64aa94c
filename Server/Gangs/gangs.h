// gangs.h
// The gang channel: one snapshot of the player's gang and all territories, and the actions that change it.
#pragma once
#include <string_view>

#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

namespace gangs {

answer show(game& all, const call& request);
answer act(game& all, const call& request);

// Writes `gang` of a character's profile anew, so that a new look, level or rank reaches every member.
void renew(game& all, const character& who, Value& profile);
// Asks a character to join; the gang is written down by the caller.
void call(game& all, Value& gang, std::string_view character, std::string_view by);
// Whether somebody with this mark of residents stands within reach: "gang_vault", "gang_registrar".
bool stands_before(const Value& profile, std::string_view mark);
// Out of his gang, whichever it is: he begins anew, or is gone for good.
void part(game& all, std::string_view character);

// For tests: puts him into a gang that is told by its name or by its id in the definitions, at once. False when there
// is no such gang or rank.
bool enlist(game& all, const character& who, std::string_view gang, std::string_view rank);

}
