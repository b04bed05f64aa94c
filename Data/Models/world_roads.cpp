#include "Data/Models/world_roads.h"

#include <algorithm>
#include <array>
#include <map>

#include "Data/Models/campaign_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"

namespace {

constexpr std::string_view ROAD = "zone_";

Point point_of(const Value& pair, Point otherwise) {
    return pair.size() >= 2 ? Point{pair[0].real(), pair[1].real()} : otherwise;
}

// Of a place its centre, of a road its middle.
std::optional<Point> target_point(std::string_view map) {
    const std::vector<std::string> ends = world_roads::zone_ends(map);
    return ends.empty() ? world_roads::centre(map) : std::optional(world_roads::world_point(map));
}

// The nearest target among the quests that `counts` lets through.
world_roads::Goal nearest_goal(const Value& profile, const std::function<bool(std::string_view quest)>& counts) {
    const Point from = world_roads::profile_point(profile);
    world_roads::Goal nearest;
    double best = std::numeric_limits<double>::infinity();
    for (const Value& quest : campaign_model::data()["quests"].items()) {
        const std::string id = quest["id"].text();
        if (!campaign_model::active(profile, id) || !counts(id))
            continue;
        const std::vector<std::string> sites = campaign_model::sites_to_go(profile, id);
        if (sites.empty() && nearest.quest.empty()) {
            const Value wanted = campaign_model::tracking_goal(profile, id);
            nearest = {
                .quest = quest["name"].text(), .thing = wanted["label"].text(), .somewhere = wanted["place"].text()};
        }
        for (const std::string& site : sites) {
            const size_t slash = std::min(site.find('/'), site.size());
            const std::string map = site.substr(0, slash);
            const std::optional<Point> point = target_point(map);
            if (!point || point->distance(from) >= best)
                continue;
            best = point->distance(from);
            nearest = {.place = map,
                       .region = site.substr(std::min(slash + 1, site.size())),
                       .quest = quest["name"].text(),
                       .ready = campaign_model::requirements_met(profile, id)};
        }
    }
    return nearest;
}

}

const Value& world_roads::place_region(std::string_view map) {
    static const std::map<std::string, Value, std::less<>> regions = [] {
        std::map<std::string, Value, std::less<>> all;
        for (const Value& region : travel_model::map_definition("world")["regions"].items())
            if (region["location_id"].is_text() && !region["retired"].boolean())
                all[region["location_id"].text()] = region;
        return all;
    }();
    static const Value none;
    const auto found = regions.find(map);
    return found == regions.end() ? none : found->second;
}

std::optional<Point> world_roads::centre(std::string_view map) {
    const Value& region = place_region(map);
    return region.is_null() ? std::nullopt : std::optional(point_of(region["center"], {}));
}

std::vector<std::string> world_roads::zone_ends(std::string_view map) {
    if (!map.starts_with(ROAD) || !travel_model::map_definition(map)["retro_zone"].boolean())
        return {};
    std::vector<std::string> ends;
    for (const std::string_view end : text::split(map.substr(ROAD.size()), "__"))
        ends.emplace_back(end);
    const bool joins = ends.size() == 2 && !place_region(ends[0]).is_null() && !place_region(ends[1]).is_null();
    return joins ? ends : std::vector<std::string>();
}

int64_t world_roads::gate_level(std::string_view from, std::string_view to) {
    const auto level_of = [](std::string_view map) { return travel_model::map_definition(map)["level"].whole(1); };
    const auto is_road = [](std::string_view map) { return travel_model::map_definition(map)["retro_zone"].boolean(); };
    int64_t level = level_of(to);
    if (!is_road(to) || is_road(from))
        return level;
    level = std::min(level, level_of(from));
    for (const std::string& end : zone_ends(to))
        level = std::min(level, level_of(end));
    return level;
}

const std::vector<std::string>& world_roads::zones() {
    static const std::vector<std::string> all = [] {
        std::vector<std::string> found;
        for (const auto& [id, map] : geometry::scenes()["maps"].entries())
            if (id.view().starts_with(ROAD))
                found.push_back(id.text());
        return found;
    }();
    return all;
}

const std::vector<world_roads::Byway>& world_roads::byways() {
    static const std::vector<Byway> all = [] {
        std::vector<Byway> found;
        for (const std::string& zone : zones()) {
            const std::vector<std::string> ends = zone_ends(zone);
            for (const Value& exit : geometry::objects("yard", zone).items()) {
                const std::string to = exit["to"].text();
                if (exit["kind"].view() == "zone_exit" && !place_region(to).is_null() &&
                    std::ranges::find(ends, to) == ends.end())
                    found.push_back({to, zone, world_point(zone, point_of(exit["point"], {}))});
            }
        }
        return found;
    }();
    return all;
}

