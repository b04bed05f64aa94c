// brush.h
// A brush makes one kind of file, whole, from a row of a table in `Recipes/`. Each stands in a file of its own in
// `Brushes/` and announces itself there; what several of them share stands in this folder.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"
#include "Tools/Art/materials.h"

struct Brush {
    // The content of the file, by the row that describes it. Throws `Fault` where the row can't be made.
    using Make = std::string (*)(const Value& row, Materials& materials);

    // `source` is the file that the brush stands in: when it changes, all that the brush made is made anew.
    Brush(std::string_view name, Make make, std::string_view source);

    std::string name;
    Make make;
    std::string source;

    // Null for a name that no brush has.
    static const Brush* named(std::string_view name);
};
