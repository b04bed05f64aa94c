#include <algorithm>
#include <set>
#include <vector>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/world_geometry.h"
#include "Data/Models/world_roads.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Tools/Definitions/special_rules.h"

namespace {

const Value& maps() {
    return game_data::parsed("world.json")["maps"];
}

bool is_place(const Value& id) {
    for (const Value& region : maps()["world"]["regions"].items())
        if (region["location_id"] == id && !region["retired"].boolean())
            return true;
    return false;
}

void check_map(const Entry& map, Faults& faults) {
    const std::string path = "maps/" + std::string(map.name());
    const auto add = [&](const std::string& below, const std::string& what) {
        faults.push_back({"world.json", path + below, what});
    };
    std::set<std::string> seen;
    for (const Value& region : map.value["regions"].items()) {
        const std::string id = region["id"].text();
        if (!text::is_plain_id(id) || id == "roaming" || (map.name() == "world" && id.starts_with("wild_")))
            add("/regions/" + id, "a region can't have this id");
        if (!seen.insert(id).second)
            add("/regions/" + id, "stands twice");
        if (!world_geometry::valid_point(region["center"], map.name()))
            add("/regions/" + id, "lies off the map");
        if (map.name() == "world" && world_geometry::sector_at(to_point(region["center"]))["id"] != region["sector"])
            add("/regions/" + id, "lies in another sector");
    }
    if (const Value hospital = map.value["hospital_id"]; !hospital.is_null())
        if (!seen.contains(hospital.text()) || !map.value["peaceful"].boolean())
            add("/hospital_id", "is no region of a peaceful place");
    if (!map.name().starts_with("zone_"))
        return;
    const std::vector<std::string_view> ends = text::split(map.name().substr(5), "__");
    if (!map.value["retro_zone"].boolean() || ends.size() != 2 || !is_place(ends[0]) || !is_place(ends[1]))
        add("", "a road must join two places");
}

void check_sectors(Faults& faults) {
    std::set<int64_t> fog;
    std::set<std::pair<int64_t, int64_t>> origins;
    for (const Value& sector : maps()["world"]["sectors"].items()) {
        const std::string path = "maps/world/sectors/" + sector["id"].text();
        if (!fog.insert(sector["fog_index"].whole()).second)
            faults.push_back({"world.json", path, "shares its fog with another sector"});
        if (!origins.insert({sector["origin"][0].whole(), sector["origin"][1].whole()}).second)
            faults.push_back({"world.json", path, "lies on another sector"});

        std::string file = sector["terrain"].text();
        if (!file.starts_with(game_data::DEFINITIONS)) {
            faults.push_back({"world.json", path, "its terrain is no definitions file"});
            continue;
        }
        file.erase(0, game_data::DEFINITIONS.size());
        const Value& cells = game_data::parsed(file);
        const Value& types = cells["types"];
        for (const char* code : {"r", "f", "w"})
            if (!types.has(code))
                faults.push_back({file, "types", std::string("lacks the code \"") + code + "\""});
        if (types["w"]["id"] != Value("water"))
            faults.push_back({file, "types/w", "must be water"});
        bool square = int64_t(cells["rows"].size()) == cells["grid"].whole();
        for (const Value& row : cells["rows"].items()) {
            square &= int64_t(row.view().size()) == cells["grid"].whole();
            for (const char code : row.view())
                if (!types.has(std::string_view(&code, 1)))
                    faults.push_back({file, "rows", std::string("has the unknown code \"") + code + "\""});
        }
        if (!square)
            faults.push_back({file, "rows", "must be as many and as long as `grid` says"});
    }
}

// Whether people live there: nobody misses an anomaly in the wilderness beyond.
bool is_settled(std::string_view sector) {
    return std::ranges::any_of(maps()["world"]["regions"].items(), [&](const Value& region) {
        return region["sector"] == Value(sector) && maps()[region["location_id"].view()]["peaceful"].boolean();
    });
}

// What lies around an anomaly, from where one steps into it.
struct Way {
    std::string_view map;
    Point point;
};
std::vector<Way> find_ways() {
    constexpr int STEPS = 20;
    std::vector<Way> found;
    for (const Entry& map : geometry::scenes()["maps"].entries()) {
        if (world_roads::place_region(map.name()).is_null() && world_roads::zone_ends(map.name()).empty())
            continue;
        const Point size = to_point(map.value["size"]);
        for (int x = 0; x <= STEPS; x++)
            for (int y = 0; y <= STEPS; y++)
                found.push_back(
                    {map.name(), world_roads::world_point(map.name(), Point{size.x * x / STEPS, size.y * y / STEPS})});
    }
    return found;
}

const std::vector<Way>& ways() {
    static game_data::Prepared<std::vector<Way>> prepared(find_ways);
    return prepared.get();
}

// Whoever gets there can step into it, and is no child among giants.
void check_site(const Value& site, std::string_view sector, const std::string& path, Faults& faults) {
    constexpr int64_t MOST_ABOVE = 15;
    const Point place = to_point(site);
    const double reach = anomaly_model::rules()["entry_radius_3d"].real();
    const auto add = [&](const std::string& what) {
        faults.push_back({"anomalies.json", path, worded("the site at %.3f, %.3f ", place.x, place.y) + what});
    };
    if (world_geometry::sector_at(place)["id"] != Value(sector))
        return add("lies in another sector");
    std::set<std::string_view> near;
    for (const Way& way : ways())
        if (way.point.distance(place) <= reach && world_geometry::sector_at(way.point)["id"] == Value(sector))
            near.insert(way.map);
    if (near.empty() && is_settled(sector))
        add("can be reached from no place or road");
    for (const std::string_view map : near)
        if (site[2].whole() > maps()[map]["level"].whole() + MOST_ABOVE)
            add("is far above the level of " + std::string(map));
}

void check_anomalies(Faults& faults) {
    const Value& rules = game_data::parsed("anomalies.json");
    const int64_t slots = rules["slots_per_kind"].whole();
    // The sky discharges once a wave, for 70 s.
    if (rules["cycle_seconds"].whole() / slots <= 70)
        faults.push_back({"anomalies.json", "cycle_seconds", "a wave must be longer than 70 s"});
    for (const std::string_view sector : anomaly_model::SECTORS)
        for (const std::string_view kind : anomaly_model::KINDS) {
            const std::string path = worded("sites/%s/%s", sector, kind);
            const Value sites = rules["sites"][sector][kind];
            if (int64_t(sites.size()) < slots)
                faults.push_back({"anomalies.json", path, "has fewer rows than there are slots"});
            for (const Value& site : sites.items())
                check_site(site, sector, path, faults);
            const std::string room = worded("anomaly_%s_%s", kind, sector);
            if (!game_data::parsed("local_scenes.json")["arenas"].has(room))
                faults.push_back({"local_scenes.json", "arenas/" + room, "is missing"});
        }
}

}

void special_rules::world(Faults& faults) {
    for (const Entry& map : maps().entries())
        check_map(map, faults);
    check_sectors(faults);
    check_anomalies(faults);

    const Value& cycle = game_data::parsed("world.json")["day_cycle"];
    const double night = cycle["cycle_seconds"].real() - cycle["day_seconds"].real();
    if (night < 180 || cycle["transition_seconds"].real() >= std::min(night, cycle["day_seconds"].real()))
        faults.push_back({"world.json", "day_cycle", "night must last 180 s, and twilight less than day and night"});
    for (const Value& tower : game_data::parsed("radio.json")["towers"].items()) {
        bool stands = false;
        const Value& scene = game_data::parsed("local_scenes.json")["maps"][tower["location_id"].view()];
        for (const Entry& room : scene["rooms"].entries())
            for (const Value& object : room.value["objects"].items())
                stands |= object["kind"] == Value("radio") && object["tower_id"] == tower["id"];
        if (!stands)
            faults.push_back({"radio.json", "towers/" + tower["id"].text(), "stands in no room of its place"});
    }
}
