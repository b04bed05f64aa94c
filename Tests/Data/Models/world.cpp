// The world map: sectors, regions, fog, the names of its squares, its clock, its anomalies and its ground.
#include <set>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/points.h"
#include "Data/Models/terrain_model.h"
#include "Data/Models/world_clock.h"
#include "Data/Models/world_coordinates.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Core/clock.h"
#include "Tests/Data/Models/definitions.h"

namespace {

// Two sectors side by side, a gap, and one in the second row.
const Value WORLD = R"({
    "fog_grid_size": 64,
    "movement": {"terrain_speed_multipliers": {"road": 2}},
    "day_cycle": {"cycle_seconds": 100, "day_seconds": 60, "transition_seconds": 10, "sunrise_hour": 6,
                  "sunset_hour": 20, "day_reveal_multiplier": 1, "night_reveal_multiplier": 0.5},
    "maps": {"world": {"bounds": [3, 1], "bounds_min": [0, -1], "sectors": [
        {"id": "siberia", "origin": [0, 0], "fog_index": 0}, {"id": "aurora", "origin": [1, 0], "fog_index": 2},
        {"id": "soyuz", "origin": [2, -1], "fog_index": 1}]},
        "place": {"bounds": [2, 2]}}
})"_json;

// The answer is empty text when no sector holds the point, which the tests below use to tell a gap
// from a sector.
std::string sector(double x, double y) {
    return world_geometry::sector_at({x, y})["id"].text();
}

}

TEST(world, sectors_meet_at_their_edges) {
    const Definitions definitions{{"world.json", WORLD}};
    EXPECT_EQ(sector(0.5, 0.5), "siberia");
    // At x = 1 the right edge of siberia is also the left edge of aurora, and the sector that
    // begins there wins. At x = 2 nothing begins beside aurora in this row, so aurora keeps its
    // own far edge.
    EXPECT_EQ(sector(1, 0.5), "aurora");
    EXPECT_EQ(sector(2, 0.5), "aurora");
    EXPECT_EQ(sector(0.5, 1), "siberia");
    // The sector soyuz covers x from 2 to 3 and y from -1 to 0, so this is its far corner. The
    // point (2.5, 0.5) lies just past it, in the gap.
    EXPECT_EQ(sector(3, 0), "soyuz");
    EXPECT_EQ(sector(2.5, 0.5), "");
    // Comparisons with NAN are false, so a lookup that only rejects what is outside would let this
    // point through.
    EXPECT_EQ(sector(NAN, 0.5), "");
}

TEST(world, legal_positions_lie_in_a_sector_or_within_a_place) {
    const Definitions definitions{{"world.json", WORLD}};
    // Edges count as inside: the last point is on the upper edge of soyuz, at y = -1.
    for (const char* point : {"[0, 0]", "[1.5, 1]", "[2, 0.5]", "[2.5, -1]"})
        EXPECT_TRUE(world_geometry::valid_point(json::read(point).value())) << point;
    // Each of these fails for its own reason: the gap, a hair past the lower edge, one number,
    // three numbers, a text in place of a number, an object, and null.
    for (const char* point :
         {"[2.5, 0.5]", "[0.5, 1.0000001]", "[0.5]", "[0.5, 0.5, 0]", R"(["0.5", 0.5])", "{}", "null"})
        EXPECT_FALSE(world_geometry::valid_point(json::read(point).value())) << point;
    // A place has no sectors, only bounds, so the whole rectangle up to and including x = 2 is
    // legal. A map that is not defined has no legal points.
    EXPECT_TRUE(world_geometry::valid_point("[2, 0]"_json, "place"));
    EXPECT_FALSE(world_geometry::valid_point("[2, 0]"_json, "unknown"));
}

