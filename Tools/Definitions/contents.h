// contents.h
// What a table holds: a file of definitions by its name, any other that the game ships with by its whole path. Null
// when it is missing or no JSON.
#pragma once
#include <string_view>

#include "Data/Models/game_data.h"
#include "Platform/Core/json.h"
#include "Platform/Files/packaged.h"

inline Value contents(std::string_view file) {
    return file.starts_with("Data/") ? json::read(packaged::text(file)).value_or(Value()) : game_data::parsed(file);
}
