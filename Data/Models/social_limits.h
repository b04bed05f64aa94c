// social_limits.h
// How much people may write, hand over and be at once. The client lets nobody ask for more, the server refuses it.
#pragma once
#include <cstddef>
#include <cstdint>

namespace social_limits {

// Characters of a private message and of a line in the chat; of a line in the gang's chat or its announcement; of what
// a part of the gang's vault is called.
constexpr size_t LETTER = 800, LINE = 400, GANG_LINE = 300, CELL_NAME = 16;
// Of a message to the support, and of a password.
constexpr size_t SUPPORT = 4000, PASSWORD = 128;
// What each gives in a trade.
constexpr size_t TRADED_STACKS = 10;
constexpr int64_t TRADED_RUBLES = 999999;
// People in a group, he himself included.
constexpr size_t GROUP = 5;
// Rows of the market or the mail in one answer.
constexpr int64_t PAGE = 30;

}
