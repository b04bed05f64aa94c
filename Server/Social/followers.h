// followers.h
// People whom the server plays, in the group of a player: they go where he goes, by doors and roads, and fight beside
// him. They keep out of his sight's way, bandage themselves, and say what they see.
//
// They live as the players do, with a run of their own in the field, but nothing of it is kept: whenever somebody of
// the group is asked for, they have done by then what they would have.
#pragma once
#include "Server/Frame/game.h"

namespace followers {

// Before anything happens to a player: those of his group are up to the present.
void go_on(game& all, const character& who);
// Whether he is with a player just now, and not where his day would have him.
bool is_out(const character& who, double now);

}
