// profile_news.h
// What a new profile brings that the player should hear of, worded for the toasts.
#pragma once
#include <string>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Interface/rich_text.h"

namespace profile_news {

inline constexpr Colour DONE = rgb(0x91d97a);
inline constexpr Colour OPEN = rgb(0xd0ad69);

struct Item {
    std::string title;
    std::vector<RichText::Piece> caption;
    // One sign: "✓", "+", "⌖", "★" or "!".
    std::string symbol;
    // Whose progress it tells, if any.
    std::string quest = {};
};

// In the order in which the player reads them. Nothing is new to somebody without a past.
std::vector<Item> between(const Value& before, const Value& after);
// Whether nothing is new but where the character is and how he feels: most profiles of the field are like that.
bool only_moved(const Value& before, const Value& after);
// A line for each kind of item that came out of the waiting list into the backpack.
std::vector<std::string> queued_delivery(const Value& before, const Value& after);

}
