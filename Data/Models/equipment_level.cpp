#include "Data/Models/equipment_level.h"

#include <array>
#include <string_view>

#include "Data/Models/item_catalog.h"
#include "Platform/Core/number.h"

int64_t equipment_level::average(const Value& profile) {
    static constexpr std::array<std::string_view, 12> RATED = {
        "head",  "face",    "chest", "legs", "feet", "hands", "backpack", "armor", "primary_weapon", "secondary_weapon",
        "melee", "device_1"};
    double sum = 0;
    for (const std::string_view slot : RATED)
        sum += item_catalog::definition_of(profile["equipment"][slot])["item_level"].real();
    return cut(std::floor(sum / RATED.size()));
}
