// retro_fences.h
// Fences, marks on the ground, and the look of burned places.
#pragma once
#include "Systems/Retro/retro_place.h"

class RetroFences {
public:
    explicit RetroFences(RetroPlace& place) : _place(place) {}

    Task<> build();
    // What a finish becomes in a burned place; none for roofs.
    Finish charred(const Finish& finish);

private:
    RetroPlace& _place;
};
