// retro_weather.cpp
#include "Systems/Retro/retro_weather.h"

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

// Also the palette of last resort, so `palettes()` must keep a row by this name or `palette`
// throws.
constexpr std::string_view USUAL = "siberia";
// Unless the world's definitions say otherwise.
constexpr std::string_view WINTER_SECTOR = "soyuz";

// The three numbers must rise, as `state` tests them from the last to the first.
struct Odds {
    std::string_view sector;
    // Of 100: from where on it is overcast, foggy and wet.
    std::array<uint32_t, 3> from;
};
// In siberia a roll of 0 to 24 leaves the weather as it is by default, 25 to 59 is overcast, 60 to
// 79 fog and 80 to 99 wet. The first row also serves sectors that aren't listed.
constexpr Odds ODDS[] = {
    {"siberia", {25, 60, 80}}, {"aurora", {20, 55, 80}}, {"tverdyn", {15, 50, 78}}, {"soyuz", {30, 55, 72}}};

// Rows are sectors except "winter", which is a season and covers any sector that has it. The table
// is built at the first call and stays, so references into it can be handed out.
const std::map<std::string, SectorPalette, std::less<>>& palettes() {
    static const std::map<std::string, SectorPalette, std::less<>> all = {{"winter",
                                                                           {"",
                                                                            {0.66f, 0.69f, 0.75f},
                                                                            0.75,
                                                                            {0.58f, 0.61f, 0.66f},
                                                                            0.016,
                                                                            {0.86f, 0.88f, 0.95f},
                                                                            0.55,
                                                                            {0.82f, 0.82f, 0.86f},
                                                                            1.08}},
                                                                          {"siberia",
                                                                           {"_autumn",
                                                                            {0.62f, 0.61f, 0.56f},
                                                                            0.7,
                                                                            {0.47f, 0.48f, 0.45f},
                                                                            0.018,
                                                                            {0.82f, 0.78f, 0.7f},
                                                                            0.45,
                                                                            {0.8f, 0.78f, 0.72f},
                                                                            1}},
                                                                          {"aurora",
                                                                           {"_autumn",
                                                                            {0.58f, 0.61f, 0.6f},
                                                                            0.7,
                                                                            {0.5f, 0.54f, 0.54f},
                                                                            0.02,
                                                                            {0.78f, 0.79f, 0.76f},
                                                                            0.42,
                                                                            {0.78f, 0.79f, 0.76f},
                                                                            1}},
                                                                          {"tverdyn",
                                                                           {"_autumn",
                                                                            {0.6f, 0.57f, 0.52f},
                                                                            0.7,
                                                                            {0.46f, 0.44f, 0.4f},
                                                                            0.02,
                                                                            {0.78f, 0.72f, 0.62f},
                                                                            0.4,
                                                                            {0.8f, 0.76f, 0.7f},
                                                                            1}}};
    return all;
}

struct Tables {
    // Two steps lead from a map to its season: `sectors` goes from map or location to sector,
    // `seasons` from sector to season.
    std::map<std::string, std::string, std::less<>> sectors, seasons;
};

// Places of the world map say in many forms where they lie.
void collect(const Value& value, Tables& tables) {
    // If a location turns up more than once, the one visited last wins.
    if (value.has("location_id") && value.has("sector"))
        tables.sectors[value["location_id"].text()] = value["sector"].text();
    // Goes down into named entries and list items alike, so the depth at which a location lies
    // doesn't matter.
    for (const Entry& entry : value.entries())
        collect(entry.value, tables);
    for (const Value& item : value.items())
        collect(item, tables);
}

Tables make_tables() {
    Tables tables;
    const Value& maps = world_geometry::world()["maps"];
    collect(maps["world"], tables);
    // Runs after `collect`, so a map's own `zone_sector` replaces what the world map said of the
    // same name.
    for (const Entry& map : maps.entries())
        if (map.value.has("zone_sector"))
            tables.sectors[std::string(map.name())] = map.value["zone_sector"].text();
    for (const Value& sector : maps["world"]["sectors"].items()) {
        const std::string id = sector["id"].text();
        // A season written in the definitions comes first; the fallback is winter for
        // WINTER_SECTOR and autumn for all others.
        tables.seasons[id] = sector["season"].text(id == WINTER_SECTOR ? "winter" : "autumn");
    }
    return tables;
}

const Tables& tables() {
    static game_data::Prepared<Tables> prepared(make_tables);
    return prepared.get();
}

// Gives back a copy, also of the fallback, so the caller holds nothing that points into the table.
std::string found(const std::map<std::string, std::string, std::less<>>& table, std::string_view key,
                  std::string_view otherwise) {
    const auto row = table.find(key);
    return row == table.end() ? std::string(otherwise) : row->second;
}

}

// A map that no table knows counts as siberia, so the answer can go straight into the other
// lookups.
std::string RetroWeather::sector(std::string_view map) {
    return found(tables().sectors, map, USUAL);
}

// Goes by way of the sector, so maps of one sector share a season. A sector without an entry has
// autumn.
std::string RetroWeather::season(std::string_view map) {
    return found(tables().seasons, sector(map), "autumn");
}

bool RetroWeather::winter(std::string_view map) {
    return season(map) == "winter";
}

const SectorPalette& RetroWeather::palette(std::string_view map) {
    // Winter is asked first and outweighs the sector. A soyuz map set to another season finds no
    // row of its own and takes the siberia palette.
    const auto own = palettes().find(winter(map) ? "winter" : sector(map));
    return own == palettes().end() ? palettes().at(std::string(USUAL)) : own->second;
}

// Worked out from time and sector alone, with nothing kept between calls: asking again for the
// same moment gives the same weather, and maps of one sector agree.
WeatherState RetroWeather::state(double world_time, std::string_view map) {
    const std::string its_sector = sector(map);
    const double period = std::floor(world_time / PERIOD);
    // One roll from 0 to 99 for each sector and period. Within a period just the strength changes,
    // not the kind.
    const uint32_t roll =
        anomaly_model::mix({static_cast<int64_t>(text_hash(its_sector)), static_cast<int64_t>(period)}) % 100;
    const Odds* odds = std::ranges::find(ODDS, its_sector, &Odds::sector);
    if (odds == std::end(ODDS))
        odds = ODDS;
    WeatherState state;
    // The highest bound comes first. A roll of 85 in siberia passes all three, and testing from
    // the lowest would make it overcast instead of rain.
    if (roll >= odds->from[2])
        state.kind = winter(map) ? "snow" : "rain";
    else if (roll >= odds->from[1])
        state.kind = "fog";
    else if (roll >= odds->from[0])
        state.kind = "overcast";
    // Whatever comes next begins with nothing.
    const double share = world_time / PERIOD - period;
    // Half a sine wave, raised by 1.4 and cut at 1: a tenth into the period it is 0.43, and it
    // stays full from about a quarter to three quarters. It is back at 0 when the next kind is
    // rolled, so the change isn't seen as a jump.
    state.strength = std::clamp(std::sin(share * std::numbers::pi) * 1.4, 0.0, 1.0);
    return state;
}
