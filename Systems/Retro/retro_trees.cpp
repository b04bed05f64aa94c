// retro_trees.cpp
#include "Systems/Retro/retro_trees.h"

void RetroTrees::add(std::string_view, Point, double) {}

bool RetroTrees::room(Point) const {
    return true;
}

void RetroTrees::grove(const Rect&, const Grove&) {}

void RetroTrees::flush() {}
