// retro_fences.h
// Fences, marks on the ground, and the look of burned places.
#pragma once
#include "Systems/Retro/retro_kit.h"

class RetroFences : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    Task<> build();
    // What a finish becomes in a burned place; none for roofs.
    Finish charred(const Finish& finish);
};
