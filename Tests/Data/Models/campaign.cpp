// Story quests: where they stand, what they ask for, whom and what they mark.
#include "Data/Models/campaign_model.h"
#include "Tests/Data/Models/changed.h"
#include "Tests/Data/Models/definitions.h"

namespace {

// Errand and hunt are built to reach different paths. Errand has two stages, so stage 0 leads on
// and stage 1 is the last; hunt has a single stage, which is its last from the start; hunt_again
// has no stages, so no stage number fits it. Both later quests wait for errand but differ in
// level, 9 against 7. The offer carries the option id "yes" twice: one entry leads to another node
// and the other gives reputation. Many expected values below are counted from these numbers.
const Value CAMPAIGN = R"({
    "npcs": {"foma": {"name": "Фома", "of": "Фомы", "map": "village", "region": "forge"}, "danya": {"name": "Даня", "map": "town", "region": "bar"}},
    "locks": {"vault": {"fragments": [{"quest": "errand", "digits": "12"}, {"quest": "hunt", "digits": "34"}]}},
    "quests": [
        {"id": "errand", "name": "Поручение", "npc": "foma", "level": 2, "default_end": 0, "offer": {"options": [
                {"id": "yes", "node": "more"}, {"id": "yes", "rep": {"foma": 5}},
                {"id": "bet", "check": {"if": {}, "then": {"rep": {"foma": 3}}, "else": {"rep": {"foma": -2}}}}]},
            "stages": [
                {"npc": "danya", "items": {"nail": 3}, "visits": ["town"], "boss": "", "find_at": {"village/forge": {"nail": 1}},
                    "search_plan": {"village/forge": {"nail": 2}, "town/bar": {"nail": 1}}, "talk": {},
                    "farewell": [{"who": "danya", "text": "Донёс."}, {"who": "danya", "until": ["hunt"], "text": "Теперь волки."}]},
                {"npc": "foma", "items": {}, "visits": [], "boss": ""}]},
        {"id": "hunt", "name": "Охота", "npc": "foma", "level": 9, "previous": ["errand"], "stages": [
            {"npc": "danya", "items": {}, "visits": [], "boss": "brute",
                "kills": [{"site": "town/den", "enemy": "wolf", "count": 2}]}]},
        {"id": "hunt_again", "npc": "foma", "level": 7, "previous": ["errand"], "stages": []}
    ]})"_json;

// Regions of the "world" map point to the other maps by location_id, so one goal can be marked
// both on its own map and on the world map. The den names the brute as its enemy_id, which lets a
// boss objective find its place. Person and item places such as "town/bar" are a map id and a
// region id from here.
const Value WORLD = R"({"maps": {
    "world": {"regions": [{"id": "to_village", "name": "Дорога", "center": [1, 1], "location_id": "village"},
                          {"id": "to_town", "name": "Тракт", "center": [2, 2], "location_id": "town"}]},
    "village": {"name": "Село", "regions": [{"id": "forge", "name": "Кузня", "center": [3, 3], "radius": 1}]},
    "town": {"name": "Город", "regions": [{"id": "bar", "name": "Бар", "center": [4, 4], "radius": 1},
                                          {"id": "den", "name": "Логово", "center": [9, 9], "enemy_id": "brute"}]}}})"_json;

// GoogleTest builds a new fixture object for each test, so the definitions are set up afresh every
// time. Nails, the brute and the wolf get their display names from three different tables, and
// reputation level 1 begins at 5 points.
class campaign : public testing::Test {
    const Definitions _definitions = {
        {"campaign.json", CAMPAIGN},
        {"world.json", WORLD},
        {"local_scenes.json", Value::record()},
        {"gangs.json", Value::record()},
        {"items.json", R"({"items": [{"id": "nail", "name": "Гвоздь"}]})"_json},
        {"adventure.json", R"({"enemies": {"brute": {"name": "Громила"}}})"_json},
        {"ecology.json", R"({"enemies": {"wolf": {"name": "Волк"}}})"_json},
        {"reputation.json", R"({"levels": [{"points": 0}, {"points": 5, "name": "Свой"}]})"_json},
        {"radio.json", R"({"quest_id": "hunt", "towers": []})"_json},
    };
};

