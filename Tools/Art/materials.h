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
    // Digest of the content of a file, or of a part of it ("table.json#name/name"); empty when it is gone.
    static std::string stamp(const std::string& path);
    // Where it lies; empty when it is gone.
    static std::string place(const std::string& path);

    // Both are kept for the next who asks, and live as long as the program.
    const std::string& text(std::string_view path);
    const Value& json(std::string_view path);
    // One part of it, by its names joined with slashes: others may change without what is made of this one.
    Value part(std::string_view path, std::string_view names);

    // Paths of all that was read, as they were asked for.
    const std::set<std::string>& read() const { return _read; }

private:
    std::set<std::string> _read;
};
