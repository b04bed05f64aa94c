#include "Systems/Combat/environment_art.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/area_progress.h"
#include "Data/Models/points.h"
#include "Data/Models/terrain_model.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/world_geometry.h"

namespace {

constexpr const char* SWAMP = "Data/Art/Environment/topi_battle.png";
constexpr const char* BURNED = "Data/Art/Encounters/burned_encounter.png";

struct Land {
    std::string_view terrain;
    const char* picture;
};
constexpr Land LANDS[] = {{"forest", "Data/Art/Encounters/forest_encounter.png"},
                          {"road", "Data/Art/Encounters/road_encounter.png"},
                          {"ground", "Data/Art/Encounters/road_encounter.png"},
                          {"field", "Data/Art/Environment/sunflower_battle.png"},
                          {"swamp", SWAMP}};

// Shares of the map that are seen around the place.
constexpr Size SEEN{0.36, 0.28};

Picture piece_of_map(const Value& map, Point center) {
    const Picture whole = Picture::load(map["texture"].view());
    const Value& region = map["texture_region"];
    Rect bounds{{}, whole.size()};
    if (region.size() == 4)
        bounds = {region[0].real() * whole.size().x, region[1].real() * whole.size().y,
                  region[2].real() * whole.size().x, region[3].real() * whole.size().y};
    const auto from = [](double middle, double seen) { return std::clamp(middle - seen / 2, 0.0, 1 - seen); };
    return whole.part({bounds.x + from(center.x, SEEN.x) * bounds.width,
                       bounds.y + from(center.y, SEEN.y) * bounds.height, SEEN.x * bounds.width,
                       SEEN.y * bounds.height});
}

}

Picture environment_art::texture(const Value& profile) {
    const std::string site = profile["adventure"]["encounter"]["site"].text(), map = site.substr(0, site.find('/'));
    if (travel_model::map_definition(map)["biome"].view() == "swamp")
        return Picture::load(SWAMP);
    if (map.starts_with("burned"))
        return Picture::load(BURNED);
    const Value place = area_progress::definition(site);
    std::string terrain = place["terrain_type"].text();
    if (terrain.empty() && map == "world")
        terrain = terrain_model::at(to_point(profile["travel"]["position"]))["terrain_type"].text("ground");
    const auto* land = std::ranges::find(LANDS, terrain, &Land::terrain);
    if (land != std::end(LANDS))
        return Picture::load(land->picture);
    const Value& known = adventure_model::world()["maps"][map];
    if (known.is_null() || !place["center"].is_list())
        return Picture::load(adventure_model::enemy(profile)["background"].text());
    const Point center = to_point(place["center"]);
    if (const Value& sector = world_geometry::sector_at(center); map == "world" && !sector.is_null())
        return piece_of_map(sector, center - to_point(sector["origin"]));
    return piece_of_map(known, center);
}
