// retro_bounds.h
// The edge of a place: its gates with the lanes before them, its fences, and the unseen walls.
#pragma once
#include "Systems/Retro/retro_kit.h"

class RetroBounds : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // Ground that stays free before every gate.
    std::vector<Rect> lanes() const;
    Task<> build();
    // Four unseen walls around a rectangle; sets the surface to "bounds".
    void add_walls(const Rect& around, double height);
};
