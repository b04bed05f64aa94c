// icon_cells.h
// The cells of an icon sheet by what they show, counted row by row.
#pragma once
#include <map>
#include <string_view>

using icon_cells = std::map<std::string_view, int>;

inline int cell_of(const icon_cells& cells, std::string_view id, int otherwise = 0) {
    const auto found = cells.find(id);
    return found == cells.end() ? otherwise : found->second;
}
