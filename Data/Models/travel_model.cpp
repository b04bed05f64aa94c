// The travel record and its check. Journeys are foreseen in travel_preview.cpp.
#include "Data/Models/travel_model.h"

#include <algorithm>
#include <limits>
#include <set>
#include <vector>

#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Core/text.h"

namespace {

using travel_model::EPSILON;
using travel_model::valid_point;

constexpr std::string_view JUMPS[] = {"boost", "test"};
constexpr std::string_view ROUTES[] = {"walk", "run", "drive"};

bool valid_field(const Value& field) {
    if (!field.is_record())
        return false;
    for (const char* key : {"running", "riding"})
        if (field.has(key) && !field[key].is_boolean())
            return false;
    if (!field.has("drive"))
        return true;
    const Value& drive = field["drive"];
    return drive["vehicle_id"].is_text() && drive["speed"].is_number() && drive["heading"].is_number() &&
           drive["steering"].is_number();
}

bool valid_departure(const Value& departure) {
    for (const char* key : {"encounter", "site", "boss", "map_id", "room"})
        if (departure[key].view().empty())
            return false;
    return departure["departed"].is_boolean() && departure["deadline"].is_number() && departure["deadline"].real() > 0;
}

// The `fog_index` of each sector, in order.
std::vector<int64_t> make_fog_blocks() {
    std::vector<int64_t> blocks;
    for (const Value& sector : world_geometry::sectors().items())
        blocks.push_back(sector["fog_index"].whole());
    std::sort(blocks.begin(), blocks.end());
    blocks.erase(std::unique(blocks.begin(), blocks.end()), blocks.end());
    return blocks;
}

bool valid_explored(const Value& cells, const Value& previous) {
    static game_data::Prepared<std::vector<int64_t>> prepared(make_fog_blocks);
    const std::vector<int64_t>& blocks = prepared.get();
    const size_t grid =
        static_cast<size_t>(std::max<int64_t>(1, travel_model::definitions()["fog_grid_size"].whole(64)));
    const size_t area = grid * grid;
    if (!cells.is_list() || cells.size() > area * blocks.size())
        return false;
    if (cells == previous)
        return true;
    std::vector<bool> seen(area * blocks.size());
    for (const Value& cell : cells.items()) {
        if (!cell.is_whole() || cell.whole() < 0)
            return false;
        const size_t number = static_cast<size_t>(cell.whole());
        const auto block = std::lower_bound(blocks.begin(), blocks.end(), static_cast<int64_t>(number / area));
        if (block == blocks.end() || *block != static_cast<int64_t>(number / area))
            return false;
        const size_t place = static_cast<size_t>(block - blocks.begin()) * area + number % area;
        if (seen[place])
            return false;
        seen[place] = true;
    }
    return true;
}

std::set<std::string, std::less<>> make_region_ids() {
    std::set<std::string, std::less<>> ids;
    for (const Value& region : travel_model::map_definition("world")["regions"].items())
        ids.insert(region["id"].text());
    return ids;
}

bool valid_discoveries(const Value& regions, const Value& previous) {
    static game_data::Prepared<std::set<std::string, std::less<>>> prepared(make_region_ids);
    if (!regions.is_list())
        return false;
    if (regions == previous)
        return true;
    std::set<std::string_view> seen;
    for (const Value& region : regions.items())
        if (!region.is_text() || !prepared.get().contains(region.view()) || !seen.insert(region.view()).second)
            return false;
    return true;
}

bool valid_route(const Value& journey) {
    const Value& waypoints = journey["waypoints"];
    const int64_t most = travel_model::definitions()["movement"]["max_route_points"].whole();
    if (!checks::is_one_of(journey["mode"], ROUTES) || !text::is_hex(journey["route_id"].view(), 32) ||
        !waypoints.is_list() || static_cast<int64_t>(waypoints.size()) >= most ||
        !journey["rest_goal"].is_number(0, 10000))
        return false;
    for (const Value& point : waypoints.items())
        if (!valid_point(point))
            return false;
    return true;
}

bool valid_jump(const Value& journey, std::string_view map) {
    if (!valid_point(journey["origin"], map) || !checks::is_moment(journey["started_at"]) ||
        !checks::is_moment(journey["ends_at"]))
        return false;
    const double end = journey["ends_at"].real(), duration = end - journey["started_at"].real();
    // Of today's times a real number can't hold every ten-millionth of a second.
    const double tolerance = std::max(EPSILON, end * std::numeric_limits<double>::epsilon());
    const auto lasts = [&](double seconds) { return std::abs(duration - seconds) < tolerance; };
    if (journey["mode"].view() == "test")
        return lasts(1);
    // Somebody overloaded jumps at a fifth of the speed.
    const double boost = travel_model::definitions()["booster"]["duration"].real();
    return map == "world" && (lasts(boost) || lasts(5 * boost));
}

bool valid_journey(const Value& journey, std::string_view map) {
    const Value& mode = journey["mode"];
    if (!journey.is_record() || !valid_point(journey["target"], map) ||
        (!checks::is_one_of(mode, ROUTES) && !checks::is_one_of(mode, JUMPS)))
        return false;
    if (mode.view() == "drive" && map != "world")
        return false;
    if (journey.has("route_id") && (map != "world" || !valid_route(journey)))
        return false;
    return !checks::is_one_of(mode, JUMPS) || valid_jump(journey, map);
}

bool has_npc(const Value& region, std::string_view npc) {
    return !npc.empty() && (region["merchant_id"].view() == npc || region["resident"]["npc_id"].view() == npc ||
                            region["additional_merchants"].contains(npc));
}

}

