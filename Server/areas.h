// areas.h
// The files that hold commands. At which stage clients send each stands in `command_stages`.
#pragma once
#include "Server/Frame/commands.h"

Commands place_commands();
Commands passage_commands();
Commands walking_commands();
Commands cross_commands();
Commands driving_commands();
Commands arms_commands();
Commands body_commands();
Commands encounter_commands();
Commands search_commands();
Commands lamp_commands();
Commands anomaly_commands();
Commands fishing_commands();
Commands tower_commands();
Commands item_commands();
Commands merchant_commands();
Commands bank_commands();
Commands repair_commands();
Commands black_market_commands();
Commands casino_commands();
Commands dresser_commands();
Commands meeting_commands();
Commands quest_commands();
Commands errand_commands();
Commands season_commands();
Commands talent_commands();
Commands companion_commands();
Commands handiwork_commands();
Commands camp_commands();
Commands well_commands();
Commands ambush_commands();
Commands way_home_commands();
Commands household_commands();
Commands craft_commands();
Commands lesson_commands();
Commands bench_commands();
Commands gang_commands();

inline constexpr Commands (*AREAS[])() = {
    bank_commands,      repair_commands,  black_market_commands, casino_commands,   dresser_commands,
    camp_commands,      well_commands,    ambush_commands,       way_home_commands, household_commands,
    place_commands,     walking_commands, driving_commands,      arms_commands,     body_commands,
    encounter_commands, search_commands,  passage_commands,      lamp_commands,     anomaly_commands,
    fishing_commands,   tower_commands,   item_commands,         merchant_commands, meeting_commands,
    quest_commands,     errand_commands,  season_commands,       talent_commands,   companion_commands,
    handiwork_commands, craft_commands,   lesson_commands,       bench_commands,    cross_commands,
    gang_commands};
