// brush.h
// A brush makes one kind of file, whole, from a row of a table in `Recipes/`. Each stands in `Brushes/` and announces
// itself there; what several of them share stands in this folder.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"
#include "Platform/Picture/image.h"
#include "Tools/Art/materials.h"

struct Brush {
    // Both throw `Fault` where the row can't be made.
    using Make = std::string (*)(const Value& row, Materials& materials);
    using Paint = Image (*)(const Value& row, Materials& materials);

    Brush(std::string_view name, Make make);
    Brush(std::string_view name, Paint paint);
};

// The content of a file: a picture is written as its ending asks, ".png" or ".svg" (of squares, so that it stays hard).
std::string make(std::string_view brush, std::string_view path, const Value& row, Materials& materials);
// The picture of a row that names its brush itself, as parts of other pictures do.
Image paint(const Value& row, Materials& materials);
