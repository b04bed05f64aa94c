// pet_model.h
// The companions (`pets` of the profile): which are owned, which one comes along, what the kennel asks for one.
#pragma once
#include <cstdint>
#include <string_view>

#include "Platform/Core/value.h"

namespace pet_model {

const Value& rules();
Value state(const Value& profile);
const Value& definition(std::string_view id);
// The definition of the pet that accompanies the character; empty when none does.
Value active(const Value& profile);
// Whether the character is free to deal with pets: alive, not travelling, not fighting.
bool available(const Value& profile);
bool kennel_available(const Value& profile, std::string_view npc);
int64_t purchase_price(const Value& profile, std::string_view id);
bool valid(const Value& profile);

}
