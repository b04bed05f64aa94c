// gang_model.h
// What gangs are made of: ranks, colours, levels, territories, resources, the headquarters and its lands.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/colour.h"
#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace gang_model {

// Picture paths. Patterns take the emblem's number, the rank's id, the resource's id, the territory's kind.
#define GANG_ART "Data/Art/Retro/ui/gang/"
inline constexpr char EMBLEMS[] = GANG_ART "emblem_%d.png";
inline constexpr char RANK_ICONS[] = GANG_ART "rank_%s.png";
inline constexpr char RESOURCE_ICONS[] = GANG_ART "res_%s.png";
inline constexpr char TERRITORY_ICONS[] = GANG_ART "terr_%s.png";
#undef GANG_ART
inline constexpr char LANDS_PICTURE[] = "Data/Art/Maps/predator_lands.png";

const Value& rules();
// `gang` of the profile; empty for a player without a gang.
Value membership(const Value& profile);
// The first look when none has the id.
Value hall_look(std::string_view id);
// The id itself when no rank has it.
std::string rank_name(std::string_view id);
// From the boss down.
std::vector<std::string> rank_ids();
Colour color(int64_t index);
Value level_row(int64_t level);
Value territory(std::string_view id);
Value resource(std::string_view id);
// The path itself where the picture exists, else nothing.
std::string picture(std::string_view path);

// The gang level that opens this NPC's room in the headquarters; 0 for everybody else.
int64_t npc_level(std::string_view npc);
bool npc_open(const Value& profile, std::string_view npc);
// The safe zone of the gang lands at a point of a room, or nothing.
Value green_at(std::string_view map_id, std::string_view room, Point point);
// The territory whose capture circle holds the point, or nothing.
Value territory_at(Point point);
// The territory whose flag is guarded by whoever lives there, or nothing.
Value guarded_from(std::string_view map_id, Point home);

// "1 200 ₽, 3 ящика патроны в час"
std::string income_text(const Value& territory);
// "-1 234 567 ₽"
std::string money(int64_t value);
// "47 ч 59 мин"
std::string left_text(double seconds);

}