TEST(world, fog_cells_are_numbered_by_sector) {
    const Definitions definitions{{"world.json", WORLD}};
    // A sector takes 64 * 64 = 4096 numbers, and its block is chosen by fog_index, not by its
    // position in the list. Aurora is second in the list but has index 2, so its first cell is
    // 8192.
    EXPECT_EQ(world_geometry::fog_cell(64, 0), 2 * 4096);
    EXPECT_EQ(world_geometry::fog_cell(127, 63), 2 * 4096 + 63 * 64 + 63);
    // Column 130 is 2 columns into the sector that starts at 128, and row -1 is the last row, 63,
    // of the sector that starts at row -64. With fog_index 1 the number is 4096 + 4032 + 2 = 8130.
    EXPECT_EQ(world_geometry::fog_cell(130, -1), 4096 + 63 * 64 + 2);
    // One row lower the same column falls into the gap, and -1 stands for no cell.
    EXPECT_EQ(world_geometry::fog_cell(130, 1), -1);
    EXPECT_EQ(world_geometry::fog_cell(-1, 0), -1);
}

TEST(world, regions_hold_their_edges) {
    const Value circle = R"({"center": [0.5, 0.5], "radius": 0.1})"_json;
    // The radius of 9 would take in every point tested here, so the refusal of (0.5, 0.6) shows
    // that a polygon, where there is one, decides instead of the circle. The vertex at (0.5, 0.5)
    // cuts a notch into the lower side.
    const Value corner =
        R"({"center": [0.2, 0.2], "radius": 9, "polygon": [[0, 0], [1, 0], [1, 1], [0.5, 0.5], [0, 1]]})"_json;
    // The retired copy differs in one flag only, and even its centre is then outside.
    Value retired = circle;
    retired.set("retired", true);
    EXPECT_TRUE(world_geometry::contains_region({0.6, 0.5}, circle));
    EXPECT_FALSE(world_geometry::contains_region({0.601, 0.5}, circle));
    EXPECT_FALSE(world_geometry::contains_region({0.5, 0.5}, retired));
    EXPECT_TRUE(world_geometry::contains_region({1, 0.3}, corner));
    EXPECT_TRUE(world_geometry::contains_region({0.5, 0.5}, corner));
    EXPECT_TRUE(world_geometry::contains_region({0.1, 0.6}, corner));
    // This point is in the notch, just below its tip at (0.5, 0.5), which itself still counts as
    // inside.
    EXPECT_FALSE(world_geometry::contains_region({0.5, 0.6}, corner));
}

TEST(world, places_are_stretched_over_their_region) {
    const Definitions definitions{{"world.json", WORLD}};
    // The centre is not the middle of the polygon, whose x runs from 0.3 to 0.6. Local 0.5 must
    // still land on the centre, so the two halves are stretched by different amounts: 0.2 to the
    // left and 0.1 to the right.
    const Value region = R"({"center": [0.5, 0.5], "polygon": [[0.3, 0.4], [0.6, 0.4], [0.6, 0.6], [0.3, 0.6]]})"_json;
    const auto near = [&](Point local, Point expected) {
        EXPECT_LT(world_geometry::local_to_world(region, local).distance(expected), 1e-9) << local.x << " " << local.y;
    };
    near({0.5, 0.5}, {0.5, 0.5});
    near({1, 0.5}, {0.6, 0.5});
    near({0, 0.5}, {0.3, 0.5});
    near({1, 1}, {0.6, 0.6});
    // Halfway between the centre and the far edge: 0.5 + 0.5 * 0.1 = 0.55 on both axes.
    near({0.75, 0.75}, {0.55, 0.55});
}

