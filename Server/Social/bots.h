// bots.h
// People whom the server plays, so that nobody is alone. They are characters like all others, only without an account:
// whoever asks one for something asks as he would ask a player, and they answer by the same actions.
//
// Who they are, where they go and what they say stands in `Data/Server/people.json`.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Server/Frame/game.h"

namespace bots {

bool is_one(std::string_view character);
std::string id_in(std::string_view world, std::string_view person);
// The ids of all in a world.
std::vector<std::string> everybody(std::string_view world);
// His row of the definitions; null for players.
Value person(std::string_view character);
// Where one has to go in the place where he is; empty where nobody knows.
std::string direction(const character& who);
// What words of others mean to them: rows with `is` and `words`, the first that fits counts.
const Value& occasions();
// What they call out beside a player in the field: lists of lines by occasion.
const Value& shouts();
// What they say to each other in the chat: lists of lines, each with who says it.
const Value& talks();
// Switches his lamp on or off.
void light(Value& profile, bool shines, double now);
// Makes those who aren't in the world yet; or in any world where players have been, after a start with new people.
void settle(game& all, std::string_view world);
void settle(game& all);
// The ids of those who have PVP on.
std::vector<std::string> robbers(std::string_view world);
// Before anything happens to a player: whoever goes with him or is after him is up to the present.
void go_on(game& all, const character& who);
// Whoever sees a player before him puts out his lamp; if he is looked at from near by, he stops and turns to him.
void heed(game& all, const character& player);
// Those who are on a map by now, standing where they should; without those who are busy with a player.
std::vector<character*> on(game& all, std::string_view world, std::string_view map);

}
