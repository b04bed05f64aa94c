// The travel record, and journeys foreseen from it.
#include "Data/Models/travel_model.h"

#include "Data/Models/points.h"
#include "Tests/Data/Models/definitions.h"
#include "Tests/Data/Models/mutations.h"

namespace {

// As coarse as real times are.
constexpr double NOW = 1767180000.37;

// One sector of 100 × 100 km. Walking costs 6 s and half a point of stamina a kilometre, running 3 s and two points.
class travel : public testing::Test {
protected:
    // Works on a copy, so a test can derive several players from one profile. The check makes a
    // mistyped path fail here and not pass unnoticed as an unchanged profile.
    Value with(const Path& path, Value value) const {
        Value changed = profile;
        EXPECT_TRUE(changed.set(path, std::move(value)));
        return changed;
    }
    Value on_way(const char* journey) const { return with({"travel", "journey"}, json::read(journey).value()); }

    // The player has 50 points of stamina and 0.5 in the remainder, 50.5 to spend. The explored
    // cells 0 and 5 don't belong to the only sector, so this travel record is not valid as it
    // stands; tests that need a valid one replace the list first.
    Value profile = [] {
        Value made = R"({"health": 100, "stamina": 50, "stats": {"stamina": 100, "health": 100},
            "needs": {"hunger": 100.0, "thirst": 100.0, "toxicity": 0, "effects": []}, "inventory": [], "equipment": {},
            "travel": {"map_id": "world", "position": [0.1, 0.5], "world_position": [0.1, 0.5], "stamina_remainder": 0.5,
                       "explored": [0, 5], "discovered_regions": ["village"], "journey": null}})"_json;
        made.set({"travel", "updated_at"}, NOW);
        made.set({"needs", "updated_at"}, NOW);
        return made;
    }();

private:
    // The values are round so that results can be worked out by hand: a hundredth of the map's
    // width is one kilometre. The fixture holds the definitions for as long as a test runs.
    Definitions _definitions{
        {"world.json", R"({"fog_grid_size": 4, "booster": {"duration": 20},
            "movement": {"walk_seconds_per_km": 6, "run_seconds_per_km": 3, "stamina_per_km": 2, "regeneration_per_second": 1,
                         "max_route_points": 3, "regeneration_in_places": 2},
            "maps": {"world": {"width_km": 100, "regions": [{"id": "village"}, {"id": "old", "retired": true}],
                               "sectors": [{"id": "siberia", "origin": [0, 0], "fog_index": 3}]},
                     "village": {"width_km": 1, "regions": [
                         {"id": "shop", "center": [0.5, 0.5], "radius": 0.1, "merchant_id": "foma",
                          "additional_merchants": ["lenka"], "resident": {"npc_id": "evgen"}}]}}})"_json},
        {"survival.json", R"({"hunger_seconds_per_point": 1000, "thirst_seconds_per_point": 1000,
            "effects": {"sprint": {"speed_multiplier": 2}, "energized": {}, "satiated": {}}})"_json},
        {"crafting.json", R"({"camp": {"radius": 0.01}})"_json},
        {"items.json", R"({"items": [{"id": "uaz", "vehicle": "uaz"}, {"id": "bicycle", "vehicle": "bike"},
            {"id": "anvil", "mass_g": 900000}]})"_json},
        {"transport.json",
         R"({"liters_per_km": 0.5, "speed_multiplier": 2, "vehicles": {"bike": {"liters_per_km": 0}}})"_json},
        {"talents.json", Value::record()},
        {"black_market.json", Value::record()},
        {"terrain.json", R"({"grid": 1, "rows": ["."], "types": {".": {"id": "ground"}}})"_json},
        {"terrain_geometry.json", Value::record()},
        {"local_scenes.json", Value::record()},
        {"anomalies.json", Value::record()},
    };
};

// 32 lower-case hexadecimal digits, the form that a route id must have.
constexpr const char* ROUTE = "0123456789abcdef0123456789abcdef";

}

