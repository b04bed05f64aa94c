// told_by_names.h
// What places are built like, told by words in the names that players read: «лавка» has shelves and a counter. Whoever
// gives a thing another name sees with `check_definitions --looks` what it has become.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace told_by_names {

// Of a building: "house", "townhouse", "barn", "church", "shop" or "public"; the latter two are "village_…" in the
// country.
std::string building(std::string_view title, int floors, bool rural);
// Whether people call it a home: its rooms are built like one.
bool is_house(std::string_view title);
bool in_ruins(std::string_view name);
// How a room is furnished: "home", "office", "clinic", "shop", "workshop" or "barracks".
std::string room_style(const Value& room);

// Places with houses of logs and dirt roads.
bool rural(std::string_view environment);

}
