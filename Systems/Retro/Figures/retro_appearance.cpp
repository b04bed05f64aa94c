#include "Systems/Retro/Figures/retro_appearance.h"

#include "Systems/Retro/Place/retro_population.h"

namespace {

// Of the picture's height.
constexpr double BUST = 0.55;

}

std::string retro_appearance::key_of(const Value&, std::string_view) {
    return std::string(RetroPopulation::default_wear());
}

RetroActor::Look retro_appearance::look(const Value&, std::string_view) {
    return {};
}

bool retro_appearance::is_composed(std::string_view) {
    return true;
}

Picture retro_appearance::look_front(const Value& equipment, bool bust) {
    const RetroSheet sheet = RetroActor::sheet(key_of(equipment) + "_walk");
    if (!sheet)
        return {};
    Rect cell = sheet.cell(0, 0);
    if (bust)
        cell.height = std::round(cell.height * BUST);
    return sheet.picture.part(cell);
}