// Gives a whole inventory with one stack, so setting it on a profile replaces what was carried and
// does not add to it.
Value nails(int count) {
    return Value::list({Value::record({{"definition_id", "nail"}, {"quantity", count}})});
}

Value label_of(const Value& rows, int index) {
    return rows[index]["label"];
}

}

// A quest's state comes from its own record, the profile's level and the quests that must come
// before it.
TEST_F(campaign, knows_the_state_of_a_quest) {
    struct Case {
        const char* profile;
        const char* quest;
        const char* state;
    };
    // An abandoned quest is judged again as if never taken: at level 2 errand is available, at
    // level 1 it is locked, though its record still says stage 1. Hunt at level 9 stays locked
    // until errand is done, so level alone is not enough.
    const Case cases[] = {
        {R"({"level": 1})", "errand", "locked"},
        {R"({"level": 2})", "errand", "available"},
        {R"({"level": 2, "campaign": {"quests": {"errand": {"stage": 0}}}})", "errand", "active"},
        {R"({"level": 2, "campaign": {"quests": {"errand": {"stage": 1, "abandoned": true}}}})", "errand", "available"},
        {R"({"level": 1, "campaign": {"quests": {"errand": {"stage": 1, "abandoned": true}}}})", "errand", "locked"},
        {R"({"level": 9})", "hunt", "locked"},
        {R"({"level": 9, "campaign": {"quests": {"errand": {"stage": 2, "done": true}}}})", "hunt", "available"},
        {R"({"level": 9, "campaign": {"quests": {"errand": {"stage": 2, "done": true}}}})", "errand", "done"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(campaign_model::state(json::read(c.profile).value(), c.quest), c.state)
            << c.quest << " of " << c.profile;
}

// A condition is a record of demands, and the answer is the text for the first one that fails, in
// the order the condition lists them. The two rows that ask for both level 5 and 101 rubles differ
// in that order alone and give different texts.
TEST_F(campaign, tells_the_first_unmet_condition) {
    const Value profile = R"({"level": 4, "rubles": 100, "inventory": [{"definition_id": "nail", "quantity": 2}],
        "campaign": {"story": {"side": "army"}, "quests": {}}})"_json;
    struct Case {
        const char* condition;
        const char* text;
    };
    // Limits are inclusive: 100 rubles, 2 nails and level 4 are exactly what the profile has. A
    // key that is not known does not block. A flag may list several accepted values, while one
    // match is enough to fail not_flag: grudge is not set there, but side is "army". The
    // reputation text takes the person's "of" form, "Фомы", and the level's name.
    const Case cases[] = {
        {R"({"rubles": 100, "items": {"nail": 2}, "level": 4, "unknown": 5})", ""},
        {R"({"level": 5, "rubles": 101})", "нужен 5 уровень"},
        {R"({"rubles": 101, "level": 5})", "нужно 101 ₽"},
        {R"({"items": {"nail": 3}})", "нужно: Гвоздь ×3"},
        {R"({"reputation": {"npc": "foma", "level": 1}})", "репутация «Свой» у Фомы"},
        {R"({"flag": {"side": "army"}})", ""},
        {R"({"flag": {"side": ["gang", "army"], "grudge": ""}})", ""},
        {R"({"flag": {"side": ["gang"]}})", "недоступно"},
        {R"({"not_flag": {"grudge": true, "side": "army"}})", "недоступно"},
        {R"({"not_flag": {"side": "gang"}})", ""},
        {R"({"done": ["errand"]})", "сначала: Поручение"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(campaign_model::unmet(profile, json::read(c.condition).value()), c.text) << c.condition;
}

// The talk record is keyed by scene, "offer" or a stage number, and a scene that has an entry does
// not open again. The points are worked out from the recorded answers and the definitions, not
// read from a stored total.
TEST_F(campaign, opens_each_dialogue_once_and_counts_its_answers) {
    Value profile = R"({"level": 2, "campaign": {"story": {}, "quests": {}}})"_json;
    EXPECT_EQ(campaign_model::open_scene(profile, "errand"), "offer");
    profile.set({"campaign", "quests", "errand"}, R"({"stage": 0, "talk": {"offer": {"o": "yes", "r": ""}}})"_json);
    EXPECT_EQ(campaign_model::open_scene(profile, "errand"), "0");
    // Of the two options called "yes", the one that leads to a node has no reputation; the 5 comes
    // from the other.
    EXPECT_EQ(campaign_model::talk_points(profile, "foma"), 5);
    // This replaces the whole talk record, so the 5 points of "yes" go with it and the sum is -2,
    // not 3. The branch in "r" picks "else" over "then". The answer "gone" matches no option and
    // must add nothing.
    profile.set({"campaign", "quests", "errand", "talk"},
                R"({"offer": {"o": "bet", "r": "else"}, "0": {"o": "gone"}})"_json);
    EXPECT_EQ(campaign_model::open_scene(profile, "errand"), "");
    EXPECT_EQ(campaign_model::talk_points(profile, "foma"), -2);
}

// A stored stage can't be used as an index directly, because a finished quest may stand past its
// last stage, and this method gives one that can be shown.
TEST_F(campaign, shows_the_stage_on_which_a_quest_ended) {
    struct Case {
        const char* record;
        int stage;
    };
    // Errand has stages 0 and 1, so 9 is brought down to 1. A finished quest shows its recorded
    // end_stage; without one it falls back to default_end, which is 0, and not to the last stage.
    const Case cases[] = {{R"({"stage": 1})", 1},
                          {R"({"stage": 9})", 1},
                          {R"({"stage": 2, "done": true})", 0},
                          {R"({"stage": 2, "done": true, "end_stage": 1})", 1},
                          {"{}", 0}};
    for (const Case& c : cases) {
        const Value quests = Value::record({{"errand", json::read(c.record).value()}});
        const Value profile = Value::record({{"campaign", Value::record({{"quests", quests}})}});
        EXPECT_EQ(campaign_model::display_stage(profile, "errand"), c.stage) << c.record;
    }
}

// Farewell lines appear once the quest is done, and a line with "until" goes away when the quest
// named there is done too. Here hunt ends, the line about wolves drops out, and one of two is
// left.
TEST_F(campaign, sends_nobody_to_what_he_has_done) {
    Value profile = R"({"campaign": {"quests": {"errand": {"stage": 0}}}})"_json;
    EXPECT_TRUE(campaign_model::farewell(profile, "errand").empty());
    profile.set({"campaign", "quests", "errand", "done"}, true);
    EXPECT_EQ(campaign_model::farewell(profile, "errand").size(), 2u);
    profile.set({"campaign", "quests", "hunt"}, R"({"stage": 0, "done": true})"_json);
    EXPECT_EQ(campaign_model::farewell(profile, "errand").size(), 1u);
}

// Danya stands in the bar at [4, 4] with radius 1. From [4.5, 4] the distance is 0.5, from [5.5,
// 4] it is 1.5. Each change leaves its valid field at false, so each alone must put her out of
// reach; even an empty journey record counts as being on the way.
TEST_F(campaign, needs_a_person_to_stand_near) {
    const Value profile = R"({"travel": {"map_id": "town", "position": [4.5, 4], "journey": null}})"_json;
    const Change changes[] = {
        {"travel.journey", "{}"}, {"travel.map_id", R"("village")"}, {"travel.position", "[5.5, 4]"}};
    expect_validity([](const Value& it) { return campaign_model::near(it, "danya"); }, profile, changes);
    EXPECT_FALSE(campaign_model::near(profile, "nobody"));
}

// Follows one profile through both kinds of stage: rows come from the stage's definition, progress
// from the profile, and the tracked goal is the first row still undone.
TEST_F(campaign, lists_what_is_still_to_do) {
    Value profile =
        R"({"level": 9, "campaign": {"visits": {"town": 50}, "quests": {"errand": {"stage": 0, "accepted_at": 60}}}})"_json;
    profile.set("inventory", nails(5));
    // Five nails are carried and three are asked for, so the row is held at 3 of 3. Its place
    // comes from find_at, "village/forge".
    Value rows = campaign_model::objectives(profile, "errand");
    EXPECT_EQ(rows[0], R"({"key": "item:nail", "label": "Гвоздь · 3/3", "done": true, "have": 3, "need": 3,
        "place": "Село · Кузня"})"_json);
    // He was there before he was asked to go.
    EXPECT_EQ(label_of(rows, 1), "Посетить · 0/1");
    EXPECT_EQ(campaign_model::tracking_goal(profile, "errand")["place"], "Город");
    // The visit now has the same time as accepted_at, 60, and already counts; at 50 it came too
    // early.
    profile.set({"campaign", "visits", "town"}, 60);
    EXPECT_EQ(label_of(campaign_model::objectives(profile, "errand"), 1), "Посетить · 1/1");
    EXPECT_EQ(campaign_model::tracking_goal(profile, "errand")["label"], "Поговорить: Даня · 0/1");
    // The talk that remains only leads to the next stage.
    EXPECT_TRUE(campaign_model::requirements_met(profile, "errand"));
    // Stage 0 of errand is not the last, so it can't be turned in even with its requirements met.
    EXPECT_FALSE(campaign_model::ready_for_turn_in(profile, "errand"));

    // Kills are stored under stage, site and enemy joined by "|", so the same wolf at another
    // stage or site has a separate count.
    profile.set({"campaign", "quests", "hunt"}, R"({"stage": 0, "kills": {"0|town/den|wolf": 3}})"_json);
    rows = campaign_model::objectives(profile, "hunt");
    // For kills the label shows the real number, 3/2, while "have" stops at the 2 that are needed.
    EXPECT_EQ(label_of(rows, 0), "Волк · 3/2");
    EXPECT_EQ(rows[0]["have"], 2);
    EXPECT_EQ(rows[1], R"({"key": "boss", "label": "Громила · 0/1", "done": false, "have": 0, "need": 1,
        "place": "Город · Логово"})"_json);
    // Errand has its requirements met at this point, yet the count is 0: it counts quests ready to
    // be turned in. Hunt joins once the brute is beaten, since its stage 0 is also its last.
    EXPECT_EQ(campaign_model::ready_count(profile), 0);
    profile.set({"campaign", "bosses", "brute"}, true);
    EXPECT_EQ(campaign_model::ready_count(profile), 1);
}

