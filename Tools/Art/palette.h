// palette.h
// What things are made of. Each material is a short row of colours from dark to light, a little colder in the dark
// and warmer in the light; nothing in the game's pixel art has a colour from elsewhere.
#pragma once
#include <string_view>
#include <vector>

#include "Platform/Picture/image.h"
#include "Tools/Art/materials.h"

struct Ramp {
    std::vector<Pixel> tones;
    // How much its surface varies from pixel to pixel, in tones.
    double grain = 0;
    // How strongly it throws light back toward the viewer.
    double shine = 0.3;

    // 0 is the darkest, 1 the lightest.
    Pixel tone(double light) const;
};

// By its name in `Palette/materials.json`, or a mix made on the spot: "#8a5a3c".
const Ramp& ramp(std::string_view name, Materials& materials);

constexpr Pixel OUTLINE = {20, 18, 15, 255};
