// camp_model.h
// Campfires on the world map (`camps` of the profile's `workshop`). The server tends them; this only reads
// the record that `workshop_model::camp` finds.
#pragma once
#include <array>
#include <cstdint>
#include <string_view>

#include "Platform/Core/value.h"

namespace camp_model {

// What may be put on a fire.
inline constexpr std::array<std::string_view, 3> POTS = {"mess_tin", "saucepan", "frying_pan"};
inline constexpr std::array<std::string_view, 2> VESSELS = {"dirty_water", "canteen_dirty"};
inline constexpr std::array<std::string_view, 2> MEATS = {"raw_pork", "raw_game"};

// Whether its fire burns and will go on after `now`.
bool burning(const Value& camp, double now);
// Whole seconds, rounded up, until the fire goes out, catches, or the unlit camp is cleared away.
int64_t seconds_left(const Value& camp, double now);
// How far the lighting has come, 0 to 1.
double kindled(const Value& camp, double now);

// What lies in its slots: branches, meat with stews, and containers of water.
int64_t fuel(const Value& camp);
int64_t food(const Value& camp);
int64_t water(const Value& camp);

// The most that fits into each slot.
constexpr int64_t MOST = 20;
// Why a command of the workshop can't be carried out at this fire, as its refusal has it; null when it can. `item` is
// the thing that the command names, if it names one.
const char* objection(const Value& profile, const Value& camp, std::string_view action, std::string_view item,
                      double now);

}
