/*
 * Checks that one record can be turned into another by a patch: difference() writes down removed
 * paths and changed paths with their new values, and apply() replays them on the record whose base
 * name matches. Fixed cases pin the form of a patch and the reasons for refusing one; seeded
 * random mutations then try the round trip and damaged patches. A refusal shows as an empty
 * result, so callers have to tell it from a patched record by that. The tests share one constant
 * profile, which apply() must leave as it was.
 */
#include "Data/Models/profile_patch.h"

#include "Tests/Data/Models/definitions.h"
#include "Tests/Data/Models/mutations.h"

namespace {

const Value PROFILE = R"({
    "id": "c1", "level": 3,
    "travel": {"map_id": "world", "cordon": {"room": "yard", "riding": false, "point": [10, 20]}},
    "inventory": [{"instance_id": "a", "quantity": 1}, {"instance_id": "b", "quantity": 2}]
})"_json;

TEST(profile_patch, changes_and_removes_what_its_paths_name) {
    // In format 2 a path may step into a list by number, and 1.0 counts as index 1. The profile
    // has no "dust", so a changed path can add a key as well as replace one.
    const Value patch = R"({"base": "r1", "format": 2,
        "removed": [["level"], ["travel", "cordon", "room"], ["travel", "cordon", "point"]],
        "changed": [[["travel", "cordon", "riding"], true], [["inventory", 1.0, "quantity"], 5], [["dust"], {"red": 1}]]
    })"_json;
    // apply() fills this with the top-level keys it touched, however deep the path went:
    // ["travel", "cordon", "riding"] gives "travel". It is the same form of record that
    // player_profile::is_valid takes as its keys.
    Value changed = Value::record();
    const Value result = profile_patch::apply(PROFILE, "r1", patch, &changed);
    EXPECT_EQ(result, R"({
        "id": "c1", "dust": {"red": 1},
        "travel": {"map_id": "world", "cordon": {"riding": true}},
        "inventory": [{"instance_id": "a", "quantity": 1}, {"instance_id": "b", "quantity": 5}]
    })"_json);
    EXPECT_EQ(changed, R"({"level": true, "travel": true, "inventory": true, "dust": true})"_json);
    EXPECT_EQ(PROFILE["travel"]["cordon"]["riding"], false);
    EXPECT_TRUE(same(result["inventory"][0], PROFILE["inventory"][0]));
}

TEST(profile_patch, is_refused_whole_when_any_of_it_does_not_fit) {
    // A later misfit undoes earlier steps that fit: "level" exists, but the patch that also
    // removes "energy" is refused whole, as is one that removes "level" twice. Without format 2 a
    // path can't enter a list. With it, an item can be changed but not removed, and index 2 is
    // past the end of a list of two, so lists don't grow this way.
    const char* const misfits[] = {
        R"(null)",
        R"([])",
        R"({"base": "r0", "changed": [], "removed": []})",
        R"({"changed": [], "removed": []})",
        R"({"base": "r1", "removed": []})",
        R"({"base": "r1", "changed": [], "removed": {}})",
        R"({"base": "r1", "format": 3, "changed": [], "removed": []})",
        R"({"base": "r1", "format": "2", "changed": [], "removed": []})",
        R"({"base": "r1", "changed": [], "removed": [["energy"]]})",
        R"({"base": "r1", "changed": [], "removed": [["level"], ["inventory"], ["level"]]})",
        R"({"base": "r1", "changed": [], "removed": [["level"], ["energy"]]})",
        R"({"base": "r1", "changed": [], "removed": [[]]})",
        R"({"base": "r1", "changed": [], "removed": [{"a": 1}]})",
        R"({"base": "r1", "changed": [], "removed": ["level", 1, null]})",
        R"({"base": "r1", "changed": [], "removed": [["level"], {"a": 1}]})",
        R"({"base": "r1", "format": 2, "changed": [], "removed": [["inventory", 0]]})",
        R"({"base": "r1", "changed": [[["level"], 4], [["inventory", 0], {}]], "removed": []})",
        R"({"base": "r1", "format": 2, "changed": [[["inventory", 2], {}]], "removed": []})",
        R"({"base": "r1", "format": 2, "changed": [[["inventory", -1], {}]], "removed": []})",
        R"({"base": "r1", "format": 2, "changed": [[["inventory", 0.5], {}]], "removed": []})",
        R"({"base": "r1", "format": 2, "changed": [[["inventory", "0"], {}]], "removed": []})",
        R"({"base": "r1", "changed": [[["bank", "level"], 1]], "removed": []})",
        R"({"base": "r1", "changed": [[["level", "x"], 1]], "removed": []})",
        R"({"base": "r1", "changed": [[[""], 1]], "removed": []})",
        R"({"base": "r1", "changed": [[["level"], 1, 2]], "removed": []})",
        R"({"base": "r1", "changed": [["level", 1]], "removed": []})",
    };
    for (const char* patch : misfits)
        EXPECT_TRUE(profile_patch::apply(PROFILE, "r1", *json::read(patch)).empty()) << patch;
    // An empty base name is refused even though both sides agree on it.
    EXPECT_TRUE(profile_patch::apply(PROFILE, "", R"({"base": "", "changed": [], "removed": []})"_json).empty());
}