// A quest without stages gives an empty list of objectives, and that must not pass as everything
// done, or requirements_met would be true for a stage that does not exist.
TEST_F(campaign, treats_an_unknown_stage_as_nothing_to_do) {
    // Past the end, negative, the largest 64-bit integer and no number at all. Adding one to the
    // third would overflow, so range checks have to do without that.
    for (const char* stage : {"2", "-1", "9223372036854775807", "null"}) {
        Value profile = R"({"level": 9, "campaign": {"quests": {"hunt_again": {}}}})"_json;
        profile.set({"campaign", "quests", "hunt_again", "stage"}, json::read(stage).value());
        EXPECT_EQ(campaign_model::objectives(profile, "hunt_again").size(), 0u);
        EXPECT_FALSE(campaign_model::requirements_met(profile, "hunt_again"));
        EXPECT_EQ(campaign_model::markers(profile, "world").size(), 0u);
        EXPECT_FALSE(campaign_model::npc_indicators(profile).has(""));
    }
}

// The tracked list may hold leftovers: a number, an unknown id, a finished quest. These are left
// out before the limit of five applies, otherwise b would use up a place and f would be missing
// from the first result. The order of the list is kept.
TEST_F(campaign, tracks_five_running_quests) {
    Value quests = Value::list();
    Value profile = R"({"campaign": {"quests": {}, "tracked": [7, "gone"]}})"_json;
    for (const char* id : {"a", "b", "c", "d", "e", "f"}) {
        quests.add(Value::record({{"id", id}}));
        // The string_view makes this compare the characters; two const char pointers would be
        // compared by address.
        profile.set({"campaign", "quests", id}, Value::record({{"done", std::string_view(id) == "b"}}));
        profile.add({"campaign", "tracked"}, id);
    }
    // The ids a to f exist in this table and not in CAMPAIGN, so it has to be alive before the
    // first call to tracked.
    const Definitions definitions = {{"campaign.json", Value::record({{"quests", quests}})}};
    EXPECT_EQ(campaign_model::tracked(profile), R"(["a", "c", "d", "e", "f"])"_json);
    profile.set({"campaign", "quests", "b", "done"}, false);
    EXPECT_EQ(campaign_model::tracked(profile), R"(["a", "b", "c", "d", "e"])"_json);
}

