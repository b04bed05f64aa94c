// flags.h
// Whose flag flies over a territory, and what becomes of it. A flag as it is kept:
//
//     owner             the gang that holds it; empty for nobody's
//     hold, attack      per cent, as they were `at` that moment; and whose `attack` it is: `attacker`
//     there             who stands under it, by character: `gang`, empty for whoever stands there in vain; whether he
//                       is `kept_off` by the holders' guards; and `until` when that is known
//     shield_until, fortified_until
//     alarmed           whether the holders have been told
//
// First the hold falls, then the attack grows, and whoever reaches a hundred holds the flag. That follows from who is
// there and from the clock: nothing is written but in the moments when something changes, so it makes no difference how
// often anybody asks.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace flags {

// How it is at a moment up to which nothing changes: for the client, and to go on from.
Value at(const Value& flag, double now);
// "free", "held", "shield", "quiet", "attack" or "contested".
std::string_view state(const Value& flag, double now);
// The gang whose people bring the flag down just now; empty when nobody does.
std::string attacker(const Value& flag, double now);
// When something changes next by itself; infinite for a flag that is left alone.
double next_change(const Value& flag, double now);
Value held_by(std::string_view gang, double now);
// The gang that has won it by this moment; empty for none.
std::string winner(const Value& flag);
void hand_over(Value& flag, std::string_view gang, double now);
// A gang is no more: nobody pulls at the flag for it.
void forget(Value& flag, std::string_view gang);

}
