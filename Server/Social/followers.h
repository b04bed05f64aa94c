// followers.h
// People whom the server plays, in the group of a player: they go where he goes, by doors and roads, and fight beside
// him. They keep out of his sight's way, bandage themselves, and say what they see.
#pragma once
#include "Server/Frame/game.h"

namespace followers {

// Before anything happens to a player: those of his group are up to the present.
void go_on(game& all, const character& who);

}
