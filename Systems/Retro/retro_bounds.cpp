// retro_bounds.cpp
#include "Systems/Retro/retro_bounds.h"

std::vector<Rect> RetroBounds::lanes() const {
    return {};
}

Task<> RetroBounds::build() {
    co_return;
}

void RetroBounds::add_walls(const Rect&, double) {}
