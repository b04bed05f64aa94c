// travel_model.h
// The travel record (`travel` of the profile): whether it is sound, who is near enough to talk to, and where a
// journey over the world map stands between two answers of the server.
#pragma once
#include <string_view>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace travel_model {

// Times, distances and stamina that differ by less are equal.
constexpr double EPSILON = 1e-7;

// The world definitions, and one of their maps (null for an unknown id).
const Value& definitions();
const Value& map_definition(std::string_view map);

bool valid_point(const Value& value, std::string_view map = "world");
bool point_in_region(Point point, const Value& region);
// Lists that equal the previous record's aren't looked through again.
bool is_valid(const Value& travel, const Value& previous = {});

// In a straight line from where the character is.
double distance_km(const Value& profile, Point target);
// A place may be a few levels above the character, unless all are open to him.
bool too_dangerous(const Value& profile, int64_t level);
// Whether the character stands near the NPC and isn't on a journey.
bool can_trade(const Value& profile, std::string_view npc);

// The profile as it will be at `until`, or where the journey ends or stops before.
Value motion_preview(const Value& profile, double until);
// Kilometres covered toward the target by then, within stamina and fuel.
double visual_distance(const Value& profile, Point target, std::string_view mode, double until);
// Seconds until the journey ends: 0 without one, infinite for a route that can't be finished within a day.
double arrival_seconds(const Value& profile);
// Seconds for a straight way, whatever stamina and fuel allow. Without a start: from the record's time on.
double duration_to(const Value& profile, Point target, std::string_view mode);
double duration_to(const Value& profile, Point target, std::string_view mode, double start);
double duration_for_distance(const Value& profile, double kilometres, std::string_view mode, double start);

// Seconds per kilometre before anything speeds up or slows down.
double movement_seconds(std::string_view mode, std::string_view map, const Value& profile);
// Stamina per kilometre.
double stamina_cost(const Value& profile, std::string_view mode, double time);
// Stamina per second of a run in the field.
double running_cost(const Value& profile, double time);
// Stamina regained by resting from `start` to `end`.
double regeneration(const Value& profile, double start, double end);

// Kilometres of what is left of a route.
double route_distance(const Value& travel);
bool route_can_rest(const Value& profile, double time);
// When a rest has to be looked at again.
double route_rest_boundary(const Value& profile, double after, double until);

}
