// check_definitions
// Tells every fault of the definitions, one a line: file, place, what is wrong. A picture that they name and that
// nobody makes is one, too. With `--forms` it only compares the files with their forms, as every whole build does.
#include <cstdio>

#include "Data/Models/game_data.h"
#include "Tools/Definitions/definition_check.h"

int main(int count, char** arguments) {
    game_data::leave_packs_alone();
    const bool forms_only = count > 1 && std::string_view(arguments[1]) == "--forms";
    const Faults faults = forms_only ? definition_check::form_faults() : definition_check::faults();
    for (const Fault& fault : faults)
        std::printf("%s\n", fault.line().c_str());
    if (forms_only)
        return faults.empty() ? 0 : 1;
    const std::vector<std::string> missing = definition_check::missing_pictures();
    for (const std::string& path : missing)
        std::printf("%s: nobody makes it; Tools/Art/Recipes is the place\n", path.c_str());
    const size_t all = faults.size() + missing.size();
    std::printf(all == 0 ? "The definitions are sound.\n" : "%zu faults.\n", all);
    return all == 0 ? 0 : 1;
}
