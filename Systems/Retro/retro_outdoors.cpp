// retro_outdoors.cpp
#include "Systems/Retro/retro_outdoors.h"

std::shared_ptr<Environment> RetroOutdoors::make_environment() {
    auto made = std::make_shared<Environment>();
    made->background = _place.palette.fog;
    made->ambient = _place.palette.ambient;
    made->ambient_energy = _place.palette.ambient_energy;
    made->fog = _place.palette.fog;
    made->fog_density = _place.palette.fog_density;
    return made;
}

Task<> RetroOutdoors::add_biome_props() {
    co_return;
}