TEST(world, squares_are_named_as_on_a_paper_map) {
    // Downwards the rows use all 33 letters, Ё included, and then pairs: 33 is АА and 66 is БА.
    // Above zero the letters run from А to Т, 20 to a sector, and start again in the next one, so
    // -1 and -21 have the same name.
    const std::pair<int, const char*> rows[] = {{0, "А"},   {6, "Ё"},   {19, "Т"},   {32, "Я"},    {33, "АА"},
                                                {65, "АЯ"}, {66, "БА"}, {-1, "С·Т"}, {-20, "С·А"}, {-21, "С·Т"}};
    for (const auto& [row, name] : rows)
        EXPECT_EQ(world_coordinates::row_name(row), name);
    // A sector has 20 squares a side. 0.58 * 20 = 11.6 gives row 11, К, and 0.13 * 20 = 2.6 gives
    // column 2, which is written as 3 because columns are counted from one.
    EXPECT_EQ(world_coordinates::caption({0.13, 0.58}), "К-3");
    EXPECT_EQ(world_coordinates::caption({0.1, 0.1}), "В-3");
    // The far corner would be row 20 and column 41 by the same sum. It belongs to the last square,
    // Т-40, instead.
    EXPECT_EQ(world_coordinates::caption({2, 1}), "Т-40");
    EXPECT_EQ(world_coordinates::caption({0.5, -3}, {2, 1}, {0, -1}), "С·А-11");
}

TEST(world, time_never_runs_back_for_one_character) {
    const Definitions definitions{{"world.json", WORLD}};
    const auto observe = [](const char* id, double at) {
        return world_clock::observe(Value::record({{"id", id}, {"travel", Value::record({{"updated_at", at}})}}));
    };
    // With the clock held, time passes only through Clock::move, so the sums below are exact.
    Clock::hold();
    // Time is kept for one character at once, so observing another id first makes "a" start
    // afresh, whatever ran before.
    observe("nobody", 0);
    EXPECT_DOUBLE_EQ(observe("a", 1000), 1000);
    Clock::move(7);
    EXPECT_DOUBLE_EQ(world_clock::current("a"), 1007);
    // The profile says 1002, but 1007 has already been shown for this character, so the older time
    // is ignored. A later one, 1012, is taken at once.
    EXPECT_DOUBLE_EQ(observe("a", 1002), 1007);
    EXPECT_DOUBLE_EQ(observe("a", 1012), 1012);
    EXPECT_DOUBLE_EQ(world_clock::current("b"), 0);
    EXPECT_DOUBLE_EQ(observe("b", 500), 500);
    // Observing "b" has replaced "a", and a character who is not the observed one has time 0.
    EXPECT_DOUBLE_EQ(world_clock::current("a"), 0);
}

TEST(world, the_day_goes_round) {
    const Definitions definitions{{"world.json", WORLD}};
    struct Case {
        double time;
        bool night;
        double darkness;
        const char* caption;
    };
    // The 60 seconds of day cover the 14 hours from 6 to 20, and the 40 seconds of night the other
    // 10. So 55 is 6 + 55 / 60 * 14 = 18:50, and 76 is 20 + 16 / 40 * 10 = midnight. Darkness
    // rises over the last 10 seconds of the day and falls over the last 10 of the night, which
    // makes it 0.5 at 55 and at 95. Time -24 wraps to 76, and 1e15 + 30 to 30.
    const Case cases[] = {{0, false, 0, "06:00"},  {30, false, 0, "13:00"},       {55, false, 0.5, "18:50"},
                          {60, true, 1, "20:00"},  {76, true, 1, "00:00"},        {95, true, 0.5, "04:45"},
                          {-24, true, 1, "00:00"}, {1e15 + 30, false, 0, "13:00"}};
    for (const Case& c : cases) {
        EXPECT_EQ(world_clock::night(c.time), c.night) << c.time;
        EXPECT_NEAR(world_clock::darkness(c.time), c.darkness, 1e-9) << c.time;
        EXPECT_EQ(world_clock::caption(c.time), c.caption) << c.time;
    }
    // These definitions take over from the ones above, and a world without a day cycle must give a
    // caption rather than divide by a cycle of zero.
    const Definitions empty{{"world.json", Value::record()}};
    EXPECT_EQ(world_clock::caption(12345), "00:00");
}

