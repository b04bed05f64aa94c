// definition_check.h
// Reads the whole set of definitions and tells everything that is wrong with it. One unknown id there makes the client
// reject a whole profile, so this runs with the tests.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Tools/Definitions/faults.h"

namespace definition_check {

Faults faults();
// The quick half of it, for every build: files that differ from their forms.
Faults form_faults();
// Keys that one record of a file has twice: only the last value counts, and nobody would know. The text is sound JSON.
Faults written_twice(const std::string& file, std::string_view json);
// Pictures that definitions name, icons of items among them, and that neither the repository holds nor the build makes.
std::vector<std::string> missing_pictures();

}
