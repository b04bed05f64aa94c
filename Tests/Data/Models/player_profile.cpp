// The check that every profile passes, against the game's own definitions.
#include "Data/Models/player_profile.h"

#include "Data/Models/starter_profile.h"
#include "Tests/Data/Models/changed.h"
#include "Tests/Data/Models/definitions.h"
#include "Tests/Data/Models/whole_profile.h"

namespace {

// Full check of a single profile, with no earlier state to lean on; the three-argument form of
// is_valid used further down may look at part of it only.
bool passes(const Value& profile) {
    return player_profile::is_valid(profile);
}

// fault() gives back empty text for a sound profile. Comparing with "" instead of asking for a
// boolean makes a failing run print which part was refused.
TEST(profile, of_a_new_character_is_valid) {
    EXPECT_EQ(player_profile::fault(starter_profile::make("c1", "Волк", 1.7e9)), "");
    EXPECT_EQ(player_profile::fault(whole_profile()), "");
}

// One field of a sound profile is altered per case, so a refusal can be put down to that field.
// Paths are dotted, and a number steps into a list: "inventory.0.condition" is the condition of
// the first thing in the backpack.
TEST(profile, falls_with_any_damaged_field) {
    // Where a field has a limit, the value lies just past it: level 0, radiation 101, hunger
    // 100.5, and 2147483648 rubles, one more than a signed 32-bit number holds. Others have the
    // wrong type or name something the definitions don't know.
    const Change damages[] = {
        {"id", R"("")"},
        {"location", "5"},
        {"display_name", R"("Волк ")"},
        {"level", "0"},
        {"xp", "-1"},
        {"health", "1000000"},
        {"stamina", "1.5"},
        {"radiation", "101"},
        {"base_stats.luck", "1"},
        {"stats.armor", "9998"},
        {"rubles", "2147483648"},
        {"zps", "-1"},
        {"premium_until", "1e12"},
        {"black_market.revision", "3"},
        {"feature_access.casino", "true"},
        {"feature_access.battle_pass", "1"},
        {"needs.hunger", "100.5"},
        {"needs.medicine_ready_at", "-1"},
        {"medicine_slot", "null"},
        {"travel.map_id", R"("atlantis")"},
        {"travel.journey", "5"},
        {"travel.cordon.projectiles", R"([{"id": 5}])"},
        {"adventure.quest_state", R"("lost")"},
        {"adventure.encounter.phase", R"("peace")"},
        {"workshop.xp_recipes", R"(["perpetual_motion"])"},
        {"campaign.tracked", R"(["nothing"])"},
        {"equipment.tail", "null"},
        {"equipment.feet", R"({"instance_id": "item_bread", "definition_id": "bread"})"},
        {"inventory.0.condition", "-1"},
        {"inventory.0.definition_id", R"("unobtainium")"},
        {"inventory.0.bound_owner", R"("somebody else")"},
        {"inventory.0.instance_id", R"("item_bread")"},
        {"bank.items.0.instance_id", R"("item_bread")"},
        {"vision.revision", "-1"},
        {"pets.active", R"("dragon")"},
        {"reputation.schema", "2"},
        {"battle_pass.season", R"("another")"},
        {"casino.revision", "1"},
        {"remote_repair.last", "5"},
        {"trade_cooldowns.beken/tea", "-1"},
        {"talents.flying", "1"},
        {"achievements.earned.nothing", "5"},
        {"radio.repaired", R"(["babel"])"},
        {"field_record.entries", R"(["nothing"])"},
        {"pvp.enabled", "1"},
        {"energy", "5"},
    };
    for (const Change& damage : damages) {
        // whole_profile() is built anew in each round, otherwise the damages would pile up and
        // later cases would fail for an earlier reason.
        const Value profile = changed(whole_profile(), damage);
        EXPECT_FALSE(passes(profile)) << damage.path << " = " << damage.json;
        // It shows as well when nothing but this key is checked anew.
        const Value keys = Value::record({{damage.path.substr(0, damage.path.find('.')), true}});
        // Here keys holds the top-level name alone: "needs.hunger" gives {"needs": true}. A path
        // without a dot stays whole, because find() returns npos and substr() then reads to the
        // end.
        EXPECT_FALSE(player_profile::is_valid(profile, whole_profile(), keys)) << damage.path;
    }
    // Empty text instead of JSON takes the field out. Absence of one of these keys is enough for a
    // refusal.
    for (const char* key : {"id", "display_name", "location", "level", "xp", "health", "stamina", "radiation", "stats",
                            "base_stats", "rubles", "needs", "travel", "adventure", "equipment", "inventory"})
        EXPECT_FALSE(passes(changed(whole_profile(), {key, ""}))) << key;
    // A profile has to be a filled record before its fields matter: a default value, a list and a
    // bare text are refused.
    EXPECT_FALSE(passes({}) || passes(Value::list()) || passes("profile"));
}

TEST(profile, names_the_part_that_is_refused) {
    struct Case {
        Change damage;
        const char* place;
    };
    // The place may be shorter than the damaged path. A bad quantity is named down to the field,
    // but an unknown definition_id in the bank is reported for the whole item, as "bank/items/0".
    const Case cases[] = {
        {{"travel.cordon.drive", "5"}, "travel/cordon/drive"},
        {{"needs.hunger", "100.5"}, "needs/hunger"},
        {{"inventory.3.quantity", "-1"}, "inventory/3/quantity"},
        {{"bank.items.0.definition_id", "\"unheard_of\""}, "bank/items/0"},
        {{"adventure.areas.nowhere", "{}"}, "adventure/areas/nowhere"},
    };
    for (const Case& one : cases) {
        // GetCapturedStderr() also ends the capture, which has to happen before the next round can
        // start another one.
        testing::internal::CaptureStderr();
        player_profile::tell_fault("Refused", changed(whole_profile(), one.damage));
        EXPECT_EQ(testing::internal::GetCapturedStderr(),
                  "Refused: unsound \"" + std::string(one.place) + "\" of Волк_07\n");
    }
}

// is_valid takes the new profile, an earlier one and a record whose keys tell what changed. The
// same damage is passed through with different companions to show when the short check applies.
TEST(profile, is_checked_again_only_where_it_changed) {
    Value damaged = whole_profile();
    damaged.set("rubles", -1);
    const Value casino = R"({"casino": true})"_json;
    // Accepted despite the negative rubles: the keys name casino alone, so rubles are not looked
    // at.
    EXPECT_TRUE(player_profile::is_valid(damaged, whole_profile(), casino));
    // Without keys the earlier profile saves no work, and the full check finds the rubles.
    EXPECT_FALSE(player_profile::is_valid(damaged, whole_profile()));
    // Without an earlier profile the keys count for nothing.
    EXPECT_FALSE(player_profile::is_valid(damaged, {}, casino));
    // A changed id calls for the full check too: rubles are refused here although the keys don't
    // list them.
    EXPECT_FALSE(player_profile::is_valid(damaged, whole_profile(), R"({"casino": true, "id": true})"_json));

    // The keys don't mention id here, but the two profiles differ in it, and that alone brings
    // back the full check.
    Value somebody_else = damaged;
    somebody_else.set("id", "c2");
    EXPECT_FALSE(player_profile::is_valid(somebody_else, whole_profile(), casino));

    // The adventure is looked at whatever changed.
    damaged.set({"adventure", "sequence"}, -1);
    // The rubles are still damaged, yet they passed above with these same keys, so the refusal
    // comes from the adventure.
    EXPECT_FALSE(player_profile::is_valid(damaged, whole_profile(), casino));
}

class worn : public testing::Test {
protected:
    // A new character with these things on: slot, item.
    static Value wearing(std::initializer_list<std::pair<const char*, const char*>> worn, double condition = 100) {
        Value profile = starter_profile::make("c1", "Волк", 1.7e9);
        for (const auto& [slot, id] : worn) {
            // One name serves as both instance and definition, so the same name in two slots means
            // one single thing worn twice, not two alike.
            const Value item = Value::record({{"instance_id", id}, {"definition_id", id}, {"condition", condition}});
            // A thing worn in two slots goes into the backpack once. A second copy there would
            // repeat its instance_id and blur the reason for a refusal.
            if (!profile["inventory"].contains(item))
                profile.add("inventory", item);
            profile.set({"equipment", slot}, item);
        }
        return profile;
    }