TEST(world, only_a_working_lamp_lights_the_way) {
    const Definitions definitions{{"world.json", WORLD},
                                  {"items.json", R"({"items": [{"id": "lamp", "reveal_radius_multiplier": 2}]})"_json}};
    const auto lamp = [](const char* device) {
        return world_clock::lamp(
            Value::record({{"equipment", Value::record({{"device_1", json::read(device).value()}})}}));
    };
    // A lamp without a condition counts as working. A worn out one and an empty slot both give 1,
    // which leaves the radius as it is.
    EXPECT_EQ(lamp(R"({"definition_id": "lamp"})"), 2);
    EXPECT_EQ(lamp(R"({"definition_id": "lamp", "condition": 0})"), 1);
    EXPECT_EQ(lamp("null"), 1);
}

// Anomalies ----------------------------------------------------------------------------------------------------------

TEST(anomalies, mix_is_the_same_on_every_device) {
    // The expected values are written out, so a change in integer width, sign handling or order of
    // mixing shows here even if the results still look random. An empty list and a list with one
    // zero must differ.
    EXPECT_EQ(anomaly_model::mix({}), 723595804u);
    EXPECT_EQ(anomaly_model::mix({0}), 3391487368u);
    EXPECT_EQ(anomaly_model::mix({1, 2, 3}), 2544114010u);
    EXPECT_EQ(anomaly_model::mix({-1}), 3209638301u);
}

TEST(anomalies, each_slot_goes_through_all_its_sites_and_never_stays) {
    // Two slots; the first has four sites, the second three.
    const Definitions definitions{
        {"anomalies.json", R"({"cycle_seconds": 100, "slots_per_kind": 2, "active_seconds": 60,
        "sites": {"aurora": {"road": [[0, 0, 1], [1, 0, 2], [2, 0, 3], [3, 0, 4], [4, 0, 5], [5, 0, 6], [6, 0, 7]]}}})"_json}};
    // The seven sites have levels 1 to 7, so a level tells which site a slot has chosen.
    std::vector<int64_t> levels[2];
    // The first cycle, -36, divides by 4 and by 3, so both slots begin a round there. The 96
    // cycles are then 24 whole rounds of four and 32 of three, and the range taken below never
    // passes the end of the list.
    for (int cycle = -36; cycle < 60; cycle++) {
        // At 55 the first slot is open from 0 to 60 and the second from 50 to 110, so both are
        // seen.
        const Value open = anomaly_model::active(cycle * 100 + 55);
        // The second slot is half a cycle late.
        ASSERT_EQ(open.size(), 2u);
        for (int slot = 0; slot < 2; slot++) {
            const Value& one = open[slot];
            EXPECT_EQ(one["id"].text(), "aurora:road:" + std::to_string(slot) + ":" + std::to_string(cycle));
            EXPECT_EQ(one["starts_at"].real(), cycle * 100 + slot * 50);
            EXPECT_EQ(one["room"].text(), "anomaly_road_aurora");
            levels[slot].push_back(one["level"].whole());
        }
    }
    const size_t counts[] = {4, 3};
    for (int slot = 0; slot < 2; slot++)
        for (size_t i = 0; i + 1 < levels[slot].size(); i++) {
            // Neighbours are compared across the ends of rounds too, where a new order could begin
            // with the site that ended the last one.
            EXPECT_NE(levels[slot][i], levels[slot][i + 1]) << slot << " " << i;
            if (i % counts[slot] == 0) {
                const auto from = levels[slot].begin() + static_cast<std::ptrdiff_t>(i);
                // A set drops duplicates, so its size equals the number of sites only if none came
                // twice in the round.
                EXPECT_EQ(std::set<int64_t>(from, from + static_cast<std::ptrdiff_t>(counts[slot])).size(),
                          counts[slot]);
            }
        }
    // The first slot closed at 60, and the second is still open.
    EXPECT_EQ(anomaly_model::active(61).size(), 1u);
}

