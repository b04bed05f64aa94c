// retro_lighting.h
// Day and night: street lamps, lit windows, and how sky and weather light the place.
#pragma once
#include "Systems/Retro/retro_place.h"

class RetroLighting {
public:
    explicit RetroLighting(RetroPlace& place) : _place(place) {}

    void add_street_lamps();
    // Darkness from 0 to 1. Called by the field four times a second.
    void set(double darkness, const WeatherState& weather);

private:
    RetroPlace& _place;
};
