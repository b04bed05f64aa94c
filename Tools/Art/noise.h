// noise.h
// Chance that looks the same at every making: even for single pixels, or in soft patches that repeat without a seam.
#pragma once
#include <cstdint>

// From 0 to 1, for a whole place.
double speck(int x, int y, uint32_t seed = 0);

struct Patches {
    // Size of one patch, and after how many of them they repeat.
    double width = 8;
    double height = 8;
    int across = 8;
    int down = 8;
    uint32_t seed = 0;

    // From 0 to 1.
    double at(double x, double y) const;
};