TEST_F(travel, records_are_checked_field_by_field) {
    const Value good = profile["travel"];
    // Two waypoints and the target make three points, as many as max_route_points allows.
    Value route = R"({"mode": "walk", "target": [0.5, 0.5], "waypoints": [[0, 0], [1, 1]], "rest_goal": 0})"_json;
    route.set("route_id", ROUTE);
    // Gives the good route with one field changed, so that a refusal can have no other cause.
    const auto routed = [&](const Path& path, Value value) {
        Value changed = route;
        changed.set(path, std::move(value));
        return changed;
    };
    struct Case {
        Path path;
        Value value;
        bool valid;
    };
    // The remainder stays below a whole point. A retired region may remain discovered, but a
    // region of another map may not. A third waypoint makes four points with the target and is
    // refused. A boost lasts 20 or 100 seconds, so 40 is refused, and it can't carry a route. A
    // test jump lasts one second, where an excess of 1e-8 is forgiven and 1e-7 is not.
    const Case cases[] = {
        {"map_id", "moon", false},
        {"position", "[1.1, 0]"_json, false},
        {"world_position", nullptr, false},
        {"updated_at", -1, false},
        {"stamina_remainder", 1.0, false},
        {"stamina_remainder", 0.999, true},
        {"cordon", nullptr, false},
        {"cordon", R"({"running": true, "drive": {"vehicle_id": "1", "speed": 1, "heading": 0, "steering": 0}})"_json,
         true},
        {"cordon", R"({"running": 1})"_json, false},
        {"cordon", R"({"drive": {"vehicle_id": "1", "speed": 1, "heading": 0}})"_json, false},
        {"boss_departure",
         R"({"departed": false, "encounter": "e", "site": "s", "boss": "b", "map_id": "m", "room": "r", "deadline": 9})"_json,
         true},
        {"boss_departure",
         R"({"departed": false, "encounter": "e", "site": "", "boss": "b", "map_id": "m", "room": "r", "deadline": 9})"_json,
         false},
        {"discovered_regions", R"(["old"])"_json, true},
        {"discovered_regions", R"(["village", "village"])"_json, false},
        {"discovered_regions", R"(["shop"])"_json, false},
        {"journey", 0, false},
        {"journey", R"({"mode": "walk", "target": [0.5, 0.5]})"_json, true},
        {"journey", R"({"mode": "fly", "target": [0.5, 0.5]})"_json, false},
        {"journey", R"({"mode": "walk", "target": [0.5, 1.5]})"_json, false},
        {"journey", route, true},
        {"journey", routed("waypoints", "[[0, 0], [1, 1], [0, 0]]"_json), false},
        {"journey", routed("route_id", "0123456789ABCDEF0123456789abcdef"), false},
        {"journey", routed("rest_goal", 10001), false},
        {"journey", routed("mode", "boost"), false},
        {"journey", R"({"mode": "boost", "target": [0, 0], "origin": [0, 0], "started_at": 5, "ends_at": 25})"_json,
         true},
        {"journey", R"({"mode": "boost", "target": [0, 0], "origin": [0, 0], "started_at": 5, "ends_at": 105})"_json,
         true},
        {"journey", R"({"mode": "boost", "target": [0, 0], "origin": [0, 0], "started_at": 5, "ends_at": 45})"_json,
         false},
        {"journey",
         R"({"mode": "test", "target": [0, 0], "origin": [0, 0], "started_at": 0, "ends_at": 1.0000001})"_json, false},
        {"journey",
         R"({"mode": "test", "target": [0, 0], "origin": [0, 0], "started_at": 0, "ends_at": 1.00000001})"_json, true},
        // 3 × 16 is the first cell of the only sector's block; the others aren't the sector's.
        {"explored", "[48, 63.0]"_json, true},
        {"explored", "[48, 48]"_json, false},
        {"explored", "[47]"_json, false},
        {"explored", "[64]"_json, false},
        {"explored", "[48.5]"_json, false},
        {"explored", R"(["48"])"_json, false},
        {"explored", "[1e300, -1]"_json, false},
    };
    // The starting record has to pass before single fields are spoiled, and the profile's own
    // explored cells would not.
    Value fresh = good;
    fresh.set("explored", "[48]"_json);
    ASSERT_TRUE(travel_model::is_valid(fresh));
    for (const Case& c : cases) {
        Value record = fresh;
        record.set(c.path, c.value);
        EXPECT_EQ(travel_model::is_valid(record), c.valid) << json::write(record);
    }
    // The journey may be null but not missing.
    fresh.remove("journey");
    EXPECT_FALSE(travel_model::is_valid(fresh));
}

TEST_F(travel, unchanged_lists_are_not_looked_through_again) {
    // The cells 0 and 5 are wrong for this sector. Given the same record as the earlier one, the
    // check takes the unchanged list as already judged and lets it through.
    const Value odd = profile["travel"];
    EXPECT_FALSE(travel_model::is_valid(odd));
    EXPECT_TRUE(travel_model::is_valid(odd, odd));
    // Two cells and fifteen more make 17, where the sector has only 16. The length is still
    // checked when the list hasn't changed.
    Value crowded = odd;
    for (int i = 0; i < 15; i++)
        crowded.add("explored", i);
    EXPECT_FALSE(travel_model::is_valid(crowded, crowded));
}

