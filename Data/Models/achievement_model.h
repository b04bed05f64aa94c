// achievement_model.h
// The achievement cards (`achievements` of the profile): progress on each, and where its picture is.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace achievement_model {

// A part of a picture; the region in shares of the picture's width and height, 0 to 1.
struct Art {
    std::string path;
    Rect region;
};

const Value& data();
const Value& card(std::string_view id);
bool earned(const Value& profile, std::string_view id);
// Every figure that a card may ask for, by name.
Value values(const Value& profile);
// How far the card's figure has come, at most what the card requires.
double progress(const Value& profile, const Value& card);
bool valid(const Value& profile);
Art art(const Value& card);

}
