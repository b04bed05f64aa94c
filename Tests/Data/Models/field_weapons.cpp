// Weapons, medicine and grenades in the field, and the special moves of bosses.
#include "Data/Models/boss_motion.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/ordnance_model.h"
#include "Platform/Core/number.h"
#include "Tests/Data/Models/changed.h"
#include "Tests/Data/Models/definitions.h"

namespace {

const Value WEAPONS = R"({
    "families": {"melee": {"interval": 0.7, "capacity": 0, "damage_scale": 2}, "pistol": {"interval": 0.35, "capacity": 12}},
    "overrides": {"mallet": {"interval": 3}, "club": {"family": "pistol"}},
    "melee_timing": {"base": 0.5, "per_kg": 0.2, "shortest": 0.4, "longest": 1.2, "damage_interval": 0.6},
    "throwing": {"minimum_range": 100, "maximum_range": 500, "flight_min": 0.5, "flight_max": 1.5, "sweep_step": 10,
                 "bounce": 0.5, "max_active": 2},
    "grenades": {"f1": {}}})"_json;

const Value ITEMS = R"({"items": [
    {"id": "axe", "mass_g": 2000}, {"id": "mallet", "mass_g": 9000}, {"id": "club", "mass_g": 2000},
    {"id": "pills", "category": "medicine", "consumable": {"health": 5}}, {"id": "bread", "category": "food", "consumable": {}}]})"_json;

// A long corridor, open to the right for 300 units.
const Value SCENES =
    R"({"movement": {"radius": 12, "speed": 120, "interaction_radius": 56}, "maps": {"yurga": {"rooms": {
    "yard": {"bounds": [0, 0, 300, 1000], "solids": [], "spawn": [50, 50]}}}}})"_json;

}

TEST(field_loadout, weighs_blades_and_lets_items_differ) {
    const Definitions definitions = {{"items.json", ITEMS}, {"realtime_weapons.json", WEAPONS}};
    const Value axe = field_loadout::weapon_definition("axe");
    EXPECT_DOUBLE_EQ(axe["interval"].real(), 0.9);
    EXPECT_DOUBLE_EQ(axe["damage_scale"].real(), 3);
    const Value mallet = field_loadout::weapon_definition("mallet");
    EXPECT_EQ(mallet["interval"], Value(3));
    EXPECT_DOUBLE_EQ(mallet["damage_scale"].real(), 4);
    const Value club = field_loadout::weapon_definition("club");
    EXPECT_EQ(club["family"].text(), "pistol");
    EXPECT_DOUBLE_EQ(club["interval"].real(), 0.35);
}

TEST(field_loadout, finds_the_chosen_medicine) {
    const Definitions definitions = {{"items.json", ITEMS}};
    const Value profile = R"({"medicine_slot": "b", "needs": {"medicine_ready_at": 10}, "inventory": [
        {"instance_id": "a", "definition_id": "bread"}, {"instance_id": "b", "definition_id": "pills"}, {"definition_id": "pills"}]})"_json;
    EXPECT_EQ(field_loadout::medicine(profile)["instance_id"].text(), "b");
    EXPECT_TRUE(field_loadout::medicine(changed(profile, {"medicine_slot", "\"a\""})).empty());
    EXPECT_TRUE(field_loadout::medicine(changed(profile, {"medicine_slot", ""})).empty());
    EXPECT_EQ(field_loadout::cooldown(profile, 4), 6);
    EXPECT_EQ(field_loadout::cooldown(profile, 11), 0);
    expect_validity(field_loadout::valid, profile,
                    {
                        {"medicine_slot", "", true},
                        {"medicine_slot", "5"},
                        {"needs", "", true},
                        {"needs.medicine_ready_at", "1e12", true},
                        {"needs.medicine_ready_at", "-1"},
                        {"needs.medicine_ready_at", "null"},
                    });
}

TEST(ordnance, flies_bounces_and_rests) {
    const Definitions definitions = {{"realtime_weapons.json", WEAPONS}, {"local_scenes.json", SCENES}};
    const Value free = ordnance_model::trajectory({50, 500}, 0, 0, "yard", "yurga");
    EXPECT_NEAR(free["point"][0].real(), 150, 1e-6);
    EXPECT_EQ(free["path"].size(), 2u);
    EXPECT_DOUBLE_EQ(free["duration"].real(), 0.5);

    // 500 units to the right: the wall at 300 throws it back at half its speed.
    const Value bounced = ordnance_model::trajectory({50, 500}, 0, 1, "yard", "yurga");
    EXPECT_EQ(bounced["path"].size(), 3u);
    EXPECT_NEAR(bounced["path"][1][0].real(), 290, 1e-6);
    EXPECT_NEAR(bounced["path"][1][2].real(), 1.5 * 24 / 50, 1e-9);
    EXPECT_NEAR(bounced["point"][0].real(), 290 - 25 * 5, 1e-6);

    // In a corner every step meets a wall, and the third one ends the flight.
    Value narrow = SCENES;
    narrow.set({"maps", "yurga", "rooms", "yard", "bounds"}, Value::list({0, 0, 12, 1000}));
    const Definitions cell = {{"realtime_weapons.json", WEAPONS}, {"local_scenes.json", narrow}};
    const Value stopped = ordnance_model::trajectory({6, 500}, 0, 1, "yard", "yurga");
    EXPECT_EQ(stopped["path"].size(), 5u);
    EXPECT_EQ(stopped["path"][4][2].real(), 1.5);
}

