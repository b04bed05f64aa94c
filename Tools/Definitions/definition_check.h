// definition_check.h
// Reads the whole set of definitions and tells everything that is wrong with it. One unknown id there makes the client
// reject a whole profile, so this runs with the tests.
#pragma once
#include <string>
#include <vector>

#include "Tools/Definitions/faults.h"

namespace definition_check {

Faults faults();
// Pictures that definitions name and that aren't there yet. The game does without them.
std::vector<std::string> missing_pictures();

}
