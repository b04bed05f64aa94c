// truetype.h
// Writes a font out of outlines: the least that a font needs to be drawn.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

struct OutlinePoint {
    int x = 0;
    int y = 0;
    // Off the curve: the middle one of three that bend it.
    bool bends = false;
};

struct Outline {
    int advance = 0;
    std::vector<std::vector<OutlinePoint>> contours;
};

// In units, of which `em` make the font's size; y points up.
struct Typeface {
    int em = 1000;
    int ascent = 800;
    int descent = 200;
    std::map<char32_t, Outline> signs;
};

std::string truetype(const Typeface& face);
