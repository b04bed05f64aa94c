// strangers.h
// Those whom one meets only in the arena (`Data/Server/arena.json`): opponents for whoever finds nobody, and people on
// the ladder, where they fight each other day and night. No world knows them as characters.
#pragma once
#include <string>
#include <string_view>

#include "Server/Arena/duels.h"

namespace strangers {

size_t count();
// One of them, of that level and in what one can have by then. He fights in a way of his own, unless one is named.
duels::Fighter make(size_t place, int64_t level, double skill, std::string_view way, double now);

// What one can have there by that level; the same person gets the same. Empty for nothing.
std::string_view lent(std::string_view who, std::string_view slot, int64_t level);

struct Standing {
    std::string name;
    int64_t rating;
};
// As they stand by now, the best first.
std::vector<Standing> ladder(double now);

}
