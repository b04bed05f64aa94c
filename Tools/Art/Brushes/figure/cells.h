// cells.h
// Where on the sheet of a figure its pictures lie.
#pragma once
#include <algorithm>

#include "Platform/Core/value.h"
#include "Platform/Picture/image.h"

// One for each side that it is drawn from.
constexpr int COLUMNS = 5;

// By the `key`, `tall` and `wide` of its row.
struct Cells {
    int wide, tall;
    int walk_rows;
    // Vehicles only stand, who sits at a fire stays there, and nobody fights those who live here.
    bool acts;
    // Whoever leans, rears up or lies down needs more room.
    int acting_wide, acting_tall;

    explicit Cells(const Value& row)
        : wide(static_cast<int>(row["wide"].whole(row["tall"].whole(64)))),
          tall(static_cast<int>(row["tall"].whole(64))),
          walk_rows(_is_of(row, "vehicle/")                      ? 1
                    : _is_of(row, "camp/")                       ? 4
                    : _is_of(row, "npc/") || _is_of(row, "wear") ? 3
                                                                 : 2),
          acts(!_is_of(row, "vehicle/") && !_is_of(row, "camp/") && !_is_of(row, "npc/")),
          acting_wide(acts ? std::max(wide, tall * 5 / 4) : wide),
          acting_tall(acts ? tall * 5 / 4 : 0) {}
    Area walking(int row, int column) const { return {column * wide, row * tall, wide, tall}; }
    Area acting(int row, int column) const {
        return {column * acting_wide, walk_rows * tall + row * acting_tall, acting_wide, acting_tall};
    }
    int width() const { return COLUMNS * acting_wide; }
    int height() const { return walk_rows * tall + 2 * acting_tall; }

private:
    static bool _is_of(const Value& row, std::string_view kind) { return row["key"].view().starts_with(kind); }
};
