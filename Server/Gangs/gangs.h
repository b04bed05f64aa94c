// gangs.h
// The gang channel: one snapshot of the player's gang and all territories, and the actions that change it.
#pragma once
#include <string_view>

#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

namespace gangs {

answer show(game& all, const call& request);
answer act(game& all, const call& request);

// Before a profile leaves: what its character has done for his gang is counted, he pays what he owes, and `gang` is
// written anew, so that a new look, level or rank reaches every member. `run` is what the server keeps of his field.
void renew(game& all, const character& who, Value& profile, const field_run& run);
// The same actions by those whom the server plays; what refuses them is nobody's news.
void perform(game& all, character& who, std::string_view action, const Value& payload);
// Only the last of it.
void mark(game& all, std::string_view character, Value& profile);
void pay_debt(Value& gang, std::string_view character, Value& profile);
// His gang owns another look of its hall.
void add_look(game& all, std::string_view character, std::string_view look);
// A notice for all its players.
void tell(game& all, const Value& gang, std::string_view kind, std::string_view text);
// A notice for one of them, and a letter: notices pass, and he must hear of it whenever he comes back.
void inform(game& all, const Value& gang, std::string_view character, std::string_view text);
// Whether nobody is left who could lead it or let others in: of a gang of players only people of the server.
bool is_deserted(const Value& gang);
// It is gone, and its flags are nobody's.
void dissolve(game& all, const Value& gang);
// Asks a character to join; the gang is written down by the caller.
void call(game& all, Value& gang, std::string_view character, std::string_view by);
// Whether somebody with this mark of residents stands within reach: "gang_vault", "gang_registrar".
bool stands_before(const Value& profile, std::string_view mark);
// Out of his gang, whichever it is: he begins anew, or is gone for good. The gang's log keeps this line of it.
void part(game& all, std::string_view character, std::string_view line = {});

// For tests: puts him into a gang that is told by its name or by its id in the definitions, at once. False when there
// is no such gang or rank.
bool enlist(game& all, const character& who, std::string_view gang, std::string_view rank);

}
