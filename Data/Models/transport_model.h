// transport_model.h
// Vehicles and fuel: a vehicle's rules, what the worn one holds, how it is drawn, and what the cans carry.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace transport_model {

// `transport.json`: the rules every vehicle starts from, and `vehicles`.
const Value& data();
// The rules of one vehicle item; anything else gets the common ones.
Value vehicle_rules(const Value& item);
// The rules of the worn vehicle.
Value rules(const Value& profile);
bool needs_fuel(const Value& rules);

// The worn vehicle as it lies in the inventory, with its fuel; null when none is worn.
Value vehicle(const Value& profile);
// Whether the character can drive over the world map now.
bool available(const Value& profile);
double fuel(const Value& profile);

// Litres in a fuel can; 0 for any other item.
double can_liters(const Value& item);
// Litres in all cans of the inventory.
double supply(const Value& profile);
// "Канистра с бензином · 7.5 л", or the item's own name.
std::string item_name(const Value& item);

// The vehicle key of an item definition; empty for what isn't a vehicle.
std::string sheet(std::string_view definition_id);
// What the first-person view draws around the driver.
std::string seat(std::string_view definition_id);
double height(std::string_view vehicle);
// Whether the rider is hidden inside.
bool closed(std::string_view vehicle);

}
