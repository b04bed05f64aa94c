// Rooms of the field, what fits into them, and steps through them.
#include "Data/Models/geometry.h"

#include "Data/Models/points.h"
#include "Platform/Core/random.h"
#include "Tests/Data/Models/definitions.h"

namespace {

const char* const SCENES = R"({
    "meters_per_pixel": 0.03125,
    "movement": {"speed": 120, "radius": 12, "interaction_radius": 50, "running_multiplier": 1.6,
                 "indoor_running_multiplier": 1.4, "indoor_scale": {"shop": 0.8}, "full_scale_enemies": ["bear"]},
    "templates": {"hall": {"bounds": [0, 0, 400, 400], "solids": [[100, 100, 50, 50]], "surface": "wood"}},
    "arenas": {"camp": {"template": "hall"}, "duel": {"template": "hall", "solids": []}},
    "maps": {"m": {"rooms": {
        "yard": {"bounds": [0, 0, 4000, 4000], "solids": [[1000, 0, 100, 2000]], "spawn": [50, 60], "region": "r1",
                 "movement_projection": 0.5, "fences": [[[300, 300], [400, 300], [400, 400], [300, 400]]],
                 "retro_build": [{"id": "deep", "kind": "well", "rect": [600, 600, 64, 64]}],
                 "objects": [{"id": "deep", "kind": "well", "point": [632, 700]}, {"id": "box1", "kind": "search", "point": [10, 20]},
                             {"id": "old", "kind": "npc", "npc": "mityay", "point": [90, 60], "region": "shop"}]},
        "shed": {"template": "hall", "region": "r1", "environment": "underground_cellar",
                 "objects": [{"id": "box2", "kind": "search", "point": [20, 20], "loot_categories": ["food"]}]},
        "den": {"template": "hall", "environment": "underground", "patrols": [{"enemy": "bear"}]},
        "shop": {"template": "hall", "environment": "shop", "running_multiplier": 2}}}}
})";

class field : public testing::Test {
    Definitions _definitions{{"local_scenes.json", json::read(SCENES).value()}};
};

Value solids_of(const Value& room) {
    Value scenes = json::read(SCENES).value();
    scenes.set({"maps", "m", "rooms", "built"}, room);
    const Definitions definitions{{"local_scenes.json", scenes}};
    return geometry::room_data("built", "m")["solids"];
}

}

TEST_F(field, puts_posts_and_trunks_in_place_of_what_stands_on_them) {
    struct Case {
        const char* what;
        Value rows;
        Value rect;
        Value left;
    };
    const Case cases[] = {
        {"a tower on a wide foot", R"([{"kind": "water_tower", "rect": [12, 21, 100, 60]}])"_json,
         "[12, 21, 100, 60]"_json, "[[12, 21, 100, 60]]"_json},
        {"a tower on one leg", R"([{"kind": "water_tower", "rect": [11, 20, 100, 50]}])"_json, "[11, 20, 100, 50]"_json,
         "[[52, 36, 18, 18]]"_json},
        {"a tower on four", R"([{"kind": "water_tower", "rect": [12, 20, 100, 50]}])"_json, "[12, 20, 100, 50]"_json,
         "[[4, 12, 16, 16], [104, 12, 16, 16], [104, 62, 16, 16], [4, 62, 16, 16]]"_json},
        {"a billboard", R"([{"kind": "billboard", "rect": [0, 0, 20, 100]}])"_json, "[0, 0, 20, 100]"_json,
         "[[6, 6, 8, 8], [6, 86, 8, 8]]"_json},
        {"a porch in the open", R"([{"kind": "porch", "rect": [0, 0, 40, 40]}])"_json, "[0, 0, 40, 40]"_json,
         "[]"_json},
        {"a porch of an open building",
         R"([{"kind": "porch", "rect": [0, 0, 40, 40]}, {"kind": "building", "solid": false, "rect": [47, 0, 9, 9]}])"_json,
         "[0, 0, 40, 40]"_json, "[[0, 0, 40, 40]]"_json},
        {"a grove", R"([{"kind": "grove", "rect": [0, 0, 90, 90], "trees": [30, 30, 60, 50, 7]}])"_json,
         "[0, 0, 90, 90]"_json, "[[22, 22, 16, 16], [52, 42, 16, 16]]"_json},
        {"a house", R"([{"kind": "building", "rect": [0, 0, 90, 90]}])"_json, "[0, 0, 90, 90]"_json,
         "[[0, 0, 90, 90]]"_json},
    };
    for (const Case& c : cases) {
        const Value other = Value::list({500, 500, 10, 10});
        Value expected = Value::list({other});
        for (const Value& solid : c.left.items())
            expected.add(solid);
        Value found = solids_of(Value::record({{"retro_build", c.rows}, {"solids", Value::list({other, c.rect})}}));
        EXPECT_EQ(found, expected) << c.what;
    }
}

