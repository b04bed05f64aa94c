// brush.h
// A brush makes one kind of file, whole, from a row of a table in `Recipes/`. Each stands in `Brushes/` and announces
// itself there; what only one of them needs may stand in a folder of its name, what several share stands in this one.
#pragma once
#include <source_location>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"
#include "Platform/Picture/image.h"
#include "Tools/Art/materials.h"

struct Brush {
    // Both throw `Fault` where the row can't be made.
    using Make = std::string (*)(const Value& row, Materials& materials);
    using Paint = Image (*)(const Value& row, Materials& materials);

    Brush(std::string_view name, Make make, std::source_location stands = std::source_location::current());
    Brush(std::string_view name, Paint paint, std::source_location stands = std::source_location::current());
};

// The name of the file in `Brushes/` that a brush stands in; empty when there is none of that name.
std::string source_of(std::string_view brush);

// The content of a file: a picture is written as its ending asks, ".png" or ".svg" (of squares, so that it stays hard).
std::string make(std::string_view brush, std::string_view path, const Value& row, Materials& materials);
// The picture of a row that names its brush itself, as parts of other pictures do.
Image paint(const Value& row, Materials& materials);
