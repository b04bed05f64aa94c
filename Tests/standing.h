// standing.h
// For tests: where a character stands to talk to somebody.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

// [[path, value]...] for a profile that shall stand before him; empty for somebody who has no place in the field.
Value standing_before(std::string_view npc);
