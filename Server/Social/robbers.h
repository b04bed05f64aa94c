// robbers.h
// Some of the people whom the server plays have PVP on, and go for players in the woods who have it on, too. Everybody
// else is safe from them.
#pragma once
#include "Server/Frame/game.h"

namespace robbers {

// Before anything happens to a player: whoever is after him has done by then what he would have.
void go_on(game& all, const character& who);

}
