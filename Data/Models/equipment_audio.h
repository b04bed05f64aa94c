// equipment_audio.h
// Which sounds tell that the character's gear has changed.
#pragma once
#include <string>
#include <vector>

#include "Platform/Core/value.h"

namespace equipment_audio {

// At most three.
std::vector<std::string> cues(const Value& before, const Value& after);

}
