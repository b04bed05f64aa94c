// world_roads.h
// Where places and roads lie on the world map, whoever asks: gates, loading cards, the navigator, the server.
//
// A place is a map on which a region of the world lies; a road is a map "zone_<place>__<place>" between two of them.
// World points: each sector is a unit square, y grows to the south.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace world_roads {

// The region of the world that a place lies on; null for a map that is none.
const Value& place_region(std::string_view map);
std::optional<Point> centre(std::string_view map);
// The two places that a road joins, in the order of its name; none for any other map.
std::vector<std::string> zone_ends(std::string_view map);
// The level that the way from one place to the next asks for. A road out of the place where somebody is, is always
// open: also to whom a hospital has taken in far from home, as long as he may go where it leads.
int64_t gate_level(std::string_view from, std::string_view to);
// All roads, in the order of the scenes.
const std::vector<std::string>& zones();

// A place beside a road, at which none ends: where the way to it turns off.
struct Byway {
    std::string place;
    std::string road;
    Point turn;
};
const std::vector<Byway>& byways();

// Where a point of a map's yard, in its own units, lies on the world map; without a point the middle of the map.
Point world_point(std::string_view map, std::optional<Point> local = {});
// Boats: from the first place to the second.
const std::vector<std::pair<std::string, std::string>>& ferries();

// The profile as it would be if he stepped back from his camp or out of an anomaly: onto the road or into the place
// whence he came. Any other as it is.
Value back_on_road(const Value& profile);
// Where the character is. Indoors that is the middle of the place.
Point profile_point(const Value& profile);
// Whether the character is outdoors in a place or on a road: from there he may step aside into an anomaly.
bool outdoors(const Value& profile);

// "ур. 3–5", of a map's definition.
std::string level_caption(const Value& definition);

// "СВ": the way from one world point to another.
std::string_view compass(Point from, Point to);
// The places on a way with the fewest roads, both ends included; none where neither road nor boat leads.
std::vector<std::string> road_route(std::string_view from, std::string_view to);

// Where a quest that is under way leads next.
struct Goal {
    // A place or a road; empty without a goal.
    std::string place = {};
    // Which part of it; empty where that doesn't matter.
    std::string region = {};
    std::string quest = {};
    // All is done, and somebody waits for it there.
    bool ready = false;
    // What it wants where no place can be named, and in a word where that is had: "в аномалиях".
    std::string thing = {};
    std::string somewhere = {};
};
// The nearest target of the followed quests; where these lead nowhere, of all that are under way.
Goal next_goal(const Value& profile);

}
