// adventure_model.h
// The adventure record (`adventure` of the profile): experience, the running encounter and its enemy, the starter
// quest.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/colour.h"
#include "Platform/Core/value.h"

namespace adventure_model {

struct Damage {
    int64_t low = 0;
    int64_t high = 0;
};

const Value& rules();
// An enemy and what it turns into, one after the other, when it falls.
std::vector<std::string> shapes(std::string_view enemy);
const Value& world();

// Experience that finishes a level.
int64_t xp_required(int64_t level);

// The enemy of the running encounter, or of a site ("map/region").
Value enemy(const Value& profile, std::string_view site = {});
// Of a group, the member that the player aims at, and the one that strikes.
Value target_enemy(const Value& profile, std::string_view site = {});
Value attacking_enemy(const Value& profile, std::string_view site = {});

// An encounter runs: pages stay shut.
bool locked(const Value& profile);
// The fight is too hot to change equipment.
bool equipment_locked(const Value& profile);
// The expected damage of the enemy's next hit, and its spread.
int64_t incoming(const Value& profile, std::string_view site = {});
// The same for a given enemy.
int64_t incoming_from(const Value& profile, const Value& enemy);
Damage incoming_range(const Value& profile);

// The map whose hospital takes the character in after a defeat.
std::string recovery_location(const Value& profile);
// When the next boss returns between two times; `end` when none does.
double next_respawn(const Value& profile, double now, double end);
// `point` and `ready` of the starter quest's goal on a map, or nothing.
Value quest_marker(const Value& profile, std::string_view map_id);
// Whether the player stands in a region, on a field map at one of its people. Without a map: that of the starter quest.
bool near(const Value& profile, std::string_view region_id);
bool near(const Value& profile, std::string_view region_id, std::string_view map_id);
// How hard a quest of that level is for the player.
Colour quest_color(int64_t quest_level, int64_t player_level);

// What the server's refusal of an adventure command says.
std::string error_message(std::string_view code);

// Checks the adventure record, level, experience, earned recipes and tracked quests. `previous` is a sound profile of
// the same character, if there is one: what is still the same in both isn't looked through again.
bool valid_state(const Value& profile, const Value& previous = {});

}
