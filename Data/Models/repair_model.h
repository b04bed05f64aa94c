// repair_model.h
// Repairs for money by people who know how (`remote_repair` of the profile keeps the last receipt).
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace repair_model {

const Value& rules();
bool valid(const Value& profile);
// What an item counts as worth when its repair is priced.
int64_t value(std::string_view item_id);
// The price before any discount; 0 when there is nothing to repair.
int64_t quote(const Value& item);
// Who near the player repairs this item, or anything at all when `item` is null; empty when nobody does.
std::string provider(const Value& profile, const Value& item = {});
bool available(const Value& profile, const Value& item = {});
// The price that this player pays here.
int64_t provider_quote(const Value& profile, const Value& item);

}
