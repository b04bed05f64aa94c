#include "Systems/Retro/Place/retro_skies.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/world_clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"

namespace {

std::map<std::string, Picture, std::less<>>& known() {
    static std::map<std::string, Picture, std::less<>> pictures;
    return pictures;
}

// Seconds, from the beginning or before the end of day and night.
constexpr double DAWN_END = 180, DAWN_GONE = 420;
constexpr double SUNSET_BEGIN = 780, SUNSET_FULL = 540;
constexpr double NIGHT_BEGIN = 60, DAWN_BEGIN = 120;
// A new weather takes that long to cover the old sky.
constexpr double WEATHER_MELT = 40;
constexpr double DISCHARGE_SECONDS = 70, DISCHARGE_HOLD = 50, STRIKE_FLASH = 0.35;
constexpr int DISCHARGE_STRIKES = 48;
constexpr Point WIND{0.00085, 0.00031};
constexpr std::string_view DISCHARGE_SKY = "vovoz";

Colour times(const Colour& colour, double factor) {
    const auto by = static_cast<float>(factor);
    return colour * Colour{by, by, by};
}

SkyLight mixed(const SkyLight& a, const SkyLight& b, double share) {
    const auto colour = [&](Colour SkyLight::*part) { return (a.*part).mixed(b.*part, static_cast<float>(share)); };
    const auto number = [&](double SkyLight::*part) { return a.*part + (b.*part - a.*part) * share; };
    return {.ambient = colour(&SkyLight::ambient),
            .ambient_energy = number(&SkyLight::ambient_energy),
            .sun = colour(&SkyLight::sun),
            .sun_energy = number(&SkyLight::sun_energy),
            .fog = colour(&SkyLight::fog),
            .density = number(&SkyLight::density),
            .sprite = number(&SkyLight::sprite),
            .tint = colour(&SkyLight::tint),
            .glow = number(&SkyLight::glow),
            .glow_colour = colour(&SkyLight::glow_colour),
            .stars = number(&SkyLight::stars),
            .moon = number(&SkyLight::moon)};
}

// One sky on its way into another.
struct Change {
    std::string from, to;
    double share = 0;

    const std::string& dominant() const { return share >= 0.5 ? to : from; }
};

bool wet(std::string_view kind) {
    return kind == "rain" || kind == "snow" || kind == "fog";
}

std::string night_sky(std::string_view kind) {
    return wet(kind) ? "blacknight" : "night";
}

std::string day_sky(std::string_view sector, int64_t period, std::string_view kind) {
    const uint32_t roll = text_hash(worded("sky:%s:%d", sector, period)) % 100;
    if (kind == "clear")
        return "fair";
    if (kind == "overcast")
        return roll < 60 ? "overcast" : "gloom";
    if (kind == "rain")
        return roll < 55 ? "storm" : "gloom";
    return kind == "snow" ? "gloom" : "overcast";
}

// What hangs over a sector at a time of day.
Change hung(double now, std::string_view sector, int64_t period, std::string_view kind) {
    const double day = world_clock::rules()["day_seconds"].real(), cycle = world_clock::rules()["cycle_seconds"].real(),
                 phase = world_clock::phase(now);
    const std::string by_day = day_sky(sector, period, kind), by_night = night_sky(kind),
                      evening = wet(kind) ? "gloom" : "sunset", morning = wet(kind) ? "gloom" : "dawn";
    if (phase < DAWN_GONE)
        return {morning, by_day, smoothstep(DAWN_END, DAWN_GONE, phase)};
    if (phase < day - NIGHT_BEGIN)
        return {by_day, evening, smoothstep(day - SUNSET_BEGIN, day - SUNSET_FULL, phase)};
    if (phase < cycle - DAWN_BEGIN)
        return {evening, by_night, RetroSkies::night(now)};
    return {by_night, morning, 1 - RetroSkies::night(now)};
}

Change change_at(double now, const WeatherState& weather) {
    const double since = now - std::floor(now / RetroWeather::PERIOD) * RetroWeather::PERIOD;
    const auto period = static_cast<int64_t>(std::floor(now / RetroWeather::PERIOD));
    Change present = hung(now, weather.region, period, weather.kind);
    if (since < WEATHER_MELT && !weather.before.empty()) {
        const Change old = hung(now, weather.region, period - 1, weather.before);
        if (old.dominant() != present.dominant())
            return {old.dominant(), present.dominant(), since / WEATHER_MELT};
    }
    return present;
}

}

std::string RetroSkies::path(std::string_view name) {
    return worded("Data/Art/Retro/textures/skies/%s.png", name);
}

Picture RetroSkies::texture(std::string_view name) {
    const auto found = known().find(name);
    if (found != known().end())
        return found->second;
    const std::string file = path(name);
    return known()[std::string(name)] = Picture::exists(file) ? Picture::load(file) : Picture();
}

