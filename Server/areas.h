// areas.h
// The files that hold commands, each under the stage at which clients send them. One stage may have several.
#pragma once
#include "Server/Frame/commands.h"

Commands place_commands();
Commands passage_commands();
Commands walking_commands();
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

struct Area {
    std::string_view stage;
    Commands (*commands)();
};

inline constexpr Area AREAS[] = {
    {"adventure", bank_commands},      {"adventure", repair_commands}, {"adventure", black_market_commands},
    {"adventure", casino_commands},    {"workshop", dresser_commands}, {"workshop", camp_commands},
    {"workshop", well_commands},       {"adventure", ambush_commands}, {"travel", way_home_commands},
    {"workshop", household_commands},  {"travel", place_commands},     {"travel", walking_commands},
    {"travel", driving_commands},      {"travel", arms_commands},      {"travel", body_commands},
    {"adventure", encounter_commands}, {"adventure", search_commands}, {"travel", passage_commands},
    {"travel", lamp_commands},         {"travel", anomaly_commands},   {"travel", fishing_commands},
    {"adventure", tower_commands},     {"inventory", item_commands},   {"trade", merchant_commands},
    {"adventure", meeting_commands},   {"adventure", quest_commands},  {"adventure", errand_commands},
    {"adventure", season_commands},    {"adventure", talent_commands}, {"adventure", companion_commands},
    {"workshop", handiwork_commands},  {"workshop", craft_commands},   {"workshop", lesson_commands},
    {"workshop", bench_commands},
};
