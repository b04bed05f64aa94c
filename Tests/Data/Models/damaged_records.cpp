// Whatever a server sends: the checks answer, and what they let through can be read by every rule.
// A longer run: FUZZ_ROUNDS=1000000 build/checked/tests/test_models --gtest_filter=damaged_records.*
#include <cstdlib>

#include "Data/Models/character_stats.h"
#include "Data/Models/equipment_level.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/profile_patch.h"
#include "Data/Models/server_directory.h"
#include "Data/Models/survival_model.h"
#include "Data/Models/travel_model.h"
#include "Tests/Data/Models/definitions.h"
#include "Tests/Data/Models/mutations.h"
#include "Tests/Data/Models/whole_profile.h"

namespace {

int rounds() {
    const char* asked = std::getenv("FUZZ_ROUNDS");
    return asked ? std::atoi(asked) : 3000;
}

Value damaged(Value record, Random& random) {
    for (int64_t times = random.whole(1, 3); times > 0; times--)
        record = mutations::mutated(record, random);
    return record;
}

// What pages and the field ask of every profile that they get.
void read_everywhere(Value profile) {
    inventory_capacity::summary(profile);
    equipment_level::average(profile);
    survival_model::active_statuses(profile, 1.7e9 + 60);
    survival_model::speed_multiplier(profile, 1.7e9 + 60);
    travel_model::motion_preview(profile, 1.7e9 + 60);
    survival_model::advance(profile, 1.7e9 + 600);
    character_stats::refresh(profile);
}

TEST(damaged_records, are_answered_and_never_crash) {
    int accepted = 0;
    for (int round = 0; round < rounds(); round++) {
        Random random(round);
        const Value profile = damaged(whole_profile(), random);
        const Value patch = profile_patch::difference(whole_profile(), profile, "r");
        Value changed = Value::record();
        const Value patched = profile_patch::apply(whole_profile(), "r", damaged(patch, random), &changed);
        player_profile::is_valid(patched, whole_profile(), changed);
        if (player_profile::is_valid(profile)) {
            accepted++;
            read_everywhere(profile);
        }
        server_directory::valid(profile);
        game_data::valid_channel(profile);
    }
    // Much of a profile is free, so some damage must pass; without it the readers were never tried.
    EXPECT_GT(accepted, rounds() / 100);
}

}
