// Every group of enemies in every place of the game, met by players of the place's level: whoever has learnt to fight
// wins, and nobody but newcomers wins who stands there and shoots.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>

#include "Data/Models/adventure_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/travel_model.h"
#include "Tests/Server/fighting_player.h"

namespace {

using enum fighting_player::Habit;

constexpr int FIGHTS = 6;

// What one carries at a level.
std::string_view weapon_of(int64_t level) {
    static constexpr std::array<std::pair<int64_t, std::string_view>, 8> WEAPONS = {{{25, "val"},
                                                                                     {20, "ak47_custom"},
                                                                                     {15, "assault_rifle"},
                                                                                     {10, "aks74u"},
                                                                                     {7, "sks"},
                                                                                     {4, "nagant"},
                                                                                     {2, "pm"},
                                                                                     {1, ""}}};
    return std::ranges::find_if(WEAPONS, [&](const auto& row) { return level >= row.first; })->second;
}

// Great bosses want friends and medicine, and who is far below the place's level is no danger there to anybody.
bool is_a_match(const Value& enemy, int64_t level) {
    constexpr int64_t BELOW = 3;
    return !enemy["world_boss"].boolean() && enemy["level"].whole(1) >= level - BELOW;
}

struct Score {
    int fights = 0;
    int won_by_skill = 0;
    int won_standing = 0;
    // By those who stood there until something hurt them.
    int won_waking = 0;
};

void meet(std::string_view map, std::string_view room, int64_t band, int level, Score& score) {
    for (int i = 0; i < FIGHTS; i++) {
        fighting_player good(i, level, weapon_of(level), map, room, band), idle = good, surprised = good;
        good.fight(knows, 90);
        idle.fight(stands, 90);
        surprised.fight(wakes, 90);
        score.fights++;
        score.won_by_skill += good.has_won();
        score.won_standing += idle.has_won();
        score.won_waking += surprised.has_won();
    }
}

}

// A quarter of all places at a time.
class patrols : public testing::TestWithParam<size_t> {};

TEST_P(patrols, are_won_by_skill_and_not_by_standing_there) {
    size_t place = 0;
    for (const Entry& entry : geometry::scenes()["maps"].entries()) {
        if (place++ % 4 != GetParam())
            continue;
        const int64_t level = travel_model::map_definition(entry.name())["level"].whole(1);
        Score score;
        for (const auto& [room, data] : entry.value["rooms"].entries())
            for (int64_t band = 0; band < static_cast<int64_t>(data["patrols"].size()); band++)
                if (is_a_match(adventure_model::rules()["enemies"][data["patrols"][band]["enemy"].view()], level))
                    meet(entry.name(), room.view(), band, static_cast<int>(level), score);
        // One fight may be good or bad luck.
        EXPECT_GE((score.won_by_skill + 1) * 100, score.fights * 85) << entry.name();
        // The first blow is a warning.
        EXPECT_GE((score.won_waking + 1) * 100, score.fights * 60) << entry.name();
        // Bites leave newcomers time to learn: some win before they have.
        if (level > 2) {
            EXPECT_LE((score.won_standing - 1) * 100, score.fights * 20) << entry.name();
        }
        RecordProperty(std::string(entry.name()), std::to_string(score.won_by_skill) + "/" +
                                                      std::to_string(score.won_standing) + "/" +
                                                      std::to_string(score.fights));
    }
}

INSTANTIATE_TEST_SUITE_P(of_places, patrols, testing::Range<size_t>(0, 4));
