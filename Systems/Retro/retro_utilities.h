// retro_utilities.h
// Radio towers with their relay, cabinets, boats and piers.
#pragma once
#include "Systems/Retro/retro_kit.h"

class RetroUtilities : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // False for a kind that is none.
    bool plan(RetroMeshBatch& batch, const Rect& ground, const Value& item);
    // Called by the field four times a second.
    void set_relay_state(const Value& state);
};
