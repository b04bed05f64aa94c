// What the character meets and collects on the way: radio towers, the journal, achievements, guides, pets, the doctor.
#include "Data/Models/achievement_model.h"
#include "Data/Models/doctor_quest.h"
#include "Data/Models/field_record.h"
#include "Data/Models/guide_model.h"
#include "Data/Models/pet_model.h"
#include "Data/Models/radio_model.h"
#include "Tests/Data/Models/changed.h"
#include "Tests/Data/Models/definitions.h"

namespace {

const Value TOWERS = R"({"quest_id": "voices", "fuse_id": "fuse", "towers": [
    {"id": "north", "location_id": "hill"}, {"id": "aurora_one", "location_id": "hill", "quest_id": "echo"}]})"_json;

}

TEST(radio, accepts_only_sound_records) {
    const Definitions definitions = {{"radio.json", TOWERS}};
    const Value profile = R"({"radio": {"repaired": ["north"], "serial": 3.0,
        "job": {"id": "radio_3", "tower_id": "north", "start": 5, "end": 6.5, "hold_until": 0}}})"_json;
    const Change changes[] = {
        {"radio", "", true},
        {"radio", "null"},
        {"radio.job", "null", true},
        {"radio.job", ""},
        {"radio.job", "[]"},
        {"radio.job.end", "5"},
        {"radio.job.hold_until", "-1"},
        {"radio.job.tower_id", R"("south")"},
        {"radio.repaired", R"(["north", "north"])"},
        {"radio.repaired", R"(["south"])"},
        {"radio.repaired", "{}"},
        {"radio.serial", "2.5"},
        {"radio.serial", "-1"},
    };
    expect_validity(radio_model::valid, profile, changes);
    // The lamp of its place turns green.
    EXPECT_TRUE(radio_model::repaired_in(profile, "hill"));
    EXPECT_FALSE(radio_model::repaired_in(profile, "north"));
}

// A content pack may forget it.
TEST(radio, stands_a_tower_without_an_id) {
    const Definitions definitions = {
        {"radio.json", R"({"quest_id": "hunt", "towers": [{"location_id": "hill"}]})"_json}};
    EXPECT_FALSE(radio_model::active(Value::record(), ""));
}

TEST(radio, hands_out_the_fuses_that_are_missing) {
    const Definitions definitions = {{"radio.json", TOWERS}};
    struct Case {
        const char* profile;
        int64_t missing;
    };
    const Case cases[] = {
        {"{}", 0},
        {R"({"campaign": {"quests": {"voices": {}}}})", 1},
        {R"({"campaign": {"quests": {"voices": {}, "echo": {}}}})", 2},
        {R"({"campaign": {"quests": {"voices": {}, "echo": {"abandoned": true}}}})", 1},
        {R"({"campaign": {"quests": {"voices": {}, "echo": {}}}, "radio": {"repaired": ["north"]}})", 1},
        {R"({"campaign": {"quests": {"voices": {}, "echo": {}}}, "bank": {"items": [{"definition_id": "fuse"}]}})", 1},
        {R"({"campaign": {"quests": {"voices": {}, "echo": {}}}, "workshop": {"pending": [{"id": "fuse", "count": 5}]}})",
         0},
    };
    for (const Case& c : cases)
        EXPECT_EQ(radio_model::missing_fuses(json::read(c.profile).value()), c.missing) << c.profile;
}

TEST(field_record, keeps_discoveries_through_renamed_articles) {
    const Definitions definitions = {
        {"encyclopedia.json", R"({"entries": {"item:knife": {}, "npc:foma": {}, "enemy:wolf": {}},
        "article_aliases": {"item:blade": "item:knife", "npc:foma": "enemy:wolf"}})"_json}};
    const Value profile = R"({"field_record": {"revision": 1, "entries": ["npc:foma", "item:knife"],
        "counters": {"kills": 1e15}, "last_encounter": ""}})"_json;
    const Change changes[] = {
        {"field_record", "", true},
        {"field_record.revision", "2"},
        {"field_record.entries", R"(["item:blade"])"},
        {"field_record.entries", R"(["item:knife", "item:knife"])"},
        {"field_record.counters.kills", "-1"},
        {"field_record.counters.kills", "2e15"},
        {"field_record.counters", "[]"},
        {"field_record.last_encounter", ""},
    };
    expect_validity(field_record::valid, profile, changes);
    EXPECT_EQ(field_record::known_entries(R"({"field_record": {"entries":
        ["item:blade", "npc:foma", "item:knife", "enemy:wolf", "gone", 5]}})"_json),
              R"(["item:knife", "enemy:wolf"])"_json);
}

