// retro_interior.h
// Rooms under a roof: floor, walls, ceiling, furniture and lamps.
#pragma once
#include "Systems/Retro/retro_kit.h"

class RetroInterior : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    Task<> build();
    // By how much the room is drawn smaller than life.
    static double scale(const Value& scenes, const Value& room);
};
