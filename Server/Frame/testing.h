// testing.h
// Arranging the world by hand, for tests and developers: a record with any of these.
//     "faults"  the rules of `faults.h`, in place of the earlier ones
//     "skip"    seconds by which time jumps forward
//     "player"  a character's name, with
//         "anew"  true for a character as on its first day
//         "set"   [[path, value]...] in its profile; null takes a key away
//         "give"  {item: count} for its backpack
//         "gang"  the name of his gang from now on, or its id in `Data/Server/gangs.json`; empty for none
//         "rank"  his rank there; without one he is its newest recruit
//         "admin_edit"  true while an administrator edits it: its player can do nothing meanwhile
//         "duel"  begins a fight against a stranger: {"way", "skill", "level"} as he wishes them (`Arena/sparring.h`)
// The profile must stay sound, or nothing of it changes.
#pragma once
#include "Server/Frame/call.h"
#include "Server/Frame/faults.h"
#include "Server/Frame/game.h"

answer arrange(game& all, faults& troubles, const Value& wishes);
