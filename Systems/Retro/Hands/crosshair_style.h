// crosshair_style.h
// How the player wants his crosshair.
#pragma once
#include <array>
#include <string>

#include "Platform/Core/colour.h"

struct crosshair_style {
    static constexpr std::array SHAPES = {"cross", "cross_dot", "dot", "circle"};

    std::string shape = SHAPES[0];
    // 1 to 4.
    int size = 2;
    Colour color = rgb(0xf5ebd1);
    double alpha = 0.92;

    // As it is stored, within its bounds.
    static crosshair_style read();
};
