// error_messages.h
// What the player reads when the server refuses something: one function for each kind of request, since the same code
// means different things to them.
#pragma once
#include <string>
#include <string_view>

namespace error_messages {

// account_messages.cpp
std::string registration(std::string_view code);
std::string account(std::string_view code);
std::string servers(std::string_view code);

// world_messages.cpp
std::string travel(std::string_view code);
std::string adventure(std::string_view code);
std::string workshop(std::string_view code);
std::string inventory(std::string_view code);
std::string rename(std::string_view code);

// social_messages.cpp
std::string social(std::string_view code);
std::string gang(std::string_view code);

}
