#include "Systems/UI/dialogue_art.h"

#include <cmath>

#include "Systems/UI/icon_cells.h"

Picture dialogue_art::icon(std::string_view key) {
    static const icon_cells CELLS = {{"quests", 0}, {"dialogue", 1}, {"trade", 2},  {"exit", 3}, {"repair", 4},
                                     {"bank", 5},   {"kennel", 6},   {"casino", 7}, {"map", 8}};
    const Picture sheet = Picture::load("Data/Art/UI/Atmosphere/actions.png");
    const int index = cell_of(CELLS, key);
    const double side = std::floor(sheet.size().x / 3);
    return sheet.part({side * (index % 3), side * (index / 3), side, side});
}
