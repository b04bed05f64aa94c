// retro_skies.h
// What the sky shows at a moment, and how it lights the ground: the time of day, the weather, and the discharges that
// turn it green when new anomalies open.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "Platform/Core/plane.h"
#include "Platform/Picture/picture.h"
#include "Systems/Retro/Place/retro_weather.h"

struct SkyLight {
    Colour ambient = {};
    double ambient_energy = 1;
    Colour sun = {};
    double sun_energy = 1;
    Colour fog = {};
    // Factors: of the fog's density, and of the brightness and colour of all that is drawn flat.
    double density = 1;
    double sprite = 1;
    Colour tint = {};
    // How much of each the sky shows.
    double glow = 0;
    Colour glow_colour{1, 0.52f, 0.22f};
    double stars = 0;
    double moon = 0;
};

// A bolt of lightning.
struct StrikeState {
    // The whole second of the wave in which it strikes.
    int at = 0;
    // Where it stands around the horizon, 0 to 1, and which of four pictures and three sounds it has.
    double heading = 0;
    int frame = 0;
    double strength = 0;
    int sound = 0;
};

struct DischargeState {
    double strength = 0;
    double flash = 0;
    // Seconds since the wave began, and its number.
    double t = 0;
    int64_t wave = 0;
    std::optional<StrikeState> strike = {};
};

struct SkyPlan {
    // Pictures, and how much of the second one shows.
    std::string from = "overcast", to = "overcast";
    double blend = 0;
    SkyLight light = {};
    DischargeState charge = {};
};

namespace RetroSkies {

std::string path(std::string_view name);
// Empty for a missing one.
Picture texture(std::string_view name);
// How much of the night sky is left, 0 to 1.
double night(double now);
// How far the clouds have drifted, in shares of their picture.
Point wind(double now);
// A discharge comes with each opening of anomalies.
double wave_seconds();
DischargeState discharge(double now);
// Of one sky over a sector.
SkyLight light(std::string_view name, const SectorPalette& palette);
// Without the world's time in the weather, darkness says how far the night has come.
SkyPlan plan(double darkness, const WeatherState& weather, const SectorPalette& palette);

}
