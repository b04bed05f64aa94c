// retro_lighting.cpp
#include "Systems/Retro/retro_lighting.h"

void RetroLighting::add_street_lamps() {}

void RetroLighting::set(double, const WeatherState&) {}
