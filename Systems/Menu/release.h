// release.h
// What the running program calls itself. The version is that of the patch level in use, else of the newest entry
// in the list of changes.
#pragma once
#include <string>

namespace release {

constexpr const char* NAME = "Сектор Твердын";

const std::string& version();

}
