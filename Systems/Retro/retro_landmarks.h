// retro_landmarks.h
// Big pieces seen from afar: water towers, wheels, radars, rockets.
#pragma once
#include "Systems/Retro/retro_place.h"

class RetroLandmarks {
public:
    explicit RetroLandmarks(RetroPlace& place) : _place(place) {}

    // False for a kind that is none.
    bool plan(RetroMeshBatch& batch, const Rect& ground, const Value& item);

private:
    RetroPlace& _place;
};
