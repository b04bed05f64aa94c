// news.h
// What others do to a character while he isn't asked for: rows that wait in his own run, and are felt before anything
// else happens to him. Made by whoever did it, as it was in that moment.
#pragma once
#include <string_view>

#include "Server/Field/moment.h"

namespace news {

// An enemy that he shares with others has hit him where they believed him to be.
Value blow(const enemy& one, double hits, Point there, double at);
// A player's weapon has hit him.
Value hit(const Value& attacker, int64_t damage, double at);
// A player's grenade goes off; how much of the damage reaches him, he finds out himself.
Value blast(const Value& attacker, int64_t damage, const Value& thrown);

// Somebody has fallen by his hand, and left a cross.
Value cross(const Value& cross);

// His companions have killed what he fought himself, until he fell: it is his kill, too, and its body keeps his loot
// while it lies there.
Value kill(const field_run& there, const enemy& one);

// All of it, in the order in which it came.
void take(field_moment& moment);

}