// A person's sign and the map markers come from the same progress, and the test moves one profile
// from an active errand to a ready one and then to the quests behind it.
TEST_F(campaign, marks_people_and_places) {
    Value profile = R"({"level": 2, "campaign": {"quests": {"errand": {"stage": 0, "accepted_at": 1}}}})"_json;
    // Foma has no sign yet. His other two quests still wait for errand, and a locked quest shows
    // after its earlier quests are done, when level is what is missing.
    EXPECT_EQ(campaign_model::npc_indicators(profile), R"({"danya": {"state": "active", "level": 0}})"_json);
    EXPECT_EQ(campaign_model::markers(profile, "village"),
              R"([{"id": "forge", "point": [3, 3], "name": "Кузня", "ready": false, "objective": true}])"_json);
    // One marker leads to the village for the nails, the other to the town for the visit.
    EXPECT_EQ(campaign_model::markers(profile, "world").size(), 2u);

    // Taken before the visit is written. A visit can change a sign, so the inputs must come out
    // different afterwards.
    const Value before = campaign_model::indicator_inputs(profile);
    profile.set({"campaign", "visits", "town"}, 5);
    EXPECT_NE(campaign_model::indicator_inputs(profile), before);
    profile.set("inventory", nails(3));
    EXPECT_EQ(campaign_model::npc_indicators(profile)["danya"]["state"], "ready");
    // With the nails in hand the village has nothing left to mark, and the town marker changes
    // from objective to ready because Danya waits there.
    EXPECT_EQ(campaign_model::markers(profile, "world"),
              R"([{"id": "to_town", "point": [2, 2], "name": "Тракт", "ready": true, "objective": false}])"_json);

    // Of two locked quests the nearer one shows.
    profile.set({"campaign", "quests", "errand"}, R"({"stage": 2, "done": true})"_json);
    EXPECT_EQ(campaign_model::npc_indicators(profile), R"({"foma": {"state": "locked", "level": 7}})"_json);
    // Level 8 opens hunt_again at 7 but not hunt at 9. Foma now has one available and one locked
    // quest, and the available one wins.
    profile.set("level", 8);
    EXPECT_EQ(campaign_model::npc_indicators(profile)["foma"]["state"], "available");
}

