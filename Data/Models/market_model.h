// market_model.h
// The market between players: what a lot costs, where it is listed, and what people of the Sector find a thing worth.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace market_model {

// The most for a whole lot, and the worst state in which a thing is taken.
constexpr int64_t MOST_TOTAL = 999999999;
constexpr double LEAST_CONDITION = 25;

// How many lots one may have on sale at once.
int64_t slots(const Value& profile, double now);
// Days until the rest of a lot goes back.
bool is_term(const Value& days);
bool fit(const Value& item);
// The highest price of one piece for so many of them.
int64_t most_price(int64_t count);
// For putting up a lot of that price; it never comes back.
int64_t fee(int64_t total);

// What a buyer pays for so many pieces, and the least that he can spend. Old lots have no price for one (`unit_price`
// is 0) and go only whole.
int64_t total(const Value& lot, int64_t count);
int64_t least(const Value& lot);

// Where a kind of item is listed: cartridges are found among weapons.
std::string category(const Value& definition);

// What people without a client ask for one of a kind, as good as new, and what they give at most for one of this very
// item; 0 when they don't trade in it. They ask more than any merchant pays, give less than any merchant or the making
// of it costs, and never give what they would ask: nobody grows rich by carrying things to and fro.
int64_t asked(std::string_view item_id);
int64_t given(const Value& item);

}