TEST(anomalies, a_slot_without_a_site_has_none) {
    const Definitions definitions{
        {"anomalies.json", R"({"cycle_seconds": 100, "slots_per_kind": 4, "active_seconds": 100,
        "sites": {"siberia": {"shore": [[0, 0, 1]]}}})"_json}};
    // Being active for the whole cycle, a slot is never closed here, so only the lack of a site
    // can keep the other three of the four away.
    EXPECT_EQ(anomaly_model::active(1000).size(), 1u);
    const Definitions none{{"anomalies.json", Value::record()}};
    EXPECT_EQ(anomaly_model::active(1000).size(), 0u);
}

TEST(anomalies, the_player_is_inside_only_in_the_anomalys_own_room) {
    // The parts of the id are the sector, the kind, the slot and the cycle, as active() builds
    // them.
    Value profile = R"({"anomaly": {"inside": true, "room": "anomaly_road_aurora", "id": "aurora:road:2:17"},
                        "travel": {"map_id": "world", "cordon": {"room": "anomaly_road_aurora"}}})"_json;
    EXPECT_TRUE(anomaly_model::inside(profile));
    EXPECT_EQ(anomaly_model::kind_of(profile), "road");
    profile.set({"travel", "cordon", "room"}, "duel");
    // The flag "inside" is still true, but the cordon's room no longer matches the anomaly's.
    EXPECT_FALSE(anomaly_model::inside(profile));
    profile.set({"anomaly", "id"}, "aurora:road:2");
    // With the cycle missing the id is malformed, and no kind is read from it.
    EXPECT_EQ(anomaly_model::kind_of(profile), "");
}

TEST(anomalies, the_capture_marker_swings) {
    const Value capture = R"({"phase": 0.5, "speed": 1})"_json;
    // The place runs to 1 and back to 0 with a period of 2, starting at the phase. After 2.25 it
    // is 0.5 + 2.25 = 2.75, or 0.75 after a whole period is taken off.
    const std::pair<double, double> swings[] = {{-1, 0.5}, {0, 0.5}, {0.5, 1}, {1, 0.5}, {1.5, 0}, {2.25, 0.75}};
    for (const auto& [elapsed, place] : swings)
        EXPECT_NEAR(anomaly_model::marker(capture, elapsed), place, 1e-12) << elapsed;
}

// Terrain ------------------------------------------------------------------------------------------------------------

namespace {

// The shapes are given in thousandths of a sector, so the road is 0.02 wide to each side and the
// forest covers x up to 0.4 and y from 0.7 to 0.9. Only siberia has shapes; aurora has the bare
// cells.
class terrain : public testing::Test {
    // Four by four cells: water in the first column, ground elsewhere; a road along y = 0.3 to x = 0.6; a forest on the
    // left.
    Definitions _definitions{
        {"world.json", WORLD},
        {"terrain.json",
         R"({"grid": 4, "rows": ["w...", "w...", "w...", "w.d."], "cooldown": 9, "xp": 5, "search_seconds": 6,
            "types": {"w": {"id": "water", "name": "Вода"}, ".": {"id": "ground", "name": "Пустошь", "loot": [1]},
                      "d": {"id": "field"}, "r": {"id": "road"}, "f": {"id": "forest"}}})"_json},
        {"terrain_geometry.json", R"({"sectors": {"siberia": {"reference_size": 1000, "road_half_width": 20,
            "roads": [[[100, 300], [600, 300]]], "forests": [[[0, 700], [400, 700], [400, 900], [0, 900]]]}}})"_json}};
};

}

