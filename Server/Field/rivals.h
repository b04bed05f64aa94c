// rivals.h
// Fights between players: who may hurt whom, and what a hit takes.
//
// Whatever lets players fight asks `may_hurt`, and each reason for it is a line there: both want it (PVP is on), or the
// place is open to all, as the gangs' lands are. What holds everywhere stands before those lines: nobody is hurt in a
// place of peace, by his own group, or from another room. A duel has a room and people of its own and needs no leave;
// its hits are `hit`, too, and so are those of a fight for land.
#pragma once
#include "Data/Models/strike_model.h"
#include "Platform/Core/value.h"
#include "Server/Field/moment.h"
#include "Server/Frame/game.h"

namespace rivals {

// After a hit both sides are so long in a fight with players: nobody switches PVP off or slips out of the world.
constexpr double FIGHTS = 120;

// Whether players never hurt each other there.
bool is_peaceful(std::string_view map, std::string_view room);
// Whether he may hurt anybody where he is: in a crowd that answers for all at once.
bool may_hurt_people(const Value& one);
// Whether one may hurt the other where both are, by their present profiles.
bool may_hurt(game& all, const Value& one, const Value& other);

// Whether another player has shot at him in the last seconds, be it that he hasn't felt it yet. He stays in the fight
// for much longer, but his things may change hands when nobody shoots.
bool is_shot_at(const character& who, double now);

// What somebody loses by a hit of another's weapon (an item, or {"definition_id": "unarmed"}): his armour and his
// resistances hold for each kind of damage, «Натиск» of the one adds to it, «Стойкость» of the other takes from it.
strike_model::Hit hit(const Value& attacker, const Value& weapon, const Value& victim, const strike_model::Luck& luck);

// Somebody of those around has been met by his shot or blow. He feels it when he is next asked for.
void strike(field_moment& moment, const character& other, const Value& weapon, Random& chance, double at);
// What has been thrown goes off near others.
void blast(field_moment& moment, const Value& thrown, Random& chance);
// He loses so much by a hit of `news.h`.
void suffer(field_moment& moment, const Value& hit, int64_t damage);

}