// Each fragment keeps its position: errand is not done, so its place stays blank and is not
// dropped, which shows the player where the digits of hunt belong. A lock record may exist with
// opened_at 0 and still be closed. A lock with no record has no waiting time.
TEST_F(campaign, reveals_codes_by_finished_quests) {
    const Value profile = R"({"campaign": {"codes": {"vault": {"opened_at": 0, "attempts": 2, "retry_at": 9.5}},
        "quests": {"hunt": {"done": true}}}})"_json;
    EXPECT_EQ(campaign_model::code_fragments(profile, "vault"), R"(["", "34"])"_json);
    EXPECT_FALSE(campaign_model::lock_open(profile, "vault"));
    EXPECT_EQ(campaign_model::code_attempts(profile, "vault"), 2);
    EXPECT_EQ(campaign_model::code_retry_at(profile, "elsewhere"), 0);
}

// A lair can be settled by the value of its story flag or by the kills a quest asks for at its
// site. Beaten always comes with freed in these rows, while buying it out frees it without a
// victory.
TEST_F(campaign, clears_lairs_by_story_or_by_force) {
    const Value lair = R"({"flag": "den", "site": "town/den", "beaten": ["burnt"], "freed": ["bought"]})"_json;
    struct Case {
        const char* campaign;
        bool beaten;
        bool freed;
    };
    // Hunt asks for two wolves at town/den, so one kill changes nothing and two settle it. The
    // quest is already on stage 1, but kills recorded under stage 0 still count. Both methods take
    // the campaign record itself, not the whole profile.
    const Case cases[] = {
        {"{}", false, false},
        {R"({"story": {"den": "burnt"}})", true, true},
        {R"({"story": {"den": "bought"}})", false, true},
        {R"({"quests": {"hunt": {"stage": 1, "kills": {"0|town/den|wolf": 1}}}})", false, false},
        {R"({"quests": {"hunt": {"stage": 1, "kills": {"0|town/den|wolf": 2}}}})", true, true},
    };
    for (const Case& c : cases) {
        const Value record = json::read(c.campaign).value();
        EXPECT_EQ(campaign_model::lair_beaten(record, lair), c.beaten) << c.campaign;
        EXPECT_EQ(campaign_model::lair_freed(record, lair), c.freed) << c.campaign;
    }
}