TEST_F(terrain, each_cell_has_one_key) {
    // 0.51 * 4 and 0.26 * 4 round down to column 2 and row 1. The sector at the origin goes
    // without a name in the key, while others put theirs before the numbers.
    EXPECT_EQ(terrain_model::key({0.51, 0.26}), "world/wild_2_1");
    EXPECT_EQ(terrain_model::key({1.51, 0.26}), "world/wild_aurora_2_1");
    EXPECT_EQ(terrain_model::key({2.5, 0.5}), "");
    const Value cell = terrain_model::definition("world/wild_2_1");
    EXPECT_EQ(cell["center"], "[0.625, 0.375]"_json);
    EXPECT_EQ(cell["terrain_type"].text(), "ground");
    EXPECT_EQ(cell["id"].text(), "wild_2_1");
    EXPECT_EQ(terrain_model::definition("world/wild_aurora_2_1")["center"], "[1.625, 0.375]"_json);
    // A cell has a single spelling, so a leading zero, a trailing space or the name siberia is
    // refused just like a cell outside the grid. Otherwise one cell could be stored under several
    // keys.
    for (const char* key : {"world/wild_4_1", "world/wild_02_1", "world/wild_2_-1", "world/wild_siberia_2_1",
                            "world/wild_moon_2_1", "world/wild_2", "world/wild_", "wild_2_1", "", "world/wild_2_1 "})
        EXPECT_TRUE(terrain_model::definition(key).is_null()) << key;
    // The key is right, but the point given with it lies in another cell.
    EXPECT_TRUE(terrain_model::definition("world/wild_2_1", {0.1, 0.1}).is_null());
}

TEST_F(terrain, shapes_lie_over_the_cells) {
    const auto type = [](double x, double y) { return terrain_model::at({x, y})["terrain_type"].text(); };
    EXPECT_EQ(type(0.5, 0.31), "road");
    EXPECT_EQ(type(0.5, 0.33), "ground");
    // The road ends at x = 0.6, but its end is round, so 0.015 further is still within the half
    // width of 0.02.
    EXPECT_EQ(type(0.615, 0.3), "road");
    EXPECT_EQ(type(0.3, 0.8), "forest");
    // Water stays water under trees, but roads cross it.
    EXPECT_EQ(type(0.1, 0.8), "water");
    // The first column is water up to x = 0.25, and here the road lies over it.
    EXPECT_EQ(type(0.2, 0.3), "road");
    EXPECT_FALSE(terrain_model::at({0.1, 0.8})["searchable"].boolean());
    EXPECT_TRUE(terrain_model::at({2.5, 0.5}).is_null());
}

TEST_F(terrain, ways_are_cut_where_the_ground_changes) {
    struct Case {
        Point from;
        Point to;
        std::vector<std::pair<double, const char*>> segments;
    };
    // Each number is the share of the way at which a segment ends, so the last is 1. The first way
    // crosses two cell borders but stays one segment, as the ground is the same. Off the road, the
    // round end reaches 0.62, and 0.12 of 0.2 is 0.6. The last way changes at the sector border,
    // where the water of aurora begins.
    const Case cases[] = {
        {{0.3, 0.4}, {0.9, 0.4}, {{1, "ground"}}},
        // Off the road through its round end.
        {{0.5, 0.3}, {0.7, 0.3}, {{0.6, "road"}, {1, "ground"}}},
        {{0.1, 0.5}, {0.4, 0.5}, {{0.5, "water"}, {1, "ground"}}},
        {{0.5, 0.2}, {0.5, 0.4}, {{0.4, "ground"}, {0.6, "road"}, {1, "ground"}}},
        {{0.9, 0.9}, {1.1, 0.9}, {{0.5, "ground"}, {1, "water"}}},
    };
    for (const Case& c : cases) {
        const auto segments = terrain_model::movement_segments(c.from, c.to);
        // The loop below indexes both lists, so unequal lengths must stop the test here.
        ASSERT_EQ(segments.size(), c.segments.size()) << c.from.x << " " << c.from.y;
        for (size_t i = 0; i < segments.size(); i++) {
            EXPECT_NEAR(segments[i].end, c.segments[i].first, 1e-9);
            EXPECT_EQ(segments[i].terrain, c.segments[i].second);
        }
    }
    // A way of no length has no segments, rather than one with a share of 0 / 0.
    EXPECT_TRUE(terrain_model::movement_segments({0.5, 0.5}, {0.5, 0.5}).empty());
    EXPECT_EQ(terrain_model::speed("road"), 2);
    // Only the road has a multiplier in the world, and ground falls back to 1.
    EXPECT_EQ(terrain_model::speed("ground"), 1);
}
