// shelter_model.h
// The player's own shelter (`shelter` of the profile): its level, its furniture, and what each spot offers.
#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace shelter_model {

// The two spots for profession benches.
constexpr std::array<const char*, 2> BENCH_SLOTS = {"bench_a", "bench_b"};

const Value& rules();
const Value& slots();
const Value& slot(std::string_view id);
const Value& piece(std::string_view id);

Value state(const Value& profile);
bool unlocked(const Value& profile);
bool inside(const Value& profile);
int64_t level(const Value& profile);
Value level_row(int64_t number);
Value next_level(const Value& profile);
// The item that stands in the slot; empty when none does.
std::string placed(const Value& profile, std::string_view slot_id);
// How many items the dresser holds.
int64_t capacity(const Value& profile);
// Whether the dresser takes a thing that the player carries: nothing worn, parked, virtual, protected or built in.
bool storable(const Value& profile, const Value& item);

int64_t tier(std::string_view item_id);
// Where the item belongs: a slot's id, "bench", or nowhere.
std::string item_piece(std::string_view item_id);
bool fits(std::string_view item_id, std::string_view slot_id);
// What the player carries that would improve the slot, best first.
Value candidates(const Value& profile, std::string_view slot_id);
// What the slot offers to one who looks at it: `action`, the caption `name`, and for some `item` or `profession`.
Value offer(const Value& profile, std::string_view slot_id);
Value paintings(const Value& profile);

// Carried and in the dresser.
int64_t count_material(const Value& profile, std::string_view item_id);
// Whether it neither stands anywhere, nor is carried or on its way to him.
bool lacks(const Value& profile, const Value& item_id);
bool can_pay(const Value& profile, const Value& cost, int64_t rubles);

// The level of the bench in the shelter, and of the one that can be used where the character stands.
int64_t bench_level(const Value& profile, std::string_view profession_id);
int64_t bench_here(const Value& profile, std::string_view profession_id);
Value bench_row(int64_t number);
Value bench_cost(std::string_view profession_id, int64_t number);

// Free repairs: `left` of `limit`, and in how many seconds the next one comes (`next_in`).
Value repairs(const Value& profile, double now);

}
