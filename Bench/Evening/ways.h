// ways.h
// Where things stand in the world, and how long it takes to walk there.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/plane.h"

// A point in the yard of a place, and how many doors lie behind it.
struct Spot {
    std::string map;
    Point point;
    int doors = 0;
    // Beside the road, where no room is.
    double aside = 0;
};

namespace ways {

Spot of_person(std::string_view npc);
// "map/region", with or without a container; a place of the world map counts as beside the nearest settlement.
Spot of_site(std::string_view site);
Spot of_map(std::string_view map);

// The maps that lie between two, in order, both ends included; empty when no road leads there.
const std::vector<std::string>& between(const std::string& from, const std::string& to);
double seconds(const Spot& from, const Spot& to);

}