TEST_F(field, knows_what_fits_where) {
    using geometry::Body;
    struct Case {
        const char* what;
        Point point;
        Body body;
        bool fits;
    };
    const Case cases[] = {
        {"at the left edge", {12, 50}, Body::walker, true},
        {"over it", {11.9, 50}, Body::walker, false},
        {"at the right edge", {3988, 50}, Body::walker, false},
        {"touching a wall", {988, 50}, Body::walker, true},
        {"in the wall", {988.1, 50}, Body::walker, false},
        {"past its corner", {991, 2009}, Body::walker, true},
        {"within a fence", {350, 350}, Body::walker, false},
        {"at a fence", {289, 350}, Body::walker, false},
        {"shot over it", {350, 350}, Body::projectile, true},
        {"shot into a wall", {999.5, 50}, Body::projectile, false},
    };
    for (const Case& c : cases)
        EXPECT_EQ(geometry::clear(c.point, "yard", "m", c.body), c.fits) << c.what;
    EXPECT_TRUE(geometry::clear({980, 50}, "yard", "m", Body::walker, 20));
    EXPECT_FALSE(geometry::clear({981, 50}, "yard", "m", Body::walker, 20));
    EXPECT_FALSE(geometry::clear({50, 50}, "nowhere", "m"));
    EXPECT_FALSE(geometry::clear({50, 50}, "yard", "nowhere"));
}

TEST_F(field, sends_rays_to_the_next_wall) {
    const double inf = std::numeric_limits<double>::infinity();
    EXPECT_DOUBLE_EQ(geometry::ray_length({500, 50}, {1, 0}, 640, "yard", "m"), 499);
    EXPECT_DOUBLE_EQ(geometry::ray_length({500, 50}, {1, 0}, 300, "yard", "m"), 300);
    EXPECT_DOUBLE_EQ(geometry::ray_length({500, 50}, {0, -1}, 640, "yard", "m"), 49);
    EXPECT_DOUBLE_EQ(geometry::ray_length({500, 2001.5}, {1, 0}, 640, "yard", "m"), 640);
    EXPECT_DOUBLE_EQ(geometry::ray_length({1050, 50}, {1, 0}, 640, "yard", "m"), 0);
    EXPECT_DOUBLE_EQ(geometry::ray_length({5, 5}, {1, 0}, 640, "nowhere", "m"), 0);
    EXPECT_DOUBLE_EQ(geometry::ray_circle({100, 15}, {1, 0}, 25, 640), 80);
    EXPECT_DOUBLE_EQ(geometry::ray_circle({3, 4}, {1, 0}, 25, 640), 0);
    EXPECT_EQ(geometry::ray_circle({100, 26}, {1, 0}, 25, 640), inf);
    EXPECT_EQ(geometry::ray_circle({-100, 0}, {1, 0}, 25, 640), inf);
    EXPECT_EQ(geometry::ray_circle({100, 0}, {1, 0}, 25, 74), inf);
}

TEST_F(field, names_containers_by_their_region) {
    const Value& sites = geometry::container_sites("m");
    ASSERT_EQ(sites.size(), 2u);
    EXPECT_EQ(sites["m/r1"]["object"].text(), "box1");
    EXPECT_EQ(sites["m/r1/shed:box2"]["loot_categories"], R"(["food"])"_json);
    EXPECT_EQ(geometry::container_site("m", "shed", "box2"), "m/r1/shed:box2");
    EXPECT_EQ(geometry::container_site("m", "shed", "box1"), "");
    EXPECT_TRUE(geometry::container_sites("world").empty());
}

