// retro_scatter.cpp
#include "Systems/Retro/retro_scatter.h"

Task<> RetroScatter::scatter() {
    co_return;
}

void RetroScatter::add_bushes() {}

void RetroScatter::rubble(const Rect&, double) {}

void RetroScatter::add_forage() {}

void RetroScatter::add_anomaly_exit() {}

void RetroScatter::update_forage(const Value&) {}

void RetroScatter::dim_heaps(const Colour&) {}
