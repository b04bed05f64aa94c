// arena_price.h
// Buys a thing for tokens; it says how many, or that the player has it.
#pragma once
#include <functional>

#include "Systems/UI/soft_controls.h"

class arena_price : public soft_button {
public:
    arena_price(int64_t price, std::function<void()> buy);
    void show(bool can_buy, bool owned = false);

private:
    const int64_t _price;
};