TEST_F(field, a_room_replaces_whole_values_of_its_template) {
    EXPECT_EQ(geometry::room_data("duel", "world")["solids"], "[]"_json);
    EXPECT_EQ(geometry::room_data("duel", "world")["surface"].text(), "wood");
    EXPECT_EQ(geometry::room_data("camp", "world")["solids"].size(), 1u);
    EXPECT_TRUE(geometry::room_data("yard", "world").is_null());
}

TEST_F(field, a_second_in_the_open_leads_to_the_same_place_in_one_step_or_sixty) {
    for (int index = 0; index < 8; index++) {
        const Point start = {2500, 2500};
        Point walked = start;
        for (int i = 0; i < 60; i++)
            walked = geometry::move(walked, "yard", index, 1.0 / 60, "m", 1.3);
        const Point jumped = geometry::move(start, "yard", index, 1, "m", 1.3);
        EXPECT_LT(walked.distance(jumped), 0.001) << index;
        // The yard is seen at a slant: up and down is half as far.
        const Point way = (jumped - start) / 1.3;
        EXPECT_NEAR(std::hypot(way.x, way.y / 0.5), 120, 1e-6) << index;
        EXPECT_EQ(geometry::facing(geometry::direction(index)), index);
    }
    EXPECT_NEAR(geometry::move({2500, 2500}, "yard", 0, 1, "m", 1, {}, true).y, 2620, 1e-9);
    EXPECT_EQ(geometry::move({2500, 2500}, "yard", 6, 0, "m"), Point(2500, 2500));
    EXPECT_EQ(geometry::move({2500, 2500}, "yard", 6, INFINITY, "m"), Point(2500, 2500));
}

TEST_F(field, slides_along_walls) {
    // Down and right, against the wall on the right: only down is free.
    const Point along = geometry::move({988, 500}, "yard", 7, 0.1, "m", 1, {}, true);
    EXPECT_DOUBLE_EQ(along.x, 988);
    EXPECT_NEAR(along.y, 500 + 12 * std::sqrt(0.5), 1e-9);
    // Straight against the wall's lower corner: round it.
    const Point round = geometry::move({988, 2005}, "yard", 6, 0.5, "m", 1, {}, true);
    EXPECT_GT(round.x, 1000);
    EXPECT_GE(round.y, 2012 - 1);
}

TEST_F(field, the_same_steps_against_walls_end_in_the_same_place_to_the_last_digit) {
    const auto walk = [] {
        Random random(7);
        Point point = {950, 1900};
        for (int i = 0; i < 3000; i++) {
            const Point next =
                geometry::move(point, "yard", static_cast<int>(random.whole(0, 7)), random.real(0, 0.3), "m");
            EXPECT_TRUE(geometry::clear(next, "yard", "m"));
            point = next;
        }
        return point;
    };
    EXPECT_EQ(walk(), walk());
}

TEST_F(field, keeps_out_of_living_bodies) {
    const auto may = [](const char* body, Point from, Point to) {
        return geometry::separated(from, to, geometry::obstacles(json::read(body).value()));
    };
    const char* dog = R"({"point": [100, 100], "contact_radius": 30})";
    EXPECT_TRUE(may(dog, {110, 100}, {112, 100}));
    EXPECT_FALSE(may(dog, {110, 100}, {109, 100}));
    EXPECT_FALSE(may(dog, {131, 100}, {129, 100}));
    EXPECT_TRUE(may(dog, {135, 100}, {130, 100}));
    EXPECT_TRUE(may(R"({"point": [100, 100], "contact_radius": 30, "health": 0})", {110, 100}, {109, 100}));
    EXPECT_TRUE(may(R"({"point": [100, 100], "contact_radius": 30, "enemy_id": "fpv_drone"})", {110, 100}, {109, 100}));
    EXPECT_TRUE(may(R"({"corpse": true, "bodies": {"a": {"point": [100, 100], "contact_radius": 30}}})", {110, 100},
                    {109, 100}));
    EXPECT_FALSE(may(R"({"bodies": {"a": {"point": [100, 100], "contact_radius": 30}}})", {110, 100}, {109, 100}));
    // Behind a wall only the body itself counts: 13 and the walker's 12.
    const char* behind = R"({"point": [1115, 500], "contact_radius": 200, "map_id": "m", "room": "yard"})";
    EXPECT_TRUE(may(behind, {980, 500}, {985, 500}));
    EXPECT_FALSE(may(behind, {1180, 500}, {1175, 500}));
}