const Value& travel_model::definitions() {
    return world_geometry::world();
}

const Value& travel_model::map_definition(std::string_view map) {
    return definitions()["maps"][map];
}

bool travel_model::valid_point(const Value& value, std::string_view map) {
    return world_geometry::valid_point(value, map);
}

bool travel_model::point_in_region(Point point, const Value& region) {
    return world_geometry::contains_region(point, region);
}

bool travel_model::is_valid(const Value& travel, const Value& previous) {
    const Value& map_id = travel["map_id"];
    if (!map_id.is_text() || !definitions()["maps"].has(map_id.view()))
        return false;
    const std::string_view map = map_id.view();
    const Value& remainder = travel["stamina_remainder"];
    if (!valid_point(travel["position"], map) || !valid_point(travel["world_position"]) ||
        !checks::is_moment(travel["updated_at"]) || !checks::is_moment(remainder) || remainder.real() >= 1)
        return false;
    if ((travel.has("cordon") && !valid_field(travel["cordon"])) ||
        (travel.has("boss_departure") && !valid_departure(travel["boss_departure"])))
        return false;
    const Value none = Value::list();
    if (!valid_explored(travel["explored"], previous["explored"]) ||
        !valid_discoveries(checks::given(travel, "discovered_regions", none), previous["discovered_regions"]))
        return false;
    return travel.has("journey") && (travel["journey"].is_null() || valid_journey(travel["journey"], map));
}

double travel_model::distance_km(const Value& profile, Point target) {
    const Value& travel = profile["travel"];
    return to_point(travel["position"]).distance(target) * map_definition(travel["map_id"].view())["width_km"].real();
}

bool travel_model::too_dangerous(const Value& profile, int64_t level) {
    constexpr int64_t GAP = 5;
    return !profile["all_locations_access"].boolean() &&
           level - profile["level"].whole(1) >= definitions()["entry_level_gap"].whole(GAP);
}

bool travel_model::can_trade(const Value& profile, std::string_view npc) {
    const Value& travel = profile["travel"];
    if (!is_valid(travel) || !travel["journey"].is_null())
        return false;
    const std::string_view map = travel["map_id"].view();
    for (const Value& region : map_definition(map)["regions"].items()) {
        if (!has_npc(region, npc))
            continue;
        if (geometry::active(map) ? geometry::near_npc(profile, npc)
                                  : point_in_region(to_point(travel["position"]), region))
            return true;
    }
    return false;
}
