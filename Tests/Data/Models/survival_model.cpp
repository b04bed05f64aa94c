/*
 * Checks how a body changes with time: hunger and thirst run down, radiation and the psyche value
 * fade, effects expire, and health rises or drains accordingly. Most tests make a profile at time
 * 1000 with character(), carry it on with after() or advance() and compare the outcome. The state
 * lives in the profile: updated_at tells how far it has been carried, and parts of a point too
 * small to show wait in remainders for the next step. The definitions are small and round, so that
 * expected values can be worked out by hand.
 */
#include "Data/Models/survival_model.h"

#include "Tests/Data/Models/definitions.h"

namespace {

class needs : public testing::Test {
    // Rates are given as seconds per point, so a larger number means a slower change: hunger loses
    // a point in 100 s, thirst in 50 s, and health gains one in 10 s. The stone weighs 100 kg,
    // enough to overload its carrier.
    Definitions _definitions{
        {"survival.json", R"({
            "hunger_seconds_per_point": 100, "thirst_seconds_per_point": 50,
            "health_regeneration_seconds_per_point": 10, "warning_threshold": 25,
            "effects": {
                "satiated": {"name": "Сытость", "speed_multiplier": 1, "icon": "a.png"},
                "hydrated": {"name": "Напоен", "speed_multiplier": 1},
                "pain": {"name": "Боль", "speed_multiplier": 0.5, "blocks_health_regeneration": true, "duration": 60},
                "energized": {"name": "Бодрость", "speed_multiplier": 1.3, "stamina_multiplier": 1.1, "duration": 90.9,
                    "radiation_resistance": 15}}
        })"_json},
        {"character_stats.json", R"({"stats": [{"id": "health"}], "minimum_alive_percent": 1})"_json},
        {"anomalies.json",
         R"({"radiation": {"damage_from": 50, "decay_seconds": 10, "rate_min": 0.001, "rate_max": 0.01,
            "rate_power": 1}, "psyche": {"decay_seconds": 5}})"_json},
        {"black_market.json", R"({"premium": {"needs_multiplier": 0.5}})"_json},
        {"talents.json", R"({"nodes": [{"id": "ascetic", "key": "hunger_saving", "value": 0.1}]})"_json},
        {"items.json", R"({"items": [{"id": "stone", "mass_g": 100000}]})"_json},
    };
};

// Somebody healthy at time 1000, with what the text adds to the profile and its needs.
Value character(const char* its = "{}", const char* its_needs = "{}") {
    // Health starts halfway, so that a case can show it going either way.
    Value profile = R"({"health": 50, "stats": {"health": 100}, "radiation": 0})"_json;
    profile.merge(*json::read(its));
    Value needs = survival_model::initial_state(1000);
    needs.merge(*json::read(its_needs));
    // Set last and whole: needs written in the first text would be lost here, so they belong in
    // the second.
    profile.set("needs", needs);
    return profile;
}

// The profile is taken by value because advance() changes its argument in place; the caller's own
// stays as it was.
Value after(Value profile, double now) {
    survival_model::advance(profile, now);
    return profile;
}

TEST_F(needs, are_checked_field_by_field) {
    // Each text is laid over a sound initial state. Unknown keys are let through and an expiry of
    // 0 is accepted, but an effect may be listed once only and has to be among the defined ones.
    const std::pair<const char*, bool> cases[] = {
        {R"({})", true},
        {R"({"unknown": 1, "updated_at": 1e300})", true},
        {R"({"hunger": 100.0001})", false},
        {R"({"thirst": -1})", false},
        {R"({"toxicity": null})", false},
        {R"({"updated_at": -1})", false},
        {R"({"effects": {}})", false},
        {R"({"effects": [{"id": "pain", "expires_at": 5}, {"id": "satiated", "expires_at": 0}]})", true},
        {R"({"effects": [{"id": "pain", "expires_at": 5}, {"id": "pain", "expires_at": 6}]})", false},
        {R"({"effects": [{"id": "joy", "expires_at": 5}]})", false},
        {R"({"effects": [{"id": "pain", "expires_at": -5}]})", false},
        {R"({"effects": ["pain"]})", false},
    };
    for (const auto& [change, valid] : cases)
        EXPECT_EQ(survival_model::is_valid(character("{}", change)["needs"]), valid) << change;
    EXPECT_FALSE(survival_model::is_valid({}));
}

