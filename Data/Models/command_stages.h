// command_stages.h
// At which stage of the server each command of a character belongs: clients send it there, and only there it is taken.
#pragma once
#include <string_view>

namespace command_stages {

// "travel", "adventure", "workshop", "trade" or "inventory"; empty for what is no command.
std::string_view of(std::string_view command);

}
