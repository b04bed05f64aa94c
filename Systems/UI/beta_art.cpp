#include "Systems/UI/beta_art.h"

#include <algorithm>
#include <cmath>

#include "Systems/UI/icon_cells.h"

namespace {

const icon_cells EQUIPMENT = {
    {"head", 0},
    {"face", 1},
    {"chest", 2},
    {"legs", 3},
    {"feet", 4},
    {"hands", 5},
    {"armor", 6},
    {"backpack", 7},
    {"melee", 10},
    {"primary_weapon", 8},
    {"grenade", 11},
    {"secondary_weapon", 9},
    {"damage_physical", 10},
    {"device_1", 12},
    {"device_2", 12},
    {"transport", 13},
    {"pet", 14},
    {"health", 15},
    {"stamina", 16},
    {"hunger", 17},
    {"thirst", 18},
    {"radiation", 19},
    {"damage_radiation", 19},
};
const icon_cells NAVIGATION = {
    {"character", 0},     {"stats", 1},        {"talents", 1},       {"map", 2},   {"quests", 3}, {"craft", 4},
    {"phone", 5},         {"chat", 6},         {"auction", 7},       {"mail", 8},  {"menu", 9},   {"settings", 11},
    {"encyclopedia", 10}, {"statistics", 12},  {"inventory", 13},    {"loot", 13}, {"walk", 14},  {"footstep", 14},
    {"reputation", 15},   {"battle_pass", 16}, {"achievements", 17},
};

// Where the rows of a sheet end, in shares of its height: they differ.
constexpr double EQUIPMENT_ROWS[] = {0, 0.265, 0.491, 0.728, 1};
constexpr double NAVIGATION_ROWS[] = {0, 330.0 / 887, 584.0 / 887, 1};

// A square around the middle of the cell, as large for each, so that all icons are drawn alike.
template <size_t Edges>
Picture cell(const Picture& sheet, int index, int columns, const double (&rows)[Edges]) {
    const Size size = sheet.size();
    double side = size.x / columns;
    for (size_t i = 1; i < Edges; i++)
        side = std::min(side, std::floor(size.y * (rows[i] - rows[i - 1])));
    const int row = index / columns;
    const Point middle{size.x * (index % columns + 0.5) / columns, size.y * (rows[row] + rows[row + 1]) / 2};
    return sheet.part({std::round(middle.x - side / 2), std::round(middle.y - side / 2), side, side});
}

}

bool beta_art::has(std::string_view id) {
    return EQUIPMENT.contains(id) || NAVIGATION.contains(id);
}

Picture beta_art::icon(std::string_view id) {
    if (EQUIPMENT.contains(id))
        return cell(Picture::load("Data/Art/UI/Atmosphere/equipment_icons.png"), EQUIPMENT.at(id), 5, EQUIPMENT_ROWS);
    return cell(Picture::load("Data/Art/UI/Atmosphere/navigation.png"), cell_of(NAVIGATION, id), 6, NAVIGATION_ROWS);
}

Picture beta_art::button(bool selected) {
    return Picture::load(selected ? "Data/Art/UI/Atmosphere/selected.png" : "Data/Art/UI/Atmosphere/button.png");
}
