// Trees, grass, lamps and lit windows of a built place.
#include "Platform/Core/clock.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_ground.h"
#include "Systems/Retro/Place/retro_kit.h"
#include "Systems/Retro/Place/retro_lighting.h"
#include "Systems/Retro/Place/retro_trees.h"
#include "Systems/Retro/Rooms/retro_flicker_light.h"
#include "Tests/Systems/Retro/built_place.h"

namespace {

// A bare yard behind walls: no trees of its own.
constexpr const char* MEADOW = R"({"size": [3200, 3200], "bounds": [0, 0, 3200, 3200], "environment": "military"})";

// Where copies stand that are at least so high.
std::vector<Point> standing(const RetroPlace& place, double least, double most = 100) {
    // The height is the length of a copy's upright axis, at least the least and below the most.
    // Copies with a reach other than 0 are passed over. An origin counts from its group's place,
    // so both are added.
    std::vector<Point> all;
    for (const Node* child : place.children())
        if (const auto* copies = dynamic_cast<const Copies*>(child); copies && copies->reach == 0)
            for (const Transform3& one : copies->places())
                if (one.y.y >= least && one.y.y < most)
                    all.push_back((copies->place + one.origin).ground());
    return all;
}

// Trees that were added wait in a list until flush() plants them, which may take several frames.
// The tree is stepped until that work is done; without it the copies couldn't be counted.
void plant(BuiltPlace& place) {
    for (const Running<> planting = place->run(&RetroTrees::flush, place->kit->trees.get()); planting.running();)
        place.tree.frame();
}

}

TEST(retro_trees, groves_stand_as_they_are_planned) {
    struct Case {
        const char* what;
        RetroTrees::Grove grove;
        Rect ground;
        size_t trees, trunks;
    };
    // The last list holds x and y by turns in map units, 32 to the metre: trees at (10, 10) and
    // (10.6, 10), and a 9 without a partner that makes no tree. Planned groves thin out when there
    // is no room, but keep at least one tree.
    const Case cases[] = {
        {"by the ground's size", {}, {10, 10, 40, 40}, 7, 0},
        {"none wanted, still one in the middle", {.count = 0}, {10, 10, 2, 2}, 1, 0},
        {"no room for three", {.count = 3}, {10, 10, 1, 1}, 1, 0},
        {"drawn ones stand close and have trunks", {.trees = Value::list({320, 320, 340, 320, 9})}, {}, 2, 2},
    };
    for (const Case& c : cases) {
        BuiltPlace place(MEADOW);
        // The yard's own solids are counted beforehand, so that the difference is the trunks
        // alone.
        const size_t solids = place->solids.all().size();
        place->kit->trees->grove(c.ground, c.grove);
        plant(place);
        EXPECT_EQ(standing(*place.place, 8).size(), c.trees) << c.what;
        EXPECT_EQ(place->solids.all().size() - solids, c.trunks) << c.what;
    }
}

TEST(retro_trees, later_ones_join_the_first) {
    BuiltPlace place(MEADOW);
    const std::string path = RetroAssets::sprite_path("tree_0");
    // Planted before the others are added, so the second planting must keep this tree.
    place->kit->trees->add(path, {5, 5}, 10);
    plant(place);
    place->kit->trees->add(path, {20, 5}, 10);
    place->kit->trees->add(path, {40, 5}, 1);
    // Room depends on distance: (7, 6) is 2.2 m from the first tree and too close, (8.1, 5) is 3.1
    // m away and free. The tree at (40, 5) is 1 m high and doesn't claim even its own spot.
    EXPECT_FALSE(place->kit->trees->room({7, 6}));
    EXPECT_TRUE(place->kit->trees->room({8.1, 5}));
    EXPECT_TRUE(place->kit->trees->room({40, 5}));
    // Two are at least 5 m high, the first and the one at (20, 5); the low one falls out of the
    // count.
    plant(place);
    EXPECT_EQ(standing(*place.place, 5).size(), 2u);
}

TEST(retro_scatter, keeps_ways_and_doors_free) {
    const BuiltPlace place(geometry::scenes(), "razdolye", "yard");
    // Grass is told from trees by its height alone, 0.4 to 0.7 m.
    const std::vector<Point> grass = standing(*place.place, 0.4, 0.7);
    EXPECT_GT(grass.size(), 500u);
    // The spawn is given in map units, so m() turns it into metres before distances are taken.
    const Point spawn = place->m(place->room["spawn"]).ground();
    for (const Point at : grass) {
        EXPECT_LE(place->ground->road_at(at), 0.25);
        EXPECT_GE(at.distance(spawn), 4);
    }
    // Trees at large stand around the village only.
    const Rect room = place->rect(place->room["bounds"]);
    const std::vector<Point> trees = standing(*place.place, 9);
    EXPECT_GT(std::ranges::count_if(trees, [&](Point at) { return !room.holds(at); }), 100);
}

