#include "Systems/Retro/Place/retro_weather.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numbers>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Core/hash.h"

namespace {

constexpr std::string_view USUAL = "siberia";
// Unless the world's definitions say otherwise.
constexpr std::string_view WINTER_SECTOR = "soyuz";

struct Odds {
    std::string_view sector;
    // Of 100: from where on it is overcast, foggy and wet.
    std::array<uint32_t, 3> from;
};
constexpr Odds ODDS[] = {
    {"siberia", {25, 60, 80}}, {"aurora", {20, 55, 80}}, {"tverdyn", {15, 50, 78}}, {"soyuz", {30, 55, 72}}};

std::map<std::string, SectorPalette> make_palettes() {
    std::map<std::string, SectorPalette> all;
    for (const Entry& row : game_data::parsed("skies.json")["palettes"].entries()) {
        const Value& its = row.value;
        all[std::string(row.name())] = {.sky = its["sky"].text(),
                                        .ambient = RetroWeather::colour(its["ambient"]),
                                        .ambient_energy = its["ambient_energy"].real(),
                                        .fog = RetroWeather::colour(its["fog"]),
                                        .fog_density = its["fog_density"].real(),
                                        .sun = RetroWeather::colour(its["sun"]),
                                        .sun_energy = its["sun_energy"].real(),
                                        .sprite = RetroWeather::colour(its["sprite"]),
                                        .night_blue = its["night_blue"].real(1)};
    }
    // Even without definitions there is weather.
    all.try_emplace(std::string(USUAL));
    return all;
}

const std::map<std::string, SectorPalette>& palettes() {
    static game_data::Prepared<std::map<std::string, SectorPalette>> prepared(make_palettes);
    return prepared.get();
}

struct Tables {
    std::map<std::string, std::string, std::less<>> sectors, seasons;
};

// Places of the world map say in many forms where they lie.
void collect(const Value& value, Tables& tables) {
    if (value.has("location_id") && value.has("sector"))
        tables.sectors[value["location_id"].text()] = value["sector"].text();
    for (const Entry& entry : value.entries())
        collect(entry.value, tables);
    for (const Value& item : value.items())
        collect(item, tables);
}

Tables make_tables() {
    Tables tables;
    const Value& maps = world_geometry::world()["maps"];
    collect(maps["world"], tables);
    for (const Entry& map : maps.entries())
        if (map.value.has("zone_sector"))
            tables.sectors[std::string(map.name())] = map.value["zone_sector"].text();
    for (const Value& sector : maps["world"]["sectors"].items()) {
        const std::string id = sector["id"].text();
        tables.seasons[id] = sector["season"].text(id == WINTER_SECTOR ? "winter" : "autumn");
    }
    return tables;
}

const Tables& tables() {
    static game_data::Prepared<Tables> prepared(make_tables);
    return prepared.get();
}

std::string found(const std::map<std::string, std::string, std::less<>>& table, std::string_view key,
                  std::string_view otherwise) {
    const auto row = table.find(key);
    return row == table.end() ? std::string(otherwise) : row->second;
}

}

Colour RetroWeather::colour(const Value& parts) {
    const auto part = [&](int index) { return static_cast<float>(parts[index].real(1)); };
    return {part(0), part(1), part(2)};
}

std::string RetroWeather::sector(std::string_view map) {
    return found(tables().sectors, map, USUAL);
}

std::string RetroWeather::season(std::string_view map) {
    return found(tables().seasons, sector(map), "autumn");
}

bool RetroWeather::winter(std::string_view map) {
    return season(map) == "winter";
}

const SectorPalette& RetroWeather::palette(std::string_view map) {
    const auto own = palettes().find(winter(map) ? "winter" : sector(map));
    return own == palettes().end() ? palettes().at(std::string(USUAL)) : own->second;
}

WeatherState RetroWeather::state(double world_time, std::string_view map) {
    const std::string its_sector = sector(map);
    const double period = std::floor(world_time / PERIOD);
    const uint32_t roll =
        anomaly_model::mix({static_cast<int64_t>(text_hash(its_sector)), static_cast<int64_t>(period)}) % 100;
    const Odds* odds = std::ranges::find(ODDS, its_sector, &Odds::sector);
    if (odds == std::end(ODDS))
        odds = ODDS;
    WeatherState state;
    if (roll >= odds->from[2])
        state.kind = winter(map) ? "snow" : "rain";
    else if (roll >= odds->from[1])
        state.kind = "fog";
    else if (roll >= odds->from[0])
        state.kind = "overcast";
    // Whatever comes next begins with nothing.
    const double share = world_time / PERIOD - period;
    state.strength = std::clamp(std::sin(share * std::numbers::pi) * 1.4, 0.0, 1.0);
    return state;
}
