// retro_scatter.h
// Whatever lies and grows about: grass and trees at large, bushes, rubble, things to gather.
#pragma once
#include "Systems/Retro/retro_place.h"

class RetroScatter {
public:
    explicit RetroScatter(RetroPlace& place) : _place(place) {}

    // Trees and grass over the room and around it.
    Task<> scatter();
    void add_bushes();
    void rubble(const Rect& ground, double shrink = 1);
    void add_forage();
    void add_anomaly_exit();
    // Called by the field four times a second.
    void update_forage(const Value& profile);
    void dim_heaps(const Colour& light);

private:
    RetroPlace& _place;
};
