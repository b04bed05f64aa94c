// campaign_model.h
// The story quests (`campaign` of the profile): where each one stands, what is still to do, where to go for it.
// The server alone advances quests; here its results are read. Unknown quests, people and places read as empty.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/value.h"

namespace campaign_model {

// The most quests that the tracker follows.
constexpr int MAX_TRACKED = 5;

const Value& data();
const Value& quest(std::string_view id);
// The world definition of `world_geometry`.
const Value& world();
std::string boss_name(std::string_view id);
// The person's name as it follows "у": «бабы Нюры».
std::string name_after_from(std::string_view npc);

// --- Quests and their dialogues (campaign_model.cpp)

bool done(const Value& profile, std::string_view id);
// Taken, and neither finished nor given up.
bool active(const Value& profile, std::string_view id);
// "available", "active", "locked" or "done".
std::string state(const Value& profile, std::string_view id);
// Whether the character stands at this NPC, and the NPC would speak to him.
bool near(const Value& profile, std::string_view npc);
// The row of the stage that the quest's record names; empty without a record or for a stage that isn't there.
Value current_stage(const Value& profile, std::string_view id);
// The dialogue of a slot: "offer" or a stage's index as text.
Value scene(const Value& quest, std::string_view slot);
// Whom one talks to there.
Value speaker(const Value& quest, std::string_view slot);
// The option with this id that ends the dialogue; options that lead on are no answers.
Value answer(const Value& scene, std::string_view option_id);
// What choosing the option brings: the branch "then" or "else" of its check, or the option itself.
Value outcome(const Value& option, std::string_view branch);
Value story(const Value& profile);
bool talk_supported(const Value& profile);
// What the first unmet condition says to the player; empty when all are met.
std::string unmet(const Value& profile, const Value& condition);
// The slot of the dialogue that waits to be held; empty when none does.
std::string open_scene(const Value& profile, std::string_view id);
// A stage ends the quest when it says so, or when nothing follows it.
bool is_final(const Value& quest, int64_t stage);
// What the quest pays with that ending, or without one: `rubles` and `rewards`.
Value prize(const Value& quest, std::string_view ending);
// What is said to whoever has finished the quest, and who else could use him: rows of `who` and `text`. Those with
// `until` are left out once one of these quests is done.
Value farewell(const Value& profile, std::string_view id);
// The index of the stage that the journal shows.
int64_t display_stage(const Value& profile, std::string_view id);
// Reputation that the player's answers earned with the NPC.
int64_t talk_points(const Value& profile, std::string_view npc);

// --- Objectives, marks and the tracker (campaign_objectives.cpp)

bool requirements_met(const Value& profile, std::string_view id);
// All is done and the stage's NPC is here.
bool stage_ready(const Value& profile, std::string_view id);
// All is done and only the reward is left.
bool ready_for_turn_in(const Value& profile, std::string_view id);
int64_t ready_count(const Value& profile);
// The key under which a quest record counts the kills of one target: stage, site and enemy.
std::string kill_key(int64_t stage, const Value& target);
int64_t kill_count(const Value& profile, std::string_view id, const Value& target);
// The name of a running quest that would lack such things without so many of them; empty when none would.
std::string quest_in_need(const Value& profile, std::string_view item_id, int64_t spent);
// How many of the radio towers that the stage asks for stand repaired, and the sector where they are.
int64_t radio_count(const Value& profile, const Value& stage);
std::string radio_place(const Value& stage);
// Rows of `key`, `label`, `done`, `have`, `need`, `place`; none unless the quest is active.
Value objectives(const Value& profile, std::string_view id);
// The one thing to do next, as such a row.
Value tracking_goal(const Value& profile, std::string_view id);
// The name of a map, a region of it ("map/region") or a region of the world map.
std::string place_name(std::string_view site);
int indicator_priority(std::string_view state);
// Per NPC the `state` of the mark over his head, and the `level` for "locked".
Value npc_indicators(const Value& profile);
// What the people among a room's objects have for him: "ready", "available" or nothing.
std::string wanted_there(const Value& indicators, const Value& objects);
// All that those marks depend on: equal inputs, equal marks.
Value indicator_inputs(const Value& profile);
// Rows of `id`, `point`, `name`, `ready`, `objective` for the quests' regions on one map.
Value markers(const Value& profile, std::string_view map_id);
Value tracked(const Value& profile);
// Where the quest's stage leads now, as sites ("map/region" or "map"): what is still to find, to beat, to see and to
// repair; with all done, the one who waits for it. What was emptied lately counts only while nothing else is left. None
// where it wants things that lie in no place of their own.
std::vector<std::string> sites_to_go(const Value& profile, std::string_view id);

// --- Coded doors, lairs and quest items in searchable places (campaign_places.cpp)

const Value& lock(std::string_view id);
// The digits that each quest of the lock has revealed, in order; empty texts for the rest.
Value code_fragments(const Value& profile, std::string_view id);
bool lock_open(const Value& profile, std::string_view id);
int64_t code_attempts(const Value& profile, std::string_view id);
double code_retry_at(const Value& profile, std::string_view id);
// These three take the profile's `campaign` record and a camp's lair.
bool lair_beaten(const Value& campaign, const Value& lair);
bool lair_freed(const Value& campaign, const Value& lair);
// Whether its men let the character be: he has yet to talk with them, or they have come to terms.
bool lair_at_peace(const Value& campaign, const Value& lair);
// Whether some quest sends people to this site to beat that enemy.
bool must_fall(std::string_view site, std::string_view enemy);
// How many of an item lie ready for the player somewhere, not counting the site `exclude`.
int64_t waiting_stock(const Value& profile, std::string_view item_id, std::string_view exclude);
// Whether the stage's items were all laid out and then lost, so that they may be laid out again.
bool recovery_lap(const Value& profile, const Value& quest_record, const Value& stage, std::string_view item_id);
// Whether a search of this site must still yield quest items.
bool search_needed(const Value& profile, std::string_view site);

}
