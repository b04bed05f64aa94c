// known_parameters.h
// A value for a parameter that its shader doesn't have would change nothing, and nobody would know why.
#pragma once
#include <set>
#include <string>
#include <string_view>

// Tells of such a name once. The shader is named as below `Data/Shaders`.
void expect_parameter(std::string_view shader, std::string_view name);
// For tests: all that was told so far, as "Space/retro_tear: accnt".
std::set<std::string> unknown_parameters();