TEST(achievements, measure_progress) {
    const Definitions definitions = {{"radio.json", TOWERS},
                                     {"achievements.json", R"({"atlas": "a.png", "art_rows": [0, 384, 768], "cards": [
        {"id": "hunter", "metric": "kills", "required": 10, "art_cell": 6}, {"id": "signal", "metric": "radio_siberia", "required": 5}]})"_json}};
    const Value profile =
        R"({"achievements": {"revision": 1, "earned": {"signal": 5}}, "radio": {"repaired": ["north", "aurora_one"]},
        "field_record": {"counters": {"kills": 7, "radio": 99}}})"_json;
    const Value hunter = achievement_model::card("hunter");
    EXPECT_EQ(achievement_model::progress(profile, hunter), 7);
    EXPECT_EQ(achievement_model::progress(changed(profile, {"field_record.counters.kills", "11"}), hunter), 10);
    EXPECT_EQ(achievement_model::progress(profile, achievement_model::card("signal")), 5);
    EXPECT_EQ(achievement_model::values(profile)["radio"], 2);
    EXPECT_EQ(achievement_model::values(profile)["radio_siberia"], 1);
    EXPECT_EQ(achievement_model::art(hunter).region, Rect(0.5, 0.25, 0.25, 0.25));

    const Change changes[] = {
        {"achievements", "", true},           {"achievements.revision", "0"},
        {"achievements.earned.signal", "0"},  {"achievements.earned.signal", "1e12"},
        {"achievements.earned.unknown", "5"}, {"achievements.earned", "null"},
    };
    expect_validity(achievement_model::valid, profile, changes);
}

TEST(guides, offer_places_already_seen) {
    const Definitions definitions = {
        {"guides.json", R"({"fares": {"village": {"town": 50, "port": 20, "mine": 20, "moon": 1}}})"_json},
        {"world.json",
         R"({"maps": {"town": {"name": "Город"}, "port": {"name": "Порт"}, "mine": {"name": "Карьер", "level": 8}}})"_json}};
    Value profile = R"({"level": 3, "rubles": 30, "campaign": {"visits": {"town": 1, "port": 1, "mine": 1}}})"_json;
    EXPECT_EQ(guide_model::offers(profile, "village"), R"([
        {"map_id": "mine", "name": "Карьер", "level": 8, "price": 20, "why": "level"},
        {"map_id": "port", "name": "Порт", "level": 1, "price": 20, "why": ""},
        {"map_id": "town", "name": "Город", "level": 1, "price": 50, "why": "money"}])"_json);
    profile.set("all_locations_access", true);
    EXPECT_EQ(guide_model::offers(profile, "village")[0]["why"], "");
    EXPECT_TRUE(guide_model::offers(profile, "town").empty());
}

TEST(pets, accompany_who_is_able_to_lead_them) {
    const Definitions definitions = {{"pets.json", R"({"pets": [{"id": "dog", "level": 5}, {"id": "cat"}]})"_json}};
    const Value profile = R"({"level": 5, "pets": {"owned": ["cat", "dog"], "active": "dog", "revision": 2.0}})"_json;
    EXPECT_EQ(pet_model::active(profile)["id"], "dog");
    EXPECT_TRUE(pet_model::active(changed(profile, {"level", "4"})).empty());
    EXPECT_TRUE(pet_model::active(changed(profile, {"pets.active", R"("cat")"})).empty());
    const Change changes[] = {
        {"pets", "", true},
        {"pets", "[]"},
        {"pets.name", "1"},
        {"pets.active", R"("")", true},
        {"pets.owned", R"(["cat"])"},
        {"pets.owned", R"(["dog", "dog"])"},
        {"pets.owned", R"(["dog", "fox"])"},
        {"pets.revision", "1.5"},
        {"pets.revision", "1e12"},
        {"pets.revision", "-1"},
    };
    expect_validity(pet_model::valid, profile, changes);
}

TEST(doctor_quest, is_ready_while_everything_is_carried) {
    const Definitions definitions = {
        {"adventure.json", R"({"doctor_quest": {"requirements": {"herb": 2, "vial": 1}}})"_json}};
    Value profile = R"({"inventory": [{"definition_id": "herb", "quantity": 2}, {"definition_id": "vial"}]})"_json;
    EXPECT_EQ(doctor_quest::state(profile), "available");
    profile.set({"doctor_quest", "state"}, "active");
    EXPECT_EQ(doctor_quest::state(profile), "ready");
    profile.remove({"inventory", 1});
    EXPECT_EQ(doctor_quest::state(profile), "active");
    profile.set({"doctor_quest", "state"}, "claimed");
    EXPECT_EQ(doctor_quest::state(profile), "claimed");
}