TEST_F(travel, no_rounding_of_times_makes_a_jump_unsound) {
    // At such times neighbouring doubles lie about 2.4e-7 apart, more than the excess that is
    // refused for a jump of one second. A hundred different fractions of a second make sure that
    // an honest jump passes wherever its start is rounded to.
    for (int i = 0; i < 100; i++) {
        const double start = NOW + i * 0.0137;
        Value record = profile["travel"];
        // The profile's own cells would be refused and hide what is tested here.
        record.set("explored", Value::list());
        record.set("journey", Value::record({{"mode", "test"},
                                             {"target", "[0, 0]"_json},
                                             {"origin", "[0, 0]"_json},
                                             {"started_at", start},
                                             {"ends_at", start + 1}}));
        EXPECT_TRUE(travel_model::is_valid(record)) << i;
    }
}

TEST_F(travel, any_json_gets_an_answer) {
    // A fixed seed, so that a failure can be met again.
    Random random(11);
    // The record begins valid and has its optional parts filled in, a cordon with a drive and a
    // journey with a route, so that mutations reach their checks too.
    Value record = profile["travel"];
    record.set("explored", "[48, 50]"_json);
    record.set("cordon",
               R"({"room": "yard", "drive": {"vehicle_id": "1", "speed": 1, "heading": 0, "steering": 0}})"_json);
    record.set("journey",
               R"({"mode": "run", "target": [0.5, 0.5], "waypoints": [[0, 0], [1, 1]], "rest_goal": 0})"_json);
    record.set({"journey", "route_id"}, ROUTE);
    int valid = 0;
    for (int i = 0; i < 20000; i++) {
        // Each round begins from the unspoiled profile, so damage doesn't pile up over the rounds.
        Value other = profile;
        other.set("travel", mutations::mutated(record, random));
        // One mutation always hits the travel record; none, one or two more may hit anything in
        // the profile, its needs and inventory included.
        for (int more = 0; more < i % 3; more++)
            other = mutations::mutated(other, random);
        // The answer doesn't matter, only that there is one for a profile of any shape.
        travel_model::can_trade(other, "foma");
        // What the check lets through can be foreseen.
        if (travel_model::is_valid(other["travel"])) {
            valid++;
            travel_model::motion_preview(other, other["travel"]["updated_at"].real() + 6);
            travel_model::arrival_seconds(other);
        }
    }
    // Guards the test itself: if nearly all records were valid or nearly none, the mutations would
    // no longer try both the check and the forecasts.
    EXPECT_GT(valid, 1000);
    EXPECT_LT(valid, 19000);
}

TEST_F(travel, trade_needs_somebody_near_and_no_journey) {
    // The visitor stands 0.05 from the middle of the shop, whose radius is 0.1. The three who
    // trade there are named in different ways: as its merchant, as an additional one and as its
    // resident.
    Value visitor =
        with("travel", R"({"map_id": "village", "position": [0.45, 0.5], "world_position": [0, 0], "updated_at": 0,
        "stamina_remainder": 0, "explored": [], "journey": null})"_json);
    for (const char* npc : {"foma", "lenka", "evgen"})
        EXPECT_TRUE(travel_model::can_trade(visitor, npc)) << npc;
    EXPECT_FALSE(travel_model::can_trade(visitor, "mityay"));
    EXPECT_FALSE(travel_model::can_trade(visitor, ""));
    Value leaving = visitor;
    // The place is still right, so the journey alone stops the trade.
    leaving.set({"travel", "journey"}, R"({"mode": "walk", "target": [0.5, 0.5]})"_json);
    EXPECT_FALSE(travel_model::can_trade(leaving, "foma"));
    // Now 0.11 from the middle, just outside the radius.
    visitor.set({"travel", "position"}, "[0.39, 0.5]"_json);
    EXPECT_FALSE(travel_model::can_trade(visitor, "foma"));
}

// Journeys -----------------------------------------------------------------------------------------------------------

