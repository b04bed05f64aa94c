// retro_population.cpp
#include "Systems/Retro/retro_population.h"

RetroPopulation::RetroPopulation(RetroPlace& place) : _place(place) {}

void RetroPopulation::populate() {}
