// retro_interior.h
// Rooms under a roof: floor, walls, ceiling, furniture and lamps.
#pragma once
#include "Systems/Retro/retro_place.h"

class RetroInterior {
public:
    explicit RetroInterior(RetroPlace& place) : _place(place) {}

    Task<> build();
    // By how much the room is drawn smaller than life.
    static double scale(const Value& scenes, const Value& room);

private:
    RetroPlace& _place;
};
