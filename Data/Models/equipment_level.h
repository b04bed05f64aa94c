// equipment_level.h
// The gear rating that the equipment pages show.
#pragma once
#include <cstdint>

#include "Platform/Core/value.h"

namespace equipment_level {

int64_t average(const Value& profile);

}
