// recipes.h
// The tables in `Recipes/`: each names a brush, where its files go, and one row for each file.
//
//   [{"brush": "icon", "to": "Data/Art/Retro/icons/%s.png", "rows": {"crowbar": {…}, "spade": {…}}}]
//
// "%s" stands for the name of the row. A further row with the same path takes the place of the first. A row with
// "takes": 3 stands for three files, "…_0" to "…_2", each with its "take". What all rows of a table have in common can
// stand beside them, in "all".
#pragma once
#include <string>
#include <vector>

#include "Platform/Core/value.h"

struct Recipe {
    // Below the folder of made files: "Data/Art/…".
    std::string path;
    std::string brush;
    Value row;
};

// Those of one table. Throws `Fault` when it can't be read.
std::vector<Recipe> recipes_in(const std::string& table);
