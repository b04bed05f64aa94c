// check_definitions
// Tells every fault of the definitions, one a line: file, place, what is wrong. A picture that they name and that
// nobody makes is one, too.
#include <cstdio>

#include "Data/Models/game_data.h"
#include "Tools/Definitions/definition_check.h"

int main() {
    game_data::leave_packs_alone();
    const Faults faults = definition_check::faults();
    for (const Fault& fault : faults)
        std::printf("%s\n", fault.line().c_str());
    const std::vector<std::string> missing = definition_check::missing_pictures();
    for (const std::string& path : missing)
        std::printf("%s: nobody makes it; Tools/Art/Recipes is the place\n", path.c_str());
    const size_t count = faults.size() + missing.size();
    std::printf(count == 0 ? "The definitions are sound.\n" : "%zu faults.\n", count);
    return count == 0 ? 0 : 1;
}
