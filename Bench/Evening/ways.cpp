#include "Bench/Evening/ways.h"

#include <map>

#include "Bench/Evening/habits.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Platform/Core/text.h"

namespace {

const Value& scenes() {
    return game_data::parsed("local_scenes.json")["maps"];
}

struct Exit {
    std::string to;
    Point point;
    double seconds = 0;
};

std::vector<Exit> exits(const std::string& map) {
    std::vector<Exit> found;
    for (const Value& object : scenes()[map]["rooms"]["yard"]["objects"].items()) {
        const std::string_view kind = object["kind"].view();
        if (kind == "zone_exit" || kind == "ferry")
            found.push_back({object["to"].text(), to_point(object["point"]), kind == "ferry" ? habits::FERRY : 0});
    }
    return found;
}

// The spot of something in a room: that of the outer door.
Spot in_room(const std::string& map, std::string_view room, Point point) {
    const Value& rooms = scenes()[map]["rooms"];
    Spot spot = {map, point};
    // Rooms lie a few doors deep, and each has one that leads towards the yard.
    for (std::string at(room); at != "yard" && spot.doors < 6;) {
        std::string outer;
        for (const Entry& other : rooms.entries())
            for (const Value& object : other.value["objects"].items())
                if (object["kind"] == Value("door") && object["to"] == Value(at) &&
                    (outer.empty() || other.name() == "yard")) {
                    outer = other.key.text();
                    spot.point = to_point(object["point"]);
                }
        if (outer.empty())
            break;
        at = outer;
        spot.doors++;
    }
    return spot;
}

using Spots = std::map<std::string, Spot, std::less<>>;

Spots make_people() {
    Spots people;
    for (const auto& [map, scene] : scenes().entries())
        for (const auto& [room, its] : scene["rooms"].entries())
            for (const Value& object : its["objects"].items())
                if (object.has("npc"))
                    people.emplace(object["npc"].text(), in_room(map.text(), room.view(), to_point(object["point"])));
    return people;
}

Spots make_sites() {
    Spots sites;
    for (const auto& [map, scene] : scenes().entries()) {
        for (const auto& [room, its] : scene["rooms"].entries())
            for (const Value& patrol : its["patrols"].items())
                sites.emplace(map.text() + "/" + patrol["site"].text(),
                              in_room(map.text(), room.view(), to_point(patrol["home"])));
        for (const auto& [site, container] : geometry::container_sites(map.view()).entries())
            sites.insert_or_assign(site.text(),
                                   in_room(map.text(), container["room"].view(), to_point(container["point"])));
    }
    return sites;
}

using Routes = std::map<std::pair<std::string, std::string>, std::vector<std::string>>;

std::vector<std::string> find_route(const std::string& from, const std::string& to) {
    std::map<std::string, std::string> came = {{from, ""}};
    std::vector<std::string> open = {from};
    for (size_t i = 0; i < open.size() && !came.contains(to); i++)
        for (const Exit& exit : exits(open[i]))
            if (came.emplace(exit.to, open[i]).second)
                open.push_back(exit.to);
    std::vector<std::string> route;
    if (came.contains(to))
        for (std::string at = to; !at.empty(); at = came[at])
            route.insert(route.begin(), at);
    return route;
}

const Exit& exit_to(const std::string& map, const std::string& to) {
    static std::map<std::string, std::vector<Exit>> known;
    auto found = known.find(map);
    if (found == known.end())
        found = known.emplace(map, exits(map)).first;
    for (const Exit& exit : found->second)
        if (exit.to == to)
            return exit;
    static const Exit nowhere;
    return nowhere;
}

double walk(Point from, Point to) {
    return from.distance(to) * habits::DETOUR / habits::SPEED;
}

}

Spot ways::of_person(std::string_view npc) {
    static const Spots people = make_people();
    const auto found = people.find(npc);
    return found == people.end() ? Spot{} : found->second;
}

Spot ways::of_map(std::string_view map) {
    return {std::string(map), to_point(scenes()[map]["rooms"]["yard"]["spawn"])};
}

Spot ways::of_site(std::string_view site) {
    static const Spots sites = make_sites();
    if (const auto found = sites.find(site); found != sites.end())
        return found->second;
    const std::vector<std::string_view> parts = text::split(site, "/");
    if (parts[0] != "world")
        return of_map(parts[0]);
    const Value& regions = game_data::parsed("world.json")["maps"]["world"]["regions"];
    const Point place = to_point(rows::find(regions, "id", parts[1])["center"]);
    Spot nearest;
    double least = 1e9;
    for (const Value& region : regions.items())
        if (const double away = place.distance(to_point(region["center"])); region.has("location_id") && away < least) {
            least = away;
            nearest = of_map(region["location_id"].view());
        }
    nearest.aside = habits::ASIDE;
    return nearest;
}

const std::vector<std::string>& ways::between(const std::string& from, const std::string& to) {
    static Routes routes;
    const auto found = routes.find({from, to});
    return found != routes.end() ? found->second
                                 : routes.emplace(std::pair(from, to), find_route(from, to)).first->second;
}

double ways::seconds(const Spot& from, const Spot& to) {
    const std::vector<std::string>& route = between(from.map, to.map);
    if (route.empty())
        return 1e9;
    double seconds = (from.doors + to.doors) * habits::DOOR + from.aside + to.aside;
    Point at = from.point;
    for (size_t i = 0; i + 1 < route.size(); i++) {
        const Exit& exit = exit_to(route[i], route[i + 1]);
        seconds += walk(at, exit.point) + exit.seconds + habits::DOOR;
        at = exit_to(route[i + 1], route[i]).point;
    }
    return seconds + walk(at, to.point);
}