TEST_F(field, paces_rooms_by_their_size) {
    EXPECT_DOUBLE_EQ(geometry::room_speed("yard", "m"), 1);
    EXPECT_DOUBLE_EQ(geometry::room_speed("shed", "m"), 1 / 0.6);
    EXPECT_DOUBLE_EQ(geometry::room_speed("den", "m"), 1);
    EXPECT_DOUBLE_EQ(geometry::room_speed("shop", "m"), 1 / 0.8);
    EXPECT_DOUBLE_EQ(geometry::run_multiplier("yard", "m"), 1.6);
    EXPECT_DOUBLE_EQ(geometry::run_multiplier("shed", "m"), 1.4);
    EXPECT_DOUBLE_EQ(geometry::run_multiplier("shop", "m"), 2);
}

TEST_F(field, finds_who_is_near) {
    const Value profile = R"({"travel": {"map_id": "m", "cordon": {"room": "yard"}}})"_json;
    EXPECT_EQ(geometry::position(profile), Point(50, 60));
    EXPECT_TRUE(geometry::near_npc(profile, "mityay"));
    EXPECT_TRUE(geometry::near_region(profile, "shop"));
    EXPECT_TRUE(geometry::near_region(profile, "r1"));
    EXPECT_FALSE(geometry::near_region(profile, "r1", {"npc"}));
    Value away = profile;
    away.set({"travel", "cordon", "point"}, "[152.1, 60]"_json);
    EXPECT_FALSE(geometry::near_npc(away, "mityay"));
    EXPECT_FALSE(geometry::near_npc(R"({"travel": {"map_id": "m"}})"_json, "mityay"));
}

TEST_F(field, is_reached_wherever_one_touches_it) {
    Value profile = R"({"travel": {"map_id": "m", "cordon": {"room": "yard", "point": [632, 585]}}})"_json;
    const auto is_well = [](const Value& object) { return object["kind"].view() == "well"; };
    EXPECT_TRUE(geometry::near_object(profile, is_well));
    profile.set({"travel", "cordon", "point"}, "[632, 530]"_json);
    EXPECT_FALSE(geometry::near_object(profile, is_well));
}

TEST_F(field, tells_who_is_in_the_field) {
    struct Case {
        const char* what;
        Value profile;
        bool field;
        bool loot;
    };
    const Case cases[] = {
        {"on the world map", R"({"travel": {"map_id": "world"}})"_json, false, false},
        {"in a village", R"({"travel": {"map_id": "m"}})"_json, true, false},
        {"in a duel", R"({"duel_id": "d", "travel": {"map_id": "world"}})"_json, true, false},
        {"in an own camp",
         R"({"travel": {"map_id": "world", "cordon": {"room": "camp", "camp_id": "c"}}, "workshop": {"camps": [{"id": "c"}]}})"_json,
         true, false},
        {"in a camp long gone",
         R"({"travel": {"map_id": "world", "cordon": {"room": "camp", "camp_id": "c"}}, "workshop": {"camps": []}})"_json,
         false, false},
        {"fighting", R"({"travel": {"map_id": "world"}, "adventure": {"encounter": {"phase": "field"}}})"_json, true,
         false},
        {"at a corpse with its bag open",
         R"({"travel": {"map_id": "world"}, "adventure": {"encounter": {"phase": "loot",
            "field": {"corpse": true, "loot_open": true, "map_id": "world", "room": "glade"}}}})"_json,
         false, true},
        {"after a duel",
         R"({"travel": {"map_id": "world"}, "adventure": {"encounter": {"phase": "loot",
            "field": {"corpse": true, "loot_open": true, "map_id": "world", "room": "duel"}}}})"_json,
         false, false},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(geometry::active_profile(c.profile), c.field) << c.what;
        EXPECT_EQ(geometry::retro_loot(c.profile), c.loot) << c.what;
    }
}
