// backpack.h
// Putting things into a profile's inventory and taking them out. Worn copies and chosen medicine always follow.
#pragma once
#include <cstdint>
#include <string_view>

#include "Platform/Core/value.h"

namespace backpack {

// Null for what isn't there.
Value find(const Value& profile, std::string_view instance);
// The slot where it is worn; empty for none.
std::string_view worn_in(const Value& profile, std::string_view instance);

// What is known of things by their instances, without those that he has no more.
Value still_carried(const Value& profile, Value known);

// So many new ones, in as many stacks as they need. What can't be given away is bound to the character.
Value fresh(const Value& profile, std::string_view definition, int64_t count);
// The same into the backpack, on stacks that have room first.
void add(Value& profile, std::string_view definition, int64_t count);
// The same for what the character has earned: without room it waits in `workshop.pending`.
void deliver(Value& profile, std::string_view definition, int64_t count);
// The same for what he has made himself: a merchant pays no more for it than the materials are worth to him.
void deliver_made(Value& profile, std::string_view definition, int64_t count);
// So heavy that even an empty bag doesn't hold it, a stove, say: he drags it home all the same, or it would wait for
// ever.
bool is_too_heavy(const Value& profile, int64_t grams);
// All of these things together, or none: false without room.
bool take_in(Value& profile, const Value& things);
// A thing of his comes back with its marks; without room it waits with them.
void give_back(Value& profile, const Value& item);
// Rubles, never more than a character can have; below 0 they are paid.
void earn(Value& profile, int64_t rubles);
// Hands out what waits, as far as there is room by now.
void deliver_pending(Value& profile, double now);
// An item that comes from elsewhere with its marks and its id.
void put(Value& profile, const Value& item);
// Of a kind that doesn't exist any more: it lies in this section of the profile until it does again.
constexpr std::string_view ASIDE = "aside";
void put_aside(Value& profile, const Value& item);
// The same into any list of things.
void stack(Value& items, const Value& item);
// The item as it is now, in place of the one with its id.
void replace(Value& profile, const Value& item);
// So many pieces of a stack; all of them take the item off, too.
void take(Value& profile, std::string_view instance, int64_t count);
// The same for a thing that goes to somebody else, as he will have it: with its marks, and an id of its own, since all
// characters begin with things of the same ids.
Value hand_out(Value& profile, std::string_view instance, int64_t count);
// So many of a kind, the plainest first and what is worn last. There must be as many. Gives the very pieces, for a work
// that may be called off.
Value pay(Value& profile, std::string_view definition, int64_t count);

}