// A search should yield nails if this place has not given its share yet, or if every place has and
// the nails were lost. While some can still be had, nothing more is made.
TEST_F(campaign, searches_yield_quest_items_until_there_are_enough) {
    const Value profile = R"({"travel": {"updated_at": 100}, "inventory": [{"definition_id": "nail"}],
        "workshop": {"pending": []}, "adventure": {"areas": {}, "population": {}},
        "campaign": {"quests": {"errand": {"stage": 0, "stock_issued": []}}}})"_json;
    const char* const both = R"(["0|village/forge", "0|town/bar"])";
    struct Case {
        const char* why;
        std::vector<Change> changes;
        bool needed;
    };
    // Errand needs 3 nails, planned as 2 at the forge and 1 at the bar. One nail still waiting
    // anywhere stops new ones, even though it would not complete the three. Times are compared
    // with updated_at, 100: loot with next_search_at 101 still lies there, with 100 it is gone.
    const Case cases[] = {
        {"nothing was laid out yet", {}, true},
        {"it lies here", {{"campaign.quests.errand.stock_issued", R"(["0|village/forge"])"}}, false},
        {"all was laid out and lost", {{"campaign.quests.errand.stock_issued", both}}, true},
        {"some of it waits in the workshop",
         {{"campaign.quests.errand.stock_issued", both}, {"workshop.pending", R"([{"id": "nail", "count": 1}])"}},
         false},
        {"some of it lies elsewhere",
         {{"campaign.quests.errand.stock_issued", both},
          {"adventure.areas", R"({"town/bar": {"loot": [{"id": "nail", "count": 1}], "next_search_at": 101}})"}},
         false},
        {"what lay elsewhere is gone",
         {{"campaign.quests.errand.stock_issued", both},
          {"adventure.areas", R"({"town/bar": {"loot": [{"id": "nail", "count": 1}], "next_search_at": 100}})"}},
         true},
        {"a corpse has it",
         {{"campaign.quests.errand.stock_issued", both},
          {"adventure.population", R"({"town/yard": [{"corpse_until": 101, "loot": [{"id": "nail", "count": 1}]}]})"}},
         false},
        {"enough is carried", {{"inventory.0.quantity", "3"}}, false},
        {"the quest was given up", {{"campaign.quests.errand.abandoned", "true"}}, false},
    };
    for (const Case& c : cases) {
        // Every case starts from the untouched profile, and the changes of one case build on each
        // other. In a path such as inventory.0.quantity the number becomes a list index.
        Value now = profile;
        for (const Change& change : c.changes)
            now = changed(now, change);
        EXPECT_EQ(campaign_model::search_needed(now, "village/forge"), c.needed) << c.why;
    }
}
