// faults.h
// What is wrong with the definitions: the file, the place in it, and a few words for whoever wrote it.
#pragma once
#include <string>
#include <vector>

struct Fault {
    std::string file;
    // Keys from the top, rows by their id: "items/pm/ammo".
    std::string path;
    std::string what;

    std::string line() const { return file + ": " + path + ": " + what; }
};

using Faults = std::vector<Fault>;
