// whereabouts.h
// Putting a character somewhere: all the places of a profile that tell where it is change together.
#pragma once
#include <string_view>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace whereabouts {

// On a field map, or in a room of the map "world", which then lies at the character's world position (see roadside.h).
// Whoever comes to the outdoors of a place has been there from then on.
void put(Value& profile, std::string_view map, std::string_view room, Point point, double now);
// At the spot where the room lets people in, looking into it.
void put(Value& profile, std::string_view map, std::string_view room, double now);
// He looks that way; nowhere else without one.
void face(Value& profile, Point way);
// Where he stands, for whoever will be led back there: out of a camp, his own house, an anomaly.
Value mark(const Value& profile);
// Back to such a place; home, where it is no longer there.
void go_back(Value& profile, const Value& mark, double now);
// Whether two can meet where they are. A shelter, a camp or an anomaly is its owner's alone, and a gang's hall is open
// only to its people; whoever lists others, lets them trade or fight asks this first.
bool meet(const Value& one, const Value& other);
// A step within the room.
void move(Value& profile, Point point);

// Where a wall was built since, a stored character is put beside it; at home, where his place is gone.
void leave_walls(Value& profile);

// The nearest free point to one that may stand in a wall or on the edge, on the way to the middle of the room.
Point free_point(Point wanted, std::string_view room, std::string_view map);

}
