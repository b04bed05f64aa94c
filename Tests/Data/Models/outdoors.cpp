// Wells, fishing and campfires.
#include "Data/Models/camp_model.h"
#include "Data/Models/fishing_model.h"
#include "Data/Models/well_model.h"
#include "Tests/Data/Models/definitions.h"

namespace {

// Joins the instance ids in order, so one comparison checks both what was chosen and how it was
// sorted. It is only unambiguous while the ids are single letters.
std::string ids(const Value& items) {
    std::string all;
    for (const Value& item : items.items())
        all += item["instance_id"].text();
    return all;
}

TEST(well, takes_what_its_water_improves) {
    const Definitions definitions{{"world.json", R"({"maps": {
        "farm": {"regions": [{"id": "pump", "well": true, "water_item": "clean_water"}, {"id": "barn"}]},
        "mine": {"regions": [{"id": "pit", "well": true, "water_item": "dirty_water"}]}}})"_json}};
    const Value profile = R"({"travel": {"map_id": "farm"}, "inventory": [
        {"instance_id": "a", "definition_id": "canteen"},
        {"instance_id": "b", "definition_id": "canteen_clean"},
        {"instance_id": "c", "definition_id": "canteen_clean", "servings": 4},
        {"instance_id": "d", "definition_id": "canteen_dirty"},
        {"instance_id": "e", "definition_id": "empty_bottle"}]})"_json;
    const Value clean = well_model::region(profile, "pump");
    // The clean canteen "b" has no servings recorded and counts as full, so it is passed over,
    // while "c" has been started and can be filled up. Clean water is also worth taking in place
    // of the dirty water in "d".
    EXPECT_EQ(ids(well_model::containers(profile, "canteen", clean)), "acd");
    // Dirty water improves less: "d" already holds it and drops out.
    EXPECT_EQ(ids(well_model::containers(profile, "canteen", R"({"water_item": "dirty_water"})"_json)), "ac");
    EXPECT_EQ(ids(well_model::containers(profile, "empty_bottle", clean)), "e");
    EXPECT_TRUE(well_model::region(profile, "barn").empty());
    // The pit is a well, but on another map than the one the profile is on.
    EXPECT_TRUE(well_model::region(profile, "pit").empty());
}

TEST(fishing, offers_the_best_gear_first) {
    const Definitions definitions{{"items.json", R"({"items": [
        {"id": "stick", "fishing_rod": {"power": 0.1}},
        {"id": "spinning", "fishing_rod": {"power": 0.2, "rare": 0.1}},
        {"id": "worm", "fishing_bait": {}}]})"_json}};
    const Value profile = R"({"inventory": [
        {"instance_id": "a", "definition_id": "stick"}, {"instance_id": "b", "definition_id": "worm"},
        {"instance_id": "c", "definition_id": "spinning"}, {"instance_id": "d", "definition_id": "stick"}]})"_json;
    // The spinning rod goes first for its greater power, the two equal sticks keep their inventory
    // order, and the worm is no rod.
    EXPECT_EQ(ids(fishing_model::gear(profile, "fishing_rod")), "cad");
}

TEST(fishing, reads_any_state) {
    // Missing, null, a list instead of a record, and a profile that is itself a list must all read
    // as no fishing.
    for (const char* nothing : {"{}", R"({"fishing": null})", R"({"fishing": [1]})", "[]"}) {
        const Value profile = *json::read(nothing);
        EXPECT_FALSE(fishing_model::casting(profile) || fishing_model::reeling(profile)) << nothing;
        // Missing names read as empty texts, so asking for empty ones must not find a groundbait
        // that isn't there.
        EXPECT_TRUE(fishing_model::groundbait(profile, "", "", 0).empty()) << nothing;
    }
    const Value profile = R"({"fishing": {"map": "lake", "reel": {"step": 1},
        "groundbait": {"map": "lake", "object": "pier", "until": 100}}})"_json;
    EXPECT_TRUE(fishing_model::casting(profile) && fishing_model::reeling(profile));
    EXPECT_FALSE(fishing_model::groundbait(profile, "lake", "pier", 99).empty());
    // The groundbait is gone at "until" itself, not one second after.
    EXPECT_TRUE(fishing_model::groundbait(profile, "lake", "pier", 100).empty());
    EXPECT_TRUE(fishing_model::groundbait(profile, "lake", "bank", 99).empty());
    EXPECT_EQ(fishing_model::tier_color(0), "cfd8c4");
    EXPECT_EQ(fishing_model::tier_color(7), "ffb43b");
}

TEST(campfire, tells_how_long_each_phase_lasts) {
    Value camp = R"({"phase": "unlit", "expires_at": 600, "ignite_start": 10, "ignite_end": 13, "burn_end": 73.5,
        "raw": 2, "stews": [{}], "water": ["dirty_water"]})"_json;
    // Part of a second counts as a whole one: 600 - 11.5 = 588.5 gives 589.
    EXPECT_EQ(camp_model::seconds_left(camp, 11.5), 589);
    // The phase picks which end is counted to: here 13 - 11.5 = 1.5, shown as 2. It has to be set
    // by hand, as the time alone doesn't change it.
    camp.set("phase", "igniting");
    EXPECT_EQ(camp_model::seconds_left(camp, 11.5), 2);
    // The share of the ignition that is done: (11.5 - 10) / (13 - 10) = 0.5.
    EXPECT_EQ(camp_model::kindled(camp, 11.5), 0.5);
    camp.set("phase", "burning");
    EXPECT_EQ(camp_model::seconds_left(camp, 13), 61);
    // Long after burn_end the count stays at 0 and doesn't go negative.
    EXPECT_EQ(camp_model::seconds_left(camp, 80), 0);
    // The fire is already out at the very moment of burn_end.
    EXPECT_FALSE(camp_model::burning(camp, 73.5));
    // Two raw pieces and one more make 3, so the stew and the water are not both counted.
    EXPECT_EQ(camp_model::food(camp), 3);
}

}