TEST(ordnance, follows_its_path) {
    const Value path = R"([[0, 0, 0], [10, 0, 1], [10, 20, 2]])"_json;
    struct Case {
        double time;
        Point point;
    };
    const Case cases[] = {{-1, {0, 0}}, {0, {0, 0}}, {0.5, {5, 0}}, {1.5, {10, 10}}, {9, {10, 20}}};
    for (const Case& c : cases)
        EXPECT_EQ(ordnance_model::at(path, c.time), c.point) << c.time;
    // What the validator lets through can be drawn, whatever the entries are.
    EXPECT_EQ(ordnance_model::at(R"([null, {"x": 1}])"_json, 1), (Point{0, 0}));
    EXPECT_EQ(ordnance_model::at(Value(), 1), (Point{0, 0}));
}

TEST(ordnance, checks_what_flies) {
    const Definitions definitions = {{"realtime_weapons.json", WEAPONS}};
    const Value profile =
        R"({"travel": {"cordon": {"projectiles": [{"id": "1", "weapon_id": "f1", "started": 1, "land_at": 2,
        "detonate_at": 3, "radius": 50, "path": [[0, 0, 0], [1, 1, 1]]}]}},
        "adventure": {"encounter": {"field": {"projectiles": []}}}})"_json;
    const std::string grenade = json::write(profile["travel"]["cordon"]["projectiles"][0]);
    const std::string three = "[" + grenade + "," + grenade + "," + grenade + "]";
    expect_validity(ordnance_model::valid, profile,
                    {
                        {"travel", "", true},
                        {"adventure.encounter", "null", true},
                        {"adventure.encounter.field.projectiles", "null"},
                        {"adventure.encounter.field.projectiles", three},
                        {"travel.cordon.projectiles", three},
                        {"travel.cordon.projectiles.0.weapon_id", "\"brick\""},
                        {"travel.cordon.projectiles.0.land_at", "1"},
                        {"travel.cordon.projectiles.0.radius", "-1"},
                        {"travel.cordon.projectiles.0.path", "[[0, 0, 0]]"},
                        {"travel.cordon.projectiles.0.path", "[1, 2, 3, 4, 5]", true},
                        {"travel.cordon.projectiles.0.path", "[1, 2, 3, 4, 5, 6]"},
                    });
}

TEST(boss_motion, moves_by_the_clock) {
    const Value blink =
        R"({"kind": "blink", "started": 1, "start": 2, "end": 4, "origin": [0, 0], "point": [100, 50]})"_json;
    const Value leap = changed(blink, {"kind", "\"leap\""});
    const Value spin = changed(blink, {"kind", "\"spin\""});
    const Value roll = R"({"kind": "roll", "started": 1, "start": 2, "end": 4, "origin": [0, 0], "entry": [10, 0],
        "center": [50, 0], "radius": 40, "angle": 0, "spin": -1, "turns": 2})"_json;
    EXPECT_FALSE(boss_motion::active(blink, 0.9));
    EXPECT_TRUE(boss_motion::active(blink, 1));
    EXPECT_FALSE(boss_motion::active(blink, 4));
    EXPECT_FALSE(boss_motion::active(Value(), 0));

    EXPECT_EQ(boss_motion::point(blink, 1.999), (Point{0, 0}));
    EXPECT_EQ(boss_motion::point(blink, 2), (Point{100, 50}));
    EXPECT_EQ(boss_motion::point(leap, 3), (Point{50, 25}));
    EXPECT_NEAR(boss_motion::lift(leap, 3), 95, 1e-9);
    EXPECT_EQ(boss_motion::lift(blink, 3), 0);
    EXPECT_EQ(boss_motion::facing(spin, 3), 6);
    EXPECT_EQ(boss_motion::facing(spin, 1.5), -1);

    EXPECT_EQ(boss_motion::point(roll, 1.5), (Point{5, 0}));
    EXPECT_NEAR(boss_motion::point(roll, 2).x, 90, 1e-9);
    EXPECT_NEAR(boss_motion::tumble(roll, 3.9999999, 20), -4 * PI * 40 / 20, 1e-4);
}
