// arena.h
// The arena: who looks for a fight is matched with somebody of his strength, or with a stranger whom the server plays,
// and a win is worth tokens. From level 100 on it counts for a rating.
//
// Of each character the area "arena" of his state holds
//     wins, losses, kills, deaths, rating, peak
//     day        Moscow's; with it `first_win` (that day's was paid) and `met`: {opponent: fights} begin anew
//     skill      of the strangers whom he meets: it follows his wins, so that he wins every second fight
#pragma once
#include "Server/Arena/duels.h"

namespace arena {

// Matches whoever looks for a fight, and brings all fights up to the present.
void go_on(game& all);
// The part of the snapshot.
Value shown(game& all, const character& who);
// What a match tells of him.
Value card(game& all, const character& who);
// Whether he has been found, for a fight or a great boss, and is asked if he comes.
bool is_called(game& all, std::string_view character);
// Somebody is no more: nobody waits for him, neither here nor before a great boss.
void part(game& all, std::string_view character);
// Somebody who has just fought a player looks for others in vain: he learns for how long.
void tell_of_fight(game& all, const character& who);
// How good those are whom the server lets him meet: from 0 to 1.
double skill_against(const character& who);
// A fight has just ended: both get what is theirs.
void settle(game& all, const duels::Duel& fight);
// A fight against a stranger, at once: for tests. `wishes` has any of `way`, `skill` and `level`.
bool begin(game& all, character& who, const Value& wishes);

}
