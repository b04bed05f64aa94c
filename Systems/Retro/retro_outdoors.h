// retro_outdoors.h
// The sky over an outdoor place, its weather, and what its nature strews about.
#pragma once
#include "Systems/Retro/retro_place.h"

class RetroOutdoors {
public:
    explicit RetroOutdoors(RetroPlace& place) : _place(place) {}

    std::shared_ptr<Environment> make_environment();
    Task<> add_biome_props();

private:
    RetroPlace& _place;
};
