#include "Data/Models/world_coordinates.h"

#include <string_view>

#include "Platform/Core/format.h"
#include "Platform/Core/number.h"

namespace {

// Two bytes a letter.
constexpr std::string_view ALPHABET = "АБВГДЕЁЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ";
constexpr int64_t LETTERS = ALPHABET.size() / 2;
constexpr std::string_view NORTH = "С·";
// Rows north of the origin are named anew in each sector.
constexpr int64_t ROWS = 20;

// Points on a grid line belong to the square beyond it.
int64_t square(double place, double lower, double upper) {
    const double least = std::floor(lower / world_coordinates::STEP + 1e-7);
    const double most = std::ceil(upper / world_coordinates::STEP) - 1;
    return cut(std::max(least, std::min(std::floor(place / world_coordinates::STEP + 1e-7), most)));
}

}

std::string world_coordinates::row_name(int64_t row) {
    if (row < 0)
        return std::string(NORTH) + row_name(modulo(row, ROWS));
    std::string name;
    for (int64_t rest = row + 1; rest > 0; rest /= LETTERS) {
        rest--;
        name.insert(0, ALPHABET.substr(static_cast<size_t>(rest % LETTERS) * 2, 2));
    }
    return name;
}

world_coordinates::Square world_coordinates::cell(Point point, Point bounds, Point lower) {
    return {square(point.x, lower.x, bounds.x), square(point.y, lower.y, bounds.y)};
}

std::string world_coordinates::caption(Point point, Point bounds, Point lower) {
    const Square at = cell(point, bounds, lower);
    return worded("%s-%d", row_name(at.row), at.column + 1);
}
