#include "Data/Models/equipment_art.h"

#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Platform/Core/format.h"

namespace {

std::string alias(std::string_view item) {
    return item_catalog::peek(item)["visual_alias"].text(item);
}

}

const Value& equipment_art::layout(std::string_view item) {
    const Value& layouts = game_data::parsed("equipment_visuals.json")["items"];
    return layouts.has(item) ? layouts[item] : layouts[alias(item)];
}

Rect equipment_art::region(const Value& source) {
    return to_rect(source);
}

std::string equipment_art::texture_path(std::string_view item) {
    const std::string own = layout(item)["texture_path"].text();
    return own.empty() ? worded("Data/Art/Equipment/%s.png", alias(item)) : own;
}
