// check_definitions
// Tells every fault of the definitions, one a line: file, place, what is wrong. A picture that they name and that
// nobody makes is one, too. With `--forms` it only compares the files with their forms, as every whole build does.
// With `--looks` it lists instead what buildings and rooms are built like, since their names decide it.
#include <cstdio>

#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/told_by_names.h"
#include "Tools/Definitions/definition_check.h"

namespace {

void list_looks() {
    for (const Entry& map : geometry::scenes()["maps"].entries())
        for (const Entry& room : map.value["rooms"].entries()) {
            const std::string place = std::string(map.name()) + "/" + std::string(room.name());
            const bool rural = told_by_names::rural(room.value["environment"].view());
            for (const Value& piece : room.value["retro_build"].items())
                if (piece["kind"] == Value("building")) {
                    const std::string name = piece["name"].text();
                    std::printf(
                        "%s: %s → %s%s\n", place.c_str(), name.c_str(),
                        told_by_names::building(name, static_cast<int>(piece["floors"].whole(1)), rural).c_str(),
                        told_by_names::in_ruins(name) ? " in ruins" : "");
                }
            if (room.name() != "yard")
                std::printf("%s: %s → furnished as %s\n", place.c_str(), room.value["name"].text().c_str(),
                            told_by_names::room_style(geometry::joined(geometry::scenes(), room.value)).c_str());
        }
}

}

int main(int count, char** arguments) {
    game_data::leave_packs_alone();
    if (count > 1 && std::string_view(arguments[1]) == "--looks") {
        list_looks();
        return 0;
    }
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
