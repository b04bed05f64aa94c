// retro_weather.h
// Season, colours and weather of a map, worked out from its sector and the world's clock: everybody sees the same.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "Platform/Core/colour.h"
#include "Platform/Core/value.h"

// The colours of a sector at day.
struct SectorPalette {
    std::string sky;
    Colour ambient;
    double ambient_energy = 0.7;
    Colour fog;
    double fog_density = 0.018;
    Colour sun;
    double sun_energy = 0.45;
    // Factor of everything drawn as a flat picture.
    Colour sprite;
    double night_blue = 1;
};

struct WeatherState {
    // "clear", "overcast", "fog", "rain" or "snow".
    std::string kind = "clear";
    double strength = 0;
    // What the field adds: the world's time, the sector, the weather before, and how bright night vision is.
    std::optional<double> now = {};
    std::string region = {};
    std::string before = {};
    double vision = 0;
};

namespace RetroWeather {

// Seconds of one weather.
constexpr double PERIOD = 1200;
std::string sector(std::string_view map);
// "winter" or "autumn".
std::string season(std::string_view map);
bool winter(std::string_view map);
const SectorPalette& palette(std::string_view map);
WeatherState state(double world_time, std::string_view map);
// As `skies.json` has them: [red, green, blue], which may exceed 1. White for none.
Colour colour(const Value& parts);

}
