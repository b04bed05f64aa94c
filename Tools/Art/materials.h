// materials.h
// What brushes may read: files of the repository and of the installed packages, by path from any of their folders.
// Everything read is noted, so that a picture is made anew when something that went into it changes.
#pragma once
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/value.h"

// Why a file can't be made, for the artist who wrote its recipe.
struct Fault : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Materials {
public:
    // Where files are looked for, in this order. Set once, before the first is read.
    static void set_folders(std::vector<std::string> folders);
    // Size and time of change of a file by its full path; empty when it is gone.
    static std::string stamp(const std::string& file);

    // Both are kept for the next who asks, and live as long as the program.
    const std::string& text(std::string_view path);
    const Value& json(std::string_view path);

    // Full paths of all that was read.
    const std::set<std::string>& read() const { return _read; }

private:
    std::set<std::string> _read;
};
