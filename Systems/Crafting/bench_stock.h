// bench_stock.h
// What a work bench is for, one tab for each kind of work, and what the player has for it.
#pragma once
#include <string>
#include <vector>

#include "Platform/Core/value.h"

namespace bench_stock {

struct Tab {
    const char* id;
    // Empty for improving, which each bench calls by its own word.
    const char* caption;
    // As `bench_model` knows it, and the command that does it.
    const char* mode;
    const char* action;
    const char* button;
    // What to put on the bench, and what is said when there is nothing.
    const char* prompt;
    const char* nothing;
    const char* failure;
};

std::vector<const Tab*> tabs(std::string_view profession);

// Things as `item_grid` takes them, with their `mark`: facets, steps or the level of a recipe. A recipe stands as its
// product, with its id in `recipe`.
Value entries(const Value& profile, std::string_view profession, const Tab& tab);
// Below each of them.
std::string caption(const Tab& tab, const Value& entry);

}
