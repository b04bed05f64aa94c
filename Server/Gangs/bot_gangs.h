// bot_gangs.h
// The gangs of those whom the server plays (`Data/Server/gangs.json`): somebody holds the lands before any player
// could. One of them calls newcomers, promotes whoever does his share, and in the end its tired boss hands it over to
// him: so one who plays alone comes to lead a gang, too.
#pragma once
#include <string>
#include <string_view>

#include "Server/Frame/game.h"

namespace bot_gangs {

std::string id_in(std::string_view world, std::string_view gang);
// Makes those that aren't in the world yet.
void settle(game& all, std::string_view world);

// Whoever has lived long enough to be of use is called, unless he has a gang.
void turn_to(game& all, character& who);
// He has declined, and isn't called again so soon.
void hear_no(game& all, character& who);
// A member has done something for the tasks of the day: perhaps he rises.
void thank(game& all, Value& gang, std::string_view character, double now);
// Its people do their share of the tasks, hour by hour, and earn what they pay their tax from.
void work(Value& gang, double now);
// A new day: one of them has brought something for all.
void bring(Value& gang, double now);
// They talk about something that has happened. `what` is a key of their lines.
void remark(Value& gang, std::string_view what);

}
