// retro_bounds.cpp
#include "Systems/Retro/retro_bounds.h"

std::vector<Rect> RetroBounds::lanes() const {
    return {};
}

Task<> RetroBounds::build() {
    co_return;
}

void RetroBounds::add_walls(const Rect& around, double height) {
    _kit.surface = "bounds";
    _kit.solid({around.x - 1, around.y - 1, around.width + 2, 1}, height);
    _kit.solid({around.x - 1, around.bottom(), around.width + 2, 1}, height);
    _kit.solid({around.x - 1, around.y, 1, around.height}, height);
    _kit.solid({around.right(), around.y, 1, around.height}, height);
}
