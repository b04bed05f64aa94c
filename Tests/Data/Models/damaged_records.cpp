// Whatever a server sends: the checks answer, and what they let through can be read by every rule.
// A longer run: FUZZ_ROUNDS=1000000 build/checked/tests/test_models --gtest_filter='damaged_records.*'
#include <gtest/gtest.h>

#include <cstdlib>

#include "Data/Models/area_progress.h"
#include "Data/Models/bank_model.h"
#include "Data/Models/death_marker.h"
#include "Data/Models/doctor_quest.h"
#include "Data/Models/equipment_level.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/fishing_model.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/guide_model.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_inspection.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/premium_model.h"
#include "Data/Models/profile_patch.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/repair_model.h"
#include "Data/Models/reputation_model.h"
#include "Data/Models/server_directory.h"
#include "Data/Models/shelter_model.h"
#include "Data/Models/transport_model.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/vision_model.h"
#include "Tests/Data/Models/mutations.h"
#include "Tests/Data/Models/whole_profile.h"

namespace {

constexpr double LATER = veteran::NOW + 60;

int rounds() {
    const char* asked = std::getenv("FUZZ_ROUNDS");
    return asked ? std::atoi(asked) : 1000;
}

Value damaged(Value record, Random& random) {
    for (int64_t times = random.whole(1, 3); times > 0; times--)
        record = mutations::mutated(record, random);
    return record;
}

// Damage in records that the check leaves alone, since the client only reads them.
Value loosened(Value profile, Random& random) {
    for (const char* key :
         {"professions", "shelter", "workshop", "campaign", "doctor_quest", "fishing", "gang", "anomaly"})
        profile.set(key, damaged(profile[key], random));
    return profile;
}

void read_items(const Value& profile, Random& random) {
    const Value& inventory = profile["inventory"];
    const Value item = inventory[random.whole(0, static_cast<int64_t>(inventory.size()))];
    const std::string id = item["definition_id"].text();
    item_catalog::condition_summary(item);
    item_catalog::charge_summary(item);
    item_inspection::facts(item);
    item_inspection::comparison_facts(profile, item, "primary_weapon");
    profession_model::dismantle_parts(profile, item);
    profession_model::salvage_chance(profile, id);
    merchant_model::sale_price("beken", item, profile);
    repair_model::provider_quote(profile, item);
    bank_model::storable(profile, item);
    inventory_capacity::summary(profile);
    equipment_level::average(profile);
    fishing_model::gear(profile, "fishing_rod");
    field_loadout::medicine(profile);
    vision_model::active(profile, "flashlight");
    transport_model::available(profile);
}

void read_quests(const Value& profile, Random& random) {
    const Value& quests = campaign_model::data()["quests"];
    const std::string quest = quests[random.whole(0, static_cast<int64_t>(quests.size()) - 1)]["id"].text();
    campaign_model::objectives(profile, quest);
    campaign_model::tracking_goal(profile, quest);
    campaign_model::open_scene(profile, quest);
    campaign_model::display_stage(profile, quest);
    campaign_model::npc_indicators(profile);
    campaign_model::indicator_inputs(profile);
    campaign_model::markers(profile, profile["travel"]["map_id"].text());
    campaign_model::search_needed(profile, "burned_ozerki/ash_street");
    reputation_model::rank(profile, "beken");
    achievement_model::values(profile);
    field_record::known_entries(profile);
    doctor_quest::enough(profile);
    radio_model::missing_fuses(profile);
}

void read_work(const Value& profile) {
    for (const char* profession : profession_model::ORDER) {
        const Value row = profession_model::active(profile, profession);
        profession_model::talent_points(row);
        profession_model::color(row, 5);
        profession_model::cap(row);
        shelter_model::bench_here(profile, profession);
    }
    shelter_model::next_level(profile);
    shelter_model::can_pay(profile, shelter_model::bench_cost("cook", 2), 5);
}

void read_places(const Value& profile) {
    adventure_model::incoming_range(profile);
    adventure_model::target_enemy(profile);
    adventure_model::locked(profile);
    area_progress::quest_search_needed(profile, "burned_ozerki/ash_street");
    death_marker::collect(profile);
    pvp_model::crosses(profile, LATER);
    guide_model::offers(profile, "razdolye");
    gang_model::npc_open(profile, "beken");
    shelter_model::candidates(profile, "door");
    shelter_model::offer(profile, "bench_a");
    shelter_model::repairs(profile, LATER);
    travel_model::can_trade(profile, "beken");
    travel_model::arrival_seconds(profile);
    travel_model::motion_preview(profile, LATER);
    for (const Value& camp : profile["workshop"]["camps"].items())
        workshop_model::near(profile, camp);
}

void let_time_pass(Value profile) {
    premium_model::remaining(profile);
    survival_model::active_statuses(profile, LATER);
    survival_model::speed_multiplier(profile, LATER);
    survival_model::advance(profile, LATER);
    character_stats::refresh(profile);
}

}

TEST(damaged_records, are_answered_and_never_crash) {
    int accepted = 0;
    for (int round = 0; round < rounds(); round++) {
        Random random(round);
        const Value profile = round % 2 ? damaged(whole_profile(), random) : loosened(whole_profile(), random);
        const Value patch = profile_patch::difference(whole_profile(), profile, "r");
        Value changed = Value::record();
        const Value patched = profile_patch::apply(whole_profile(), "r", damaged(patch, random), &changed);
        player_profile::is_valid(patched, whole_profile(), changed);
        if (player_profile::is_valid(profile)) {
            accepted++;
            read_items(profile, random);
            read_quests(profile, random);
            read_work(profile);
            read_places(profile);
            let_time_pass(profile);
        }
        server_directory::valid(profile);
        game_data::valid_channel(profile);
    }
    // Otherwise the readers were hardly tried.
    EXPECT_GT(accepted, rounds() / 4);
}
