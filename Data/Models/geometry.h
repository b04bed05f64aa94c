// geometry.h
// The field: rooms with their walls, what fits where, rays, walking, and whether a profile is in the field at all.
//
// Points are in field units, x to the right and y down. The server moves players by the same functions, so every
// number and every order of steps here is part of the game's protocol.
#pragma once
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace geometry {

constexpr double MAX_COORD = 40000;
// The side of a tree's trunk.
constexpr double TRUNK = 16;
constexpr double METERS_PER_PIXEL = 0.03125;
constexpr std::string_view HOME = "razdolye";

// `local_scenes.json`, and its `movement`.
const Value& scenes();
const Value& rules();
double meters_per_pixel();
// How far hands reach. The server allows more than that: the client counts from where its player was a moment ago.
constexpr double LATE_STEP = 24;
double reach(double slack = 0);

// Whether the map is a field map.
bool active(std::string_view map);
// The field record of a map. That of "world" is made of the arenas.
const Value& scene(std::string_view map);
// A room as its scenes write it, with its template under it: its own keys win as a whole.
Value joined(const Value& scenes, const Value& own);
// The same, with posts and trunks in place of what stands on them, and `collision_polygons` with
// their `collision_bounds`. Null for a room that the map lacks.
const Value& room_data(std::string_view room, std::string_view map = HOME);
// The room's objects, each with its `region`, and with the `area` from which its distance counts if it isn't a point.
const Value& objects(std::string_view room, std::string_view map = HOME);
// Whether an object is somebody to talk to.
bool is_person(const Value& object);

// The posts that stand in place of a building row's rectangle; nothing where the whole rectangle blocks.
std::optional<std::vector<Rect>> legs(const Value& row, const Value& rows = {});
// Which of three water towers a row is.
int tower_variant(const Value& row);

// The search containers of a field map by site key: `room`, `region`, `object`, `point`, `loot_categories`.
const Value& container_sites(std::string_view map);
std::string container_site(std::string_view map, std::string_view room, std::string_view object);

// A room's walls, prepared once. Holds as long as the process lives.
struct Walls;
// The walls of a room that doesn't exist leave room for nothing.
const Walls& walls(std::string_view room, std::string_view map = HOME);

enum class Body { walker, projectile };

// Whether a body fits there. A radius below 0 means the body's own.
bool clear(Point point, const Walls& walls, Body body = Body::walker, double radius = -1);
bool clear(Point point, std::string_view room, std::string_view map = HOME, Body body = Body::walker,
           double radius = -1);
// How far a ray runs, at most `reach`, before it meets the room's edge or a solid.
double ray_length(Point start, Point direction, double reach, const Walls& walls);
double ray_length(Point start, Point direction, double reach, std::string_view room, std::string_view map = HOME);
// Where a ray from the origin enters a circle; infinite when it misses.
double ray_circle(Point offset, Point direction, double radius, double reach);

// A body that a walker or a vehicle must not push into.
struct Obstacle {
    Point point;
    double contact = 0;
    // What counts instead of `contact` while a wall stands between the two.
    double footprint = 13;
    // Unknown: nothing stands between.
    const Walls* walls = nullptr;
};
using Obstacles = std::vector<Obstacle>;
// The living bodies of a fight's field record, or of a room's population.
Obstacles obstacles(const Value& field);
bool separated(Point point, Point next, const Obstacles& obstacles);

// Eight directions: 0 down, 2 left, 4 up, 6 right.
Point direction(int index);
int facing(Point vector);
// How fast a direction is walked: seen from above, the way up and down is shorter.
double walk_speed(std::string_view room, int index, std::string_view map = HOME, bool first_person = false);
// Where a step of so many seconds ends, sliding along walls.
Point move(Point point, std::string_view room, int index, double seconds, std::string_view map, double speed = 1,
           const Obstacles& obstacles = {}, bool first_person = false);
// How large a room under a roof is drawn: smaller than life, but for those of great bosses. `rules` as in `movement`.
double room_scale(const Value& room, const Value& rules);
// Rooms drawn smaller than life are crossed faster.
double room_speed(std::string_view room, std::string_view map);
double run_multiplier(std::string_view room, std::string_view map);

// The field point of the character.
Point position(const Value& profile);
// How far somebody stands from an object of a room: from the rim of a well, a person's counter, the porch of a house.
double distance(Point point, const Value& object);
// Whether an object of the character's room that `fits` is within reach; then of the NPC, or of the region and kinds.
bool near_object(const Value& profile, const std::function<bool(const Value& object)>& fits);
bool near_npc(const Value& profile, std::string_view npc);
bool near_region(const Value& profile, std::string_view region,
                 std::initializer_list<std::string_view> kinds = {"npc", "search", "well"});

bool searching(const Value& encounter);
bool spatial_encounter(const Value& encounter);
// The camp whose room the character is in, or an empty text.
std::string camp_id(const Value& profile);
// Whether the character is in the field, so that the map page shows it.
bool active_profile(const Value& profile);
bool retro_loot(const Value& profile);

}
