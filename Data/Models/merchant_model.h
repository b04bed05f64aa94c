// merchant_model.h
// Merchants: what each one sells and takes, and at what price. The server decides every trade.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Data/Models/checks.h"
#include "Platform/Core/value.h"

namespace merchant_model {

// The most that a player can hold.
constexpr int64_t MAX_RUBLES = checks::MOST_MONEY;

Value definition(std::string_view merchant_id);
Value offer(std::string_view merchant_id, std::string_view item_id);
// Whether merchants take the item without having it on their list.
bool buyback_item(std::string_view item_id);
// The row under which the merchant takes the item; empty when he doesn't.
Value sale_offer(std::string_view merchant_id, std::string_view item_id);
// Seconds until a limited item is in stock again; `elapsed` since the profile came.
double purchase_remaining(const Value& profile, std::string_view merchant_id, std::string_view item_id,
                          double elapsed = 0);
// Whether the item may be sold to players at all.
bool retail_item(std::string_view item_id);
// How many pieces one purchase brings: cartridges come by the box.
int64_t pack(std::string_view merchant_id, std::string_view item_id);

// Why the server refuses a purchase of so many packs, or the sale of so many pieces of this very item; null when it
// doesn't. `elapsed` since the profile came.
const char* purchase_refusal(const Value& profile, std::string_view merchant_id, std::string_view item_id,
                             int64_t count = 1, double elapsed = 0);
const char* sale_refusal(const Value& profile, std::string_view merchant_id, const Value& item, int64_t count = 1);
// What the character carries and wears without them.
Value after_sale(const Value& profile, const Value& item, int64_t count);
std::string error_message(std::string_view code);

int64_t purchase_price(const Value& profile, std::string_view merchant_id, std::string_view item_id);
// What a merchant gives for one perfect unit, at a reputation rank.
double quoted_price(std::string_view merchant_id, std::string_view item_id, int64_t rank = 0);
// What the player gets for one unit of this very item, worn or half empty as it is.
int64_t sale_price(std::string_view merchant_id, const Value& item, const Value& profile = {});

// Over all merchants, for whoever is dearest to them: what one unit of this very item brings at most, and what one of a
// kind costs at least; infinite where nobody sells it.
int64_t highest_sale(const Value& item);
double cheapest_purchase(std::string_view item_id);
// What the materials of one cost that somebody makes himself.
double material_cost(std::string_view item_id);

}