TEST_F(needs, fall_with_time) {
    struct Case {
        const char* about;
        const char* profile;
        const char* needs;
        double hunger;
        double thirst;
    };
    // 1000 s cost 10 points of hunger and 20 of thirst. Five talent points at 0.1 halve the
    // hunger. Being fed until 1600 leaves 400 s, so 4 points, and doesn't touch thirst. Premium
    // halves both: for the first half that makes 2.5 + 5 = 7.5 of hunger and 5 + 10 = 15 of
    // thirst. Both stop at 0.
    const Case cases[] = {
        {"plain", "{}", "{}", 90, 80},
        {"a thrifty eater", R"({"talents": {"ascetic": 5}})", "{}", 95, 80},
        {"fed until 1600", "{}", R"({"effects": [{"id": "satiated", "expires_at": 1600}]})", 96, 80},
        {"fed for longer", "{}", R"({"effects": [{"id": "satiated", "expires_at": 9000}]})", 100, 80},
        {"premium throughout", R"({"premium_until": 9000})", "{}", 95, 90},
        {"premium for the first half", R"({"premium_until": 1500})", "{}", 92.5, 85},
        {"empty", "{}", R"({"hunger": 5, "thirst": 0})", 0, 0},
    };
    for (const Case& c : cases) {
        const Value needs = after(character(c.profile, c.needs), 2000)["needs"];
        EXPECT_NEAR(needs["hunger"].real(), c.hunger, 1e-9) << c.about;
        EXPECT_NEAR(needs["thirst"].real(), c.thirst, 1e-9) << c.about;
        EXPECT_EQ(needs["updated_at"], 2000) << c.about;
    }
    // A time before the last update changes nothing, and updated_at isn't moved back, so no
    // stretch can be counted twice.
    const Value unchanged = after(character(), 500);
    EXPECT_EQ(unchanged["needs"]["hunger"], 100);
    EXPECT_EQ(unchanged["needs"]["updated_at"], 1000);
}

TEST_F(needs, decide_whether_health_comes_or_goes) {
    struct Case {
        const char* about;
        const char* profile;
        const char* needs;
        double seconds;
        int64_t health;
    };
    // In 105 s 10.5 points heal and 10 show. Thirst of 51 reaches 50 after 50 s, so 5 points heal
    // in the 500 s. Pain until 1080 leaves 20 s for 2 points. Thirst at 0 takes a point every 20
    // s, so 5 in 100 s; with hunger at 0 as well, those 5 go within 60 s.
    const Case cases[] = {
        {"heals", "{}", "{}", 105, 60},
        {"never above the maximum", "{}", "{}", 2000, 100},
        {"only while thirst is above 50", "{}", R"({"thirst": 51})", 500, 55},
        {"not when poisoned", "{}", R"({"toxicity": 50})", 100, 50},
        {"not when irradiated", R"({"radiation": 25})", "{}", 100, 50},
        {"not in a fight", R"({"adventure": {"encounter": {"phase": "enemy"}}})", "{}", 100, 50},
        {"after the pain", "{}", R"({"effects": [{"id": "pain", "expires_at": 1080}]})", 100, 52},
        {"thirsty for 100 s", "{}", R"({"thirst": 0})", 100, 45},
        {"starving and thirsty", "{}", R"({"thirst": 0, "hunger": 0})", 60, 45},
        {"dead of thirst", "{}", R"({"thirst": 0})", 5000, 0},
    };
    for (const Case& c : cases)
        EXPECT_EQ(after(character(c.profile, c.needs), 1000 + c.seconds)["health"], c.health) << c.about;
}