TEST_F(travel, walks_toward_its_target) {
    const Value source = on_way(R"({"mode": "walk", "target": [0.5, 0.5]})");
    // Passed through text so that it shares nothing with the source; comparing the two later shows
    // that looking ahead leaves the source alone.
    const Value kept = json::read(json::write(source)).value();
    const Value later = travel_model::motion_preview(source, NOW + 6);
    // Six seconds of walking make one kilometre, 0.01 of the map, and cost half a point: 50.5
    // becomes 50 with nothing in the remainder.
    EXPECT_NEAR(later["travel"]["position"][0].real(), 0.11, 1e-6);
    EXPECT_EQ(later["stamina"].whole(), 50);
    EXPECT_NEAR(later["travel"]["stamina_remainder"].real(), 0, 1e-6);
    EXPECT_NEAR(later["travel"]["updated_at"].real(), NOW + 6, 1e-5);
    EXPECT_NEAR(travel_model::visual_distance(source, {0.5, 0.5}, "walk", NOW + 6), 1, 1e-6);
    // From 0.1 to 0.5 are 40 km at 6 s each.
    EXPECT_NEAR(travel_model::arrival_seconds(source), 240, 1e-5);
    EXPECT_EQ(source, kept);
    EXPECT_EQ(travel_model::motion_preview(source, NOW), source);
    // The target is 0.3 km and 0.4 km away along the axes, so 0.5 km in all, reached after three
    // of the six seconds. The position then equals the target exactly, and an ordinary arrival
    // leaves no reason for a stop.
    const Value there = travel_model::motion_preview(on_way(R"({"mode": "walk", "target": [0.103, 0.504]})"), NOW + 6);
    EXPECT_EQ(there["travel"]["position"], "[0.103, 0.504]"_json);
    EXPECT_TRUE(there["travel"]["journey"].is_null());
    EXPECT_FALSE(there["travel"].has("route_stop"));
}

TEST_F(travel, many_short_looks_ahead_agree_with_a_long_one) {
    // The way is 10 + 30 + 40 km, more than 50.5 points can pay for, so the forecast has to pass
    // turns and rests as well.
    Value source =
        on_way(R"({"mode": "run", "target": [0.2, 0.5], "waypoints": [[0.2, 0.8], [0.6, 0.8]], "rest_goal": 0})");
    source.set({"travel", "journey", "route_id"}, ROUTE);
    // The sprint ends inside a step of 0.35 s, not between two, so a step must be split at that
    // moment for both results to agree.
    source.add({"needs", "effects"}, Value::record({{"id", "sprint"}, {"expires_at", NOW + 7.3}}));
    // A thousand steps of 0.35 s end at the same 350 s as the single look. Each begins from the
    // result of the one before, so errors of rounding or lost remainders would add up.
    Value often = source;
    for (int i = 1; i <= 1000; i++)
        often = travel_model::motion_preview(often, NOW + i * 0.35);
    const Value once = travel_model::motion_preview(source, NOW + 350);
    const Point a = to_point(often["travel"]["position"]), b = to_point(once["travel"]["position"]);
    // 1e-4 of the map is ten metres.
    EXPECT_LT(a.distance(b), 1e-4) << a.x << " " << a.y << " " << b.x << " " << b.y;
    EXPECT_EQ(often["travel"]["journey"]["target"], once["travel"]["journey"]["target"]);
    // The sums are compared because a tiny difference near a whole point could move it between
    // stamina and the remainder.
    EXPECT_NEAR(often["stamina"].real() + often["travel"]["stamina_remainder"].real(),
                once["stamina"].real() + once["travel"]["stamina_remainder"].real(), 0.01);
}

TEST_F(travel, a_change_of_speed_counts_from_its_moment_on) {
    Value source = on_way(R"({"mode": "run", "target": [0.5, 0.5]})");
    source.add({"needs", "effects"}, Value::record({{"id", "sprint"}, {"expires_at", NOW + 3}}));
    // Two kilometres in the first three seconds, one in the next.
    EXPECT_NEAR(travel_model::visual_distance(source, {0.5, 0.5}, "run", NOW + 6), 3, 1e-5);
    // The same stretch asked the other way round: distance to time must undo time to distance,
    // even across the end of the sprint.
    EXPECT_NEAR(travel_model::duration_for_distance(source, 3, "run", NOW), 6, 1e-5);
}