TEST(profile_patch, reaches_24_levels_down_and_no_further) {
    // The record is 25 levels deep, one more than a path may go. The last path therefore leads to
    // a value that exists, and its refusal comes from the depth, not from a missing key.
    Value nested = 1;
    for (int level = 0; level < 25; level++)
        nested = Value::record({{"a", nested}});
    Value path = Value::list();
    for (int step = 1; step <= 25; step++) {
        path.add("a");
        const Value patch = Value::record(
            {{"base", "r"}, {"changed", Value::list({Value::list({path, 2})})}, {"removed", Value::list()}});
        EXPECT_EQ(profile_patch::apply(nested, "r", patch).empty(), step == 25) << step;
    }
}

TEST(profile_patch, of_a_difference_leads_from_one_record_to_the_other) {
    // The fixed seed makes a failing round come up again on the next run.
    Random random(1);
    for (int round = 0; round < 3000; round++) {
        const Value before = round % 2 ? PROFILE : mutations::mutated(PROFILE, random);
        Value after = before;
        // In every fifth round nothing is mutated here, so a patch between equal records is tried
        // too.
        for (int i = 0; i < round % 5; i++)
            after = mutations::mutated(after, random);
        // These pairs can't make the round trip: an empty result would look like a refusal, and a
        // path with an empty key is refused.
        if (!before.is_record() || !after.is_record() || before.empty() || after.empty() || before.has("") ||
            after.has(""))
            continue;
        // Written out beforehand, so that a change made to the original in place would show up in
        // the text.
        const std::string untouched = json::write(before);
        for (const int format : {1, 2}) {
            const Value patch = profile_patch::difference(before, after, "r", format);
            ASSERT_EQ(profile_patch::apply(before, "r", patch), after) << json::write(patch);
        }
        ASSERT_EQ(json::write(before), untouched);
    }
}

// Whatever a server may send: it fits, or it is refused.
TEST(profile_patch, of_any_form_breaks_nothing) {
    Random random(2);
    const Value sound = R"({"base": "r", "format": 2, "removed": [["level"], ["travel", "map_id"]],
        "changed": [[["inventory", 1, "quantity"], 5], [["travel", "cordon", "room"], "shop"]]})"_json;
    for (int round = 0; round < 5000; round++) {
        Value patch = sound;
        // Counting from 0 with <= gives one to four mutations, so the sound patch is never tried
        // unaltered.
        for (int i = 0; i <= round % 4; i++)
            patch = mutations::mutated(patch, random);
        Value changed = Value::record();
        // A refusal is an empty record, so this holds for both outcomes.
        ASSERT_TRUE(profile_patch::apply(PROFILE, "r", patch, &changed).is_record()) << json::write(patch);
    }
}

TEST(profile_patch, of_a_small_difference_is_small) {
    Value after = PROFILE;
    after.set({"inventory", 1, "quantity"}, 7);
    after.set({"travel", "cordon", "point"}, Value::list({11, 20}));
    // The list of records is entered by index and one quantity sent, while the list of numbers is
    // replaced whole. Format 2 is what difference() writes when none is asked for.
    EXPECT_EQ(profile_patch::difference(PROFILE, after, "r1"), R"({"base": "r1", "format": 2, "removed": [],
        "changed": [[["travel", "cordon", "point"], [11, 20]], [["inventory", 1, "quantity"], 7]]})"_json);
}

}
