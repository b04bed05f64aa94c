// bot_gangs.h
// The gangs of those whom the server plays (`Data/Server/gangs.json`): somebody holds the lands before any player
// could, and one gang calls newcomers.
#pragma once
#include <string>
#include <string_view>

#include "Server/Frame/game.h"

namespace bot_gangs {

std::string id_in(std::string_view world, std::string_view gang);
// Makes those that aren't in the world yet.
void settle(game& all, std::string_view world);

}
