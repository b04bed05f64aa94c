// check_definitions [pictures]
// Tells every fault of the definitions, one a line: file, place, what is wrong. With "pictures", the pictures that they
// name and that nobody has drawn yet.
#include <cstdio>
#include <cstring>

#include "Tools/Definitions/definition_check.h"

int main(int count, char** arguments) {
    if (count > 1 && std::strcmp(arguments[1], "pictures") == 0) {
        for (const std::string& path : definition_check::missing_pictures())
            std::printf("%s\n", path.c_str());
        return 0;
    }
    const Faults faults = definition_check::faults();
    for (const Fault& fault : faults)
        std::printf("%s\n", fault.line().c_str());
    std::printf(faults.empty() ? "The definitions are sound.\n" : "%zu faults.\n", faults.size());
    return faults.empty() ? 0 : 1;
}