TEST(retro_lighting, windows_and_lamps_follow_the_dark) {
    const BuiltPlace place(MEADOW);
    RetroLighting& lighting = *place->lighting;
    // These finishes are kept from before the changes and read after them, so they must share
    // their look with what the lighting changes.
    const Finish window = lighting.window_glass("izba_log", 0, {.lit = 1});
    const Finish glass = lighting.lit(RetroAssets::color({0.5f, 0.5f, 0.5f}));
    // Without a picture for the night it keeps that of the day.
    const Finish day_only(FinishLook{.picture = RetroAssets::texture(RetroAssets::texture_path("plaster"))});
    lighting.add_inner_glass("windows/unknown_", day_only);
    RetroMeshBatch batch;
    lighting.add_lamp({50, 50}, batch);
    const PointLight* lamp = nullptr;
    // The lamp's light is a child of the place. It is looked for after add_lamp() and must be dark
    // until the lighting is set.
    for (const Node* child : place->children())
        if (const auto* light = dynamic_cast<const PointLight*>(child))
            lamp = light;
    ASSERT_TRUE(lamp);
    EXPECT_EQ(lamp->energy, 0);
    struct Case {
        double darkness, window, glass, lamp;
        bool is_night;
    };
    // The glows fit a smooth step from 0.3 to 0.7: at 0.51, t is 0.525 and t * t * (3 - 2 * t) is
    // 0.537, times 1.8 gives 0.967. The lamp's fit one from 0.35 to 0.7. The night picture comes
    // just above 0.5, so 0.5 itself still shows the day.
    const Case cases[] = {{0.3, 0, 0, 0, false},
                          {0.5, 0.9, 0.7, 0.944, false},
                          {0.51, 0.967, 0.752, 1.046, true},
                          {1, 1.8, 1.4, 2.4, true}};
    for (const Case& c : cases) {
        lighting.set(c.darkness, {});
        EXPECT_NEAR(window.look().glow_energy, c.window, 0.001) << c.darkness;
        EXPECT_NEAR(glass.look().glow_energy, c.glass, 0.001) << c.darkness;
        EXPECT_NEAR(lamp->energy, c.lamp, 0.001) << c.darkness;
        EXPECT_TRUE(window.look().picture.path().ends_with(c.is_night ? "a_night.png" : "a_day.png")) << c.darkness;
        EXPECT_TRUE(day_only.look().picture.path().ends_with("plaster.png")) << c.darkness;
    }
}

TEST(retro_lighting, weather_dims_the_place) {
    const BuiltPlace place(MEADOW);
    struct Case {
        WeatherState weather;
        double energy, density, on_sky, sprites;
    };
    const SectorPalette& palette = place->palette;
    // The fog is taken from the place's own palette, so the case holds whatever the palette says:
    // clear weather thins it to 0.7 of that, the others add to it.
    const Case cases[] = {
        {{.kind = "clear", .strength = 1}, 1, palette.fog_density * 0.7, 0.12, 1},
        {{.kind = "overcast", .strength = 1}, 0.8, palette.fog_density + 0.012, 0.32, 0.85},
        {{.kind = "fog", .strength = 1}, 0.8, palette.fog_density + 0.05, 0.67, 0.85},
    };
    for (const Case& c : cases) {
        // One place goes through all weathers in turn, so each must start from the palette again
        // and not from the weather before. Darkness stays 0, which leaves the weather as the one
        // cause.
        place->lighting->set(0, c.weather);
        EXPECT_NEAR(place->environment->background_energy, c.energy, 1e-9) << c.weather.kind;
        EXPECT_NEAR(place->environment->fog_density, c.density, 1e-9) << c.weather.kind;
        EXPECT_NEAR(place->environment->fog_on_sky, c.on_sky, 1e-9) << c.weather.kind;
        EXPECT_NEAR(place->lighting->sprite_light, c.sprites, 1e-9) << c.weather.kind;
    }
}

TEST(retro_lighting, tells_ruins_from_homes) {
    struct Case {
        const char* map;
        const char* owner;
        bool abandoned;
        double lit;
    };
    // A house that leads to a room with an npc or a safe zone is fully lit; one that leads to a
    // plain room or nowhere has 0.45. A ruin's name, on the house or on the whole map and in
    // capitals or not, comes before both and puts the light out.
    const Case cases[] = {
        {"{}", R"({"name": "Дом"})", false, 0.45},
        {R"({"rooms": {"shop": {"objects": [{"kind": "npc"}]}}})", R"({"to": "shop"})", false, 1},
        {R"({"rooms": {"shop": {"safe_zone": true}}})", R"({"to": "shop"})", false, 1},
        {R"({"rooms": {"shop": {}}})", R"({"to": "shop"})", false, 0.45},
        {"{}", R"({"name": "Сгоревшая изба"})", true, 0},
        {R"({"name": "ЗАБРОШЕННЫЙ хутор"})", R"({"to": "shop"})", true, 0},
    };
    for (const Case& c : cases) {
        // The map's own data is laid over the bare yard, so each case needs a place of its own.
        const BuiltPlace place(BuiltPlace::yard(MEADOW, c.map), "place", "yard");
        const RetroLighting::WindowLook look = place->lighting->window_look(read_json(c.owner));
        EXPECT_EQ(look.abandoned, c.abandoned) << c.map << c.owner;
        EXPECT_EQ(look.lit, c.lit) << c.map << c.owner;
    }
}

TEST(retro_flicker_light, dips_for_moments_only) {
    Tree tree;
    Clock::hold();
    auto light = make<RetroFlickerLight>();
    // The energy it has when it joins the tree is the most it may reach; 0.11 is a twentieth of
    // it.
    light->energy = 2.2;
    const RetroFlickerLight* lamp = tree.root().add(std::move(light));
    double dark = 0, longest = 0;
    // 200 seconds in steps of 10 ms, long enough to see some dips.
    for (int frame = 0; frame < 20000; frame++) {
        Clock::move(0.01);
        tree.frame();
        EXPECT_TRUE(lamp->energy <= 2.2 && lamp->energy >= 0.11) << lamp->energy;
        // Adds up the time below 1 and starts again from 0 at the first brighter frame, so longest
        // is the longest single run.
        dark = lamp->energy < 1 ? dark + 0.01 : 0;
        longest = std::max(longest, dark);
    }
    // The clock is shared by all tests, so it must run again afterwards.
    Clock::let_go();
    EXPECT_GT(longest, 0);
    // Two or three dips may follow each other.
    EXPECT_LT(longest, 1);
}