TEST_F(travel, the_tired_stop_or_rest) {
    // 50.5 points are enough for 25.25 km.
    const Value plain = travel_model::motion_preview(on_way(R"({"mode": "run", "target": [0.9, 0.5]})"), NOW + 100);
    // A journey without a route doesn't wait for strength to return; it ends where the stamina
    // does, 0.2525 of the map from 0.1.
    EXPECT_TRUE(plain["travel"]["journey"].is_null());
    EXPECT_EQ(plain["travel"]["route_stop"].text(), "rest_unavailable");
    EXPECT_NEAR(plain["travel"]["position"][0].real(), 0.3525, 1e-6);

    // The same kind of run as a route, which may pause to rest and go on.
    Value route = on_way(R"({"mode": "run", "target": [0.5, 0.5], "waypoints": [], "rest_goal": 0})");
    route.set({"travel", "journey", "route_id"}, ROUTE);
    // Running lasts 25.25 × 3 = 75.75 s until the stamina is spent, and the last ten seconds are
    // rest.
    const Value resting = travel_model::motion_preview(route, NOW + 25.25 * 3 + 10);
    // 14.75 km are left, and rest gives half a point a second.
    EXPECT_NEAR(resting["travel"]["journey"]["rest_goal"].real(), 29.5, 1e-5);
    EXPECT_EQ(resting["stamina"].whole(), 5);
    // 40 km of running take 120 s, and resting up to 29.5 points at half a point a second takes 59
    // s more.
    EXPECT_NEAR(travel_model::arrival_seconds(route), 40 * 3 + 59, 1e-3);

    Value hungry = route;
    // At this hunger no stamina comes back, so the rest would never end: the route stops, and its
    // time of arrival is infinite.
    hungry.set({"needs", "hunger"}, 50);
    EXPECT_EQ(travel_model::motion_preview(hungry, NOW + 100)["travel"]["route_stop"].text(), "rest_unavailable");
    EXPECT_EQ(travel_model::arrival_seconds(hungry), INFINITY);
    // Without health the route stops within the first second, although there is stamina left. The
    // hungry copy was made before this change.
    route.set("health", 0);
    EXPECT_EQ(travel_model::motion_preview(route, NOW + 1)["travel"]["route_stop"].text(), "rest_unavailable");
}

TEST_F(travel, vehicles_go_as_far_as_their_fuel) {
    Value driver = on_way(R"({"mode": "drive", "target": [0.9, 0.5]})");
    // The equipment only points to the vehicle by its instance; the definition and the fuel are
    // read from the item in the inventory.
    driver.set({"equipment", "transport"}, R"({"instance_id": "1"})"_json);
    driver.set({"inventory", 0}, R"({"instance_id": "1", "definition_id": "uaz", "fuel_liters": 10})"_json);
    const Value dry = travel_model::motion_preview(driver, NOW + 100);
    // Ten litres at half a litre a kilometre last for 20 km, from 0.1 to 0.3.
    EXPECT_EQ(dry["travel"]["route_stop"].text(), "fuel_empty");
    EXPECT_NEAR(dry["travel"]["position"][0].real(), 0.3, 1e-6);
    // Driving takes half the time of running, 1.5 s a kilometre, so the fuel ends after 30 s. The
    // record stays at that moment and not at the 100 s asked for.
    EXPECT_NEAR(dry["travel"]["updated_at"].real(), NOW + 30, 1e-5);
    EXPECT_EQ(dry["stamina"].whole(), 50);
    // A bicycle uses no fuel, so it needs no fuel field. In 60 s it makes 40 km and its journey
    // goes on, where the car had stopped halfway.
    driver.set({"inventory", 0}, R"({"instance_id": "1", "definition_id": "bicycle"})"_json);
    const Value cyclist = travel_model::motion_preview(driver, NOW + 60);
    EXPECT_NEAR(cyclist["travel"]["position"][0].real(), 0.5, 1e-6);
    EXPECT_FALSE(cyclist["travel"]["journey"].is_null());
}

TEST_F(travel, rest_is_best_at_one_fire) {
    // Ten seconds of rest; in the open they give 5 points, half a point a second.
    const auto rested = [](const Value& sleeper) { return travel_model::regeneration(sleeper, NOW, NOW + 10); };
    EXPECT_NEAR(rested(profile), 5, 1e-5);
    // The fire is 0.005 away, within the camp's radius of 0.01, and burns until long after the
    // test's time.
    const Value fire = R"({"phase": "burning", "position": [0.105, 0.5], "burn_end": 1e10})"_json;
    // Two fires at one spot give 20 points and not 40, the same as resting in a place.
    EXPECT_NEAR(rested(with("workshop", Value::record({{"camps", Value::list({fire, fire})}}))), 20, 1e-5);
    EXPECT_NEAR(rested(with({"travel", "map_id"}, "village")), 20, 1e-5);
    // The anvil weighs 900 kg, and under such a load no stamina comes back.
    EXPECT_EQ(rested(with("inventory", R"([{"definition_id": "anvil"}])"_json)), 0);
}
