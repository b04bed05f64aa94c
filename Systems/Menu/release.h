// release.h
// What the running program calls itself. The version is that of the newest entry in the list of changes, until a patch
// brings its own.
#pragma once
#include <string>

namespace release {

constexpr const char* NAME = "Сектор Твердын";

const std::string& version();
void set_version(std::string version);

}
