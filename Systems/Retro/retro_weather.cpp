// retro_weather.cpp
#include "Systems/Retro/retro_weather.h"

std::string RetroWeather::sector(std::string_view) {
    return "siberia";
}

std::string RetroWeather::season(std::string_view) {
    return "autumn";
}

bool RetroWeather::winter(std::string_view map) {
    return season(map) == "winter";
}

const SectorPalette& RetroWeather::palette(std::string_view) {
    static const SectorPalette siberia{"_autumn", {0.62f, 0.61f, 0.56f}, 0.7,  {0.47f, 0.48f, 0.45f},
                                       0.018,     {0.82f, 0.78f, 0.7f},  0.45, {0.8f, 0.78f, 0.72f},
                                       1};
    return siberia;
}

WeatherState RetroWeather::state(double, std::string_view) {
    return {};
}
