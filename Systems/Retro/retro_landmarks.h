// retro_landmarks.h
// Big pieces seen from afar: water towers, wheels, radars, rockets.
#pragma once
#include "Systems/Retro/retro_kit.h"

class RetroLandmarks : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // False for a kind that is none.
    bool plan(RetroMeshBatch& batch, const Rect& ground, const Value& item);
};