TEST_F(needs, keep_fractions_of_a_point_between_steps) {
    // One second of thirst takes a twentieth of a point. Health is a whole number, so rounding at
    // each step would lose the damage; carried over, 40 steps take exactly 2 points.
    Value thirsty = character("{}", R"({"thirst": 0})");
    for (int step = 1; step <= 40; step++)
        survival_model::advance(thirsty, 1000 + step);
    EXPECT_EQ(thirsty["health"], 48);

    // Healing needs the same care: 50 steps of half a second are 25 s, or 2.5 points, of which 2
    // show and 0.5 waits in health_remainder.
    Value healing = character();
    for (int step = 1; step <= 50; step++)
        survival_model::advance(healing, 1000 + step * 0.5);
    EXPECT_EQ(healing["health"], 52);
    EXPECT_NEAR(healing["needs"]["health_remainder"].real(), 0.5, 1e-9);
}

TEST_F(needs, radiation_fades_and_hurts_above_its_threshold) {
    // 29 s at 10 s per point are 2.9, and with the 0.5 already waiting 3.4: radiation drops by 3
    // and 0.4 is kept. The psyche value keeps its fraction itself: 10 - 29 / 5 = 4.2. Health stays
    // at 50, as radiation of 25 or more stops healing and harm starts at 50.
    const Value weak = after(character(R"({"radiation": 40})", R"({"radiation_rest": 0.5, "psyche": 10})"), 1029);
    EXPECT_EQ(weak["radiation"], 37);
    EXPECT_NEAR(weak["needs"]["radiation_rest"].real(), 0.4, 1e-9);
    EXPECT_NEAR(weak["needs"]["psyche"].real(), 4.2, 1e-9);
    EXPECT_EQ(weak["health"], 50);

    // Two points above the threshold at 0.1 and more health a second, then none.
    Value strong = character(R"({"radiation": 51})");
    Value its_needs = strong["needs"];
    // The damage is returned, while the fallen radiation is written to the profile. The rate grows
    // evenly from 0.001 of maximum health at 50 to 0.01 at 100: at 51 it is 0.001 + 0.009 / 50 =
    // 0.00118, times 100 health 0.118 a second. Each point lasts 10 s, and the last 80 s do no
    // harm.
    const double damage = survival_model::radiation_sickness(strong, its_needs, 1000, 1100);
    EXPECT_NEAR(damage, 10 * 0.118 + 10 * 0.1, 1e-9);
    EXPECT_EQ(strong["radiation"], 41);
}

TEST_F(needs, set_the_pace) {
    struct Case {
        const char* profile;
        const char* needs;
        double speed;
    };
    // Slowdowns don't multiply: hunger at 0.75 and pain at 0.5 give the lower one, 0.5, not 0.375.
    // A speed-up does multiply: 0.75 * 1.3 = 0.975. An effect that expires at the very moment
    // asked about no longer counts.
    const Case cases[] = {
        {"{}", "{}", 1},
        {"{}", R"({"hunger": 0})", 0.75},
        {"{}", R"({"hunger": 0, "effects": [{"id": "pain", "expires_at": 1001}]})", 0.5},
        {"{}", R"({"hunger": 0, "effects": [{"id": "energized", "expires_at": 1001}]})", 0.975},
        {"{}", R"({"effects": [{"id": "pain", "expires_at": 1000}]})", 1},
        {R"({"inventory": [{"definition_id": "stone"}]})", "{}", 0.2},
    };
    for (const Case& c : cases)
        EXPECT_DOUBLE_EQ(survival_model::speed_multiplier(character(c.profile, c.needs), 1000), c.speed) << c.needs;

    const Value fed = character("{}", R"({"effects": [{"id": "energized", "expires_at": 1300},
        {"id": "satiated", "expires_at": 1200}]})");
    EXPECT_DOUBLE_EQ(survival_model::stamina_multiplier(fed, 1000), 1.1 * 1.2);
    // By 1250 satiated is over, and its factor of 1.2 goes with it.
    EXPECT_DOUBLE_EQ(survival_model::stamina_multiplier(fed, 1250), 1.1);
    // The nearest moment after the given one at which something changes. An effect ending exactly
    // at 1200 is already past, so the next is 1300; it may also be thirst running out, 2 points at
    // 50 s each, or the end of premium.
    EXPECT_EQ(survival_model::next_expiry(fed, 1200, 5000), 1300);
    EXPECT_EQ(survival_model::next_expiry(character("{}", R"({"thirst": 2})"), 1000, 5000), 1100);
    EXPECT_EQ(survival_model::next_expiry(character(R"({"premium_until": 1050})", R"({"thirst": 2})"), 1000, 5000),
              1050);
}