    // A member, so that these definitions last as long as the test that uses them.
    Definitions _definitions{{"items.json", R"({"items": [
        {"id": "coat", "slots": ["chest", "armor"]},
        {"id": "hat", "slots": ["head"]},
        {"id": "goggles", "slots": ["night_vision"]}]})"_json}};
};

TEST_F(worn, things_fit_their_slot_and_are_whole) {
    EXPECT_TRUE(passes(wearing({{"chest", "coat"}, {"head", "hat"}, {"night_vision", "goggles"}})));
    EXPECT_FALSE(passes(wearing({{"head", "coat"}})));
    // The coat fits either slot, but one instance can't fill both at once.
    EXPECT_FALSE(passes(wearing({{"chest", "coat"}, {"armor", "coat"}})));
    // A thing with condition 0 can't be worn, even in a slot that fits it.
    EXPECT_FALSE(passes(wearing({{"chest", "coat"}}, 0)));
}

// The exception works one way: goggles list night_vision alone and still pass on the head, while a
// hat doesn't pass in the place for goggles.
TEST_F(worn, goggles_may_sit_on_the_head_while_their_place_is_free) {
    EXPECT_TRUE(passes(wearing({{"head", "goggles"}})));
    EXPECT_FALSE(passes(wearing({{"night_vision", "hat"}})));
    // The night_vision key may be missing altogether, whereas an unknown slot is refused even with
    // null in it.
    const Value without_place = changed(wearing({{"head", "goggles"}}), {"equipment.night_vision", ""});
    EXPECT_TRUE(passes(without_place));
    EXPECT_FALSE(passes(changed(without_place, {"equipment.tail", "null"})));
}

TEST(display_name, says_why_it_refuses) {
    struct Case {
        const char* typed;
        const char* name;
        const char* error;
    };
    const char* const length = "Имя должно содержать от 3 до 24 символов.";
    const char* const letters = "Допустимы буквы, цифры, пробел, дефис и подчёркивание.";
    // Outer spaces are cut before counting, so " Ян " has 2 characters; its name is still
    // returned, while a forbidden character empties it. Characters are counted, not bytes: the 24
    // of the longest accepted name take far more than 24 bytes in UTF-8.
    const Case cases[] = {
        {" Ян ", "Ян", length},
        {"Волк!", "", letters},
        {"Во\nлк", "", letters},
        {"Волк\xff", "", letters},
        {" Волк_07 ", "Волк_07", ""},
        {"двадцать четыре символа-", "двадцать четыре символа-", ""},
        {"двадцать пять символов --", "двадцать пять символов --", length},
    };
    for (const Case& c : cases) {
        const Value answer = player_profile::validate_display_name(c.typed);
        // An empty error text starts with its terminating zero, so ok is expected exactly when no
        // error is.
        EXPECT_EQ(answer, Value::record({{"ok", *c.error == 0}, {"name", c.name}, {"error", c.error}})) << c.typed;
    }
}

}
