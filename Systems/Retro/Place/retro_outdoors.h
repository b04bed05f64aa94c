// retro_outdoors.h
// The sky over an outdoor place, its weather, and what its nature strews about.
#pragma once
#include "Systems/Retro/Place/retro_kit.h"
#include "Systems/Retro/Place/retro_skies.h"

class RetroOutdoors : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // Beside the frames, before the rest.
    Task<> read_sky();
    std::shared_ptr<Environment> make_environment();
    Task<> add_biome_props();
    // For `lighting`, at a time of the world.
    void show_sky(const SkyPlan& plan, double now);
    // Called by the field in every frame of a discharge, and once more with an empty one when it ends.
    void set_discharge(const DischargeState& charge);

private:
    std::string _horizon() const;

    Finish _sky;
};