TEST_F(needs, show_as_statuses) {
    // The values sit on the edges: hunger of 25 already warns and thirst of 25.1 doesn't yet; pain
    // ends at the moment asked about and is gone, while satiated has one second left.
    const Value profile = character(R"({"radiation": 25, "inventory": [{"definition_id": "stone"}]})",
                                    R"({"hunger": 25, "thirst": 25.1, "toxicity": 50, "psyche": 50.9,
                      "effects": [{"id": "pain", "expires_at": 1000}, {"id": "satiated", "expires_at": 1001}]})");
    const Value statuses = survival_model::active_statuses(profile, 1000);
    // Joined into one text, so that the order of the statuses is checked along with their
    // presence.
    std::string ids;
    for (const Value& status : statuses.items())
        ids += status["id"].text() + " ";
    EXPECT_EQ(ids, "overloaded satiated hungry toxic irradiated psyche ");
    EXPECT_EQ(statuses[1], R"({"id": "satiated", "name": "Сытость", "speed_multiplier": 1, "icon": "a.png",
        "expires_at": 1001})"_json);
    EXPECT_EQ(statuses[4]["description"], "Накопленная радиация 25: здоровье не восстанавливается.");
    // From 50 on, where radiation starts to do harm, it goes by another name.
    EXPECT_EQ(survival_model::active_statuses(character(R"({"radiation": 50})"), 1000)[0]["name"], "Лучевая болезнь");
}

TEST_F(needs, tell_why_wounds_stay) {
    // Exactly half is too little: 50 stops the healing and 51 doesn't. With full health there is
    // nothing to heal, so even hunger of 5 brings no message.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {R"({"health": 10})", R"({"hunger": 51, "thirst": 51})", ""},
        {R"({"health": 10})", R"({"thirst": 50})", "Здоровье не восстанавливается: воды меньше половины."},
        {R"({"health": 10})", R"({"hunger": 5, "thirst": 5})",
         "Здоровье не восстанавливается: сытости и воды меньше половины."},
        {R"({"health": 100})", R"({"hunger": 5})", ""},
    };
    for (const auto& [body, its_needs, told] : cases)
        EXPECT_EQ(survival_model::healing_objection(character(body, its_needs)), told) << its_needs;
}

TEST_F(needs, effects_of_items_are_described) {
    // Fractions are cut towards zero, not rounded: 12.7 gives +12, -3.9 gives -3 and 90.9 seconds
    // show as 90. Multipliers are told as a difference from 1, so 0.5 reads as -50% and 1.3 as
    // +30%.
    const std::pair<const char*, const char*> cases[] = {
        {R"({})", ""},
        {R"({"hunger": 12.7, "radiation": -3.9, "health": 20, "health_percent": 10})",
         "Здоровье +20 и 10% максимума\nСытость +12\nРадиация -3"},
        {R"({"health": 0, "health_percent": 25, "remove_effect": "pain"})", "Снимает: Боль"},
        {R"({"effect": "pain"})", "Боль: 60 сек.\nСкорость: -50%\nЗдоровье не восстанавливается"},
        {R"({"effect": "energized"})",
         "Бодрость: 90 сек.\nСкорость: +30%\nЗащита от радиации: +15%\nРасход выносливости: 0"},
    };
    for (const auto& [rule, text] : cases)
        EXPECT_EQ(survival_model::item_summary(Value::record({{"consumable", *json::read(rule)}})), text) << rule;
}

}