const std::vector<std::pair<std::string, std::string>>& world_roads::ferries() {
    static const std::vector<std::pair<std::string, std::string>> all = [] {
        std::vector<std::pair<std::string, std::string>> found;
        for (const Entry& map : geometry::scenes()["maps"].entries())
            for (const Value& object : geometry::objects("yard", map.name()).items())
                if (object["kind"].view() == "ferry")
                    found.emplace_back(map.key.text(), object["to"].text());
        return found;
    }();
    return all;
}

Value world_roads::back_on_road(const Value& profile) {
    const Value mark = profile["travel"]["way_back"];
    if (!geometry::active(mark["map_id"].view()))
        return profile;
    Value back = profile;
    back.set({"travel", "map_id"}, mark["map_id"]);
    back.set({"travel", "cordon", "room"}, mark["room"].text("yard"));
    back.set({"travel", "cordon", "point"}, mark["point"]);
    return back;
}

Point world_roads::world_point(std::string_view map, std::optional<Point> local) {
    const Point size = point_of(geometry::scene(map)["size"], {1, 1});
    const bool known = local && std::isfinite(local->x) && std::isfinite(local->y) && size.x > 0 && size.y > 0;
    const auto share = [](double part, double whole) { return std::clamp(part / whole, 0.0, 1.0); };
    if (const Value& region = place_region(map); !region.is_null())
        return known ? world_geometry::local_to_world(region, {share(local->x, size.x), share(local->y, size.y)})
                     : *centre(map);
    if (const auto ends = zone_ends(map); !ends.empty()) {
        const Point from = *centre(ends[0]), to = *centre(ends[1]);
        return from + (to - from) * (known ? share(local->x, size.x) : 0.5);
    }
    return point_of(travel_model::map_definition(map)["world_center"], {0.5, 0.5});
}

Point world_roads::profile_point(const Value& profile) {
    const Value travel = profile["travel"], field = travel["cordon"];
    const std::string map = travel["map_id"].text(std::string(geometry::HOME));
    if (map == "world")
        return point_of(travel["position"], {0.5, 0.5});
    const bool outdoors =
        field["room"].text("yard") == "yard" && field["point"].size() == 2 && field["map_id"].text(map) == map;
    return outdoors ? world_point(map, point_of(field["point"], {})) : world_point(map);
}

bool world_roads::outdoors(const Value& profile) {
    const Value& travel = profile["travel"];
    return geometry::active(travel["map_id"].text(geometry::HOME)) && travel["cordon"]["room"].text("yard") == "yard";
}

std::string world_roads::level_caption(const Value& definition) {
    const int64_t only = definition["level"].whole(1), low = definition["level_min"].whole(only);
    const int64_t high = definition["level_max"].whole(definition["level"].whole(low));
    return low == high ? worded("ур. %d", low) : worded("ур. %d–%d", low, high);
}

std::string_view world_roads::compass(Point from, Point to) {
    constexpr std::array<std::string_view, 8> CLOCKWISE = {"В", "ЮВ", "Ю", "ЮЗ", "З", "СЗ", "С", "СВ"};
    return CLOCKWISE[static_cast<size_t>(std::lround((to - from).angle() / (TAU / 8)) + 8) % 8];
}

std::vector<std::string> world_roads::road_route(std::string_view from, std::string_view to) {
    // Who was reached from where, and in which order.
    std::map<std::string, std::string, std::less<>> before = {{std::string(from), ""}};
    std::vector<std::string> reached = {std::string(from)};
    const auto reach = [&](const std::string& next, const std::string& by) {
        if (before.emplace(next, by).second)
            reached.push_back(next);
    };
    // Who walks a road comes by all that lies at it.
    const auto walk = [&](const std::vector<std::string>& stops, const std::string& here) {
        if (std::ranges::find(stops, here) != stops.end())
            for (const std::string& stop : stops)
                reach(stop, here);
    };
    for (size_t i = 0; i < reached.size() && reached[i] != to; i++) {
        const std::string here = reached[i];
        for (const std::string& zone : zones()) {
            std::vector<std::string> stops = zone_ends(zone);
            for (const Byway& byway : byways())
                if (byway.road == zone)
                    stops.push_back(byway.place);
            walk(stops, here);
        }
        for (const auto& [from, to] : ferries())
            if (from == here)
                reach(to, here);
    }
    std::vector<std::string> route;
    if (before.contains(to))
        for (std::string place(to); !place.empty(); place = before.find(place)->second)
            route.insert(route.begin(), place);
    return route;
}

world_roads::Goal world_roads::next_goal(const Value& profile) {
    const Value followed = campaign_model::tracked(profile);
    const Goal goal = nearest_goal(profile, [&](std::string_view quest) { return followed.contains(quest); });
    return goal.quest.empty() ? nearest_goal(profile, [](std::string_view) { return true; }) : goal;
}