double RetroSkies::night(double now) {
    const double day = world_clock::rules()["day_seconds"].real(), cycle = world_clock::rules()["cycle_seconds"].real(),
                 phase = world_clock::phase(now);
    return std::min(smoothstep(day - NIGHT_BEGIN, day + NIGHT_BEGIN, phase),
                    1 - smoothstep(cycle - DAWN_BEGIN, cycle, phase));
}

Point RetroSkies::wind(double now) {
    const auto share = [](double value) { return value - std::floor(value); };
    return {share(WIND.x * now), share(WIND.y * now)};
}

double RetroSkies::wave_seconds() {
    const Value& rules = anomaly_model::rules();
    return rules["cycle_seconds"].real() / std::max(1.0, rules["slots_per_kind"].real());
}

DischargeState RetroSkies::discharge(double now) {
    const double wave = wave_seconds();
    if (wave <= 0)
        return {};
    const double number = std::floor(now / wave);
    DischargeState state{.t = now - number * wave, .wave = static_cast<int64_t>(number)};
    const double t = state.t;
    if (t >= DISCHARGE_SECONDS || now <= 0)
        return state;
    state.strength = smoothstep(0, 2.5, t) * (1 - smoothstep(DISCHARGE_HOLD, DISCHARGE_SECONDS, t));
    state.flash = std::max(0.0, 1 - t / 0.9) * 0.9 + std::max(0.0, 1 - std::abs(t - 1.25) / 0.3) * 0.5;
    const int second = static_cast<int>(t);
    if (second < 1 || second > DISCHARGE_STRIKES)
        return state;
    const uint32_t roll = text_hash(worded("%s:%d:%d", DISCHARGE_SKY, state.wave, second));
    const double late = t - second;
    if (roll % 100 >= 34 || late >= STRIKE_FLASH)
        return state;
    state.strike = {.at = second,
                    .heading = roll % 1000 / 1000.0,
                    .frame = static_cast<int>((roll >> 10) % 4),
                    .strength = (1 - late / STRIKE_FLASH) * (0.7 + (roll >> 14) % 30 / 100.0),
                    .sound = static_cast<int>((roll >> 16) % 3)};
    state.flash = std::max(state.flash, state.strike->strength * 0.16);
    return state;
}

SkyLight RetroSkies::light(std::string_view name, const SectorPalette& palette) {
    using RetroWeather::colour;
    const Value& skies = game_data::parsed("skies.json");
    if (const Value& its = skies["coloured"][name]; its.is_record())
        return {.ambient = colour(its["ambient"]),
                .ambient_energy = its["ambient_energy"].real(),
                .sun = colour(its["sun"]),
                .sun_energy = its["sun_energy"].real(),
                .fog = colour(its["fog"]),
                .density = its["density"].real(1),
                .sprite = its["sprite"].real(1),
                .tint = colour(its["tint"]),
                .glow = its["glow"].real(),
                .glow_colour = its.has("glow_colour") ? colour(its["glow_colour"]) : SkyLight().glow_colour,
                .stars = its["stars"].real(),
                .moon = its["moon"].real()};
    // By day, factors of what the sector has.
    const Value& its = skies["day"][skies["day"].has(name) ? name : "overcast"];
    return {.ambient = palette.ambient,
            .ambient_energy = palette.ambient_energy * its["ambient"].real(1),
            .sun = palette.sun,
            .sun_energy = palette.sun_energy * its["sun"].real(1),
            .fog = times(palette.fog, its["fog"].real(1)),
            .density = its["density"].real(1),
            .sprite = its["sprite"].real(1)};
}

SkyPlan RetroSkies::plan(double darkness, const WeatherState& weather, const SectorPalette& palette) {
    Change present{day_sky("", 0, weather.kind), night_sky(weather.kind), smoothstep(0.4, 0.7, darkness)};
    SkyPlan plan;
    if (weather.now) {
        present = change_at(*weather.now, weather);
        plan.charge = discharge(*weather.now);
    }
    plan.light = mixed(light(present.from, palette), light(present.to, palette), present.share);
    // Night vision leaves a third of the night. Its haze stays dark, or nothing would stand out.
    if (weather.now && weather.vision > 0) {
        SkyLight day = light("overcast", palette);
        day.fog = plan.light.fog;
        plan.light = mixed(plan.light, day, 0.65 * world_clock::darkness(*weather.now));
    }
    if (plan.charge.strength > 0) {
        present = {present.dominant(), std::string(DISCHARGE_SKY), plan.charge.strength};
        plan.light = mixed(plan.light, light(DISCHARGE_SKY, palette), plan.charge.strength);
    }
    plan.from = present.from;
    plan.to = present.to;
    plan.blend = present.share;
    return plan;
}
