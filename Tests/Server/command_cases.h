// command_cases.h
// Commands tried one after the other, each by a character as on its first day. What is written as text is JSON, and
// "@bread" in it means the id of the character's own bread.
#pragma once
#include <span>

struct CommandCase {
    const char* stage;
    const char* action;
    const char* payload;
    // How the character stands beforehand: [[path, value]...] in its profile, and {item: count} in its backpack.
    const char* set;
    const char* give;
    // Either why the command is refused, or what then stands at a place of the profile.
    const char* refused;
    const char* path = "";
    const char* expected = "";
};

void try_commands(std::span<const CommandCase> cases);
