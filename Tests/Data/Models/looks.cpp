// What the rules tell the pictures: rigs of people and creatures, weapons at work, crosses, camps, vehicles, devices.
#include "Data/Models/ambient_life.h"
#include "Data/Models/character_rig.h"
#include "Data/Models/combat_presentation.h"
#include "Data/Models/creature_rig.h"
#include "Data/Models/death_marker.h"
#include "Data/Models/equipment_art.h"
#include "Data/Models/transport_model.h"
#include "Data/Models/vision_model.h"
#include "Platform/Core/number.h"
#include "Tests/Data/Models/definitions.h"

// The pose numbers are small and distinct, so each expected offset can be worked out by hand, and
// a swapped axis or a lost factor shows up as a different sum.
TEST(character_rig, muzzles_follow_the_aim) {
    const Definitions definitions{{"character_rig.json", R"({"player_scale": 1.2, "weapon_styles": {"obrez": "pistol"},
        "pose": {"projection": 0.5, "vertical_projection": 0.8, "origin_y": 4, "pixels_per_world_unit": 2, "weapons": {
            "long": {"forward": 10, "barrel": 30, "side": 6, "height": 50}, "pistol": {"forward": 8}}}})"_json}};
    // A weapon that "weapon_styles" doesn't name is held as "long". An item id given as the second
    // argument can override that, as "obrez" does for a shotgun, while "melee" stays a style of
    // its own.
    EXPECT_EQ(character_rig::weapon_style("automatic"), "long");
    EXPECT_EQ(character_rig::weapon_style("shotgun", "obrez"), "pistol");
    EXPECT_EQ(character_rig::weapon_style("melee"), "melee");
    // To the right: 40 ahead, 6 aside (down, squashed to 3), 50 up (lifted by 40).
    const Point right = character_rig::muzzle_offset(0, "automatic");
    // World units become pixels by pixels_per_world_unit, so the 40 ahead give 40 / 2 = 20.
    EXPECT_NEAR(right.x, 20, 1e-9);
    EXPECT_NEAR(right.y, (3 - 40 + 4) / 2.0, 1e-9);
    // After a quarter turn the axes swap roles: the 40 ahead now run down the screen and are
    // squashed to 20, while the 6 aside point left, unsquashed, and give -6 / 2 = -3. The lift of
    // 40 and origin_y don't turn with the aim.
    const Point down = character_rig::muzzle_offset(PI / 2, "automatic");
    EXPECT_NEAR(down.x, -3, 1e-9);
    EXPECT_NEAR(down.y, (20 - 40 + 4) / 2.0, 1e-9);
    EXPECT_DOUBLE_EQ(character_rig::scale_for(1.63125), 1.2);
}

namespace {

// A report that passes every check, from which the damaged ones are made. The event's id is the
// generation and the part joined by a colon, and both generations must agree, though one is
// written 3 and the other 3.0.
const Value TORN = R"({"enemy_id": "dog", "generation": 3, "limb_state": {"generation": 3.0, "events": [
    {"part": "front_left", "id": "3:front_left", "at": 5, "angle": 1, "lift": 18, "direction": 7, "point": [0, 40000],
     "landing": [208, 40000]}]}})"_json;

// Works on a copy, so TORN stays sound for the next case. The check on set() makes a mistyped path
// show up here. It has to be an EXPECT, because an ASSERT can't be used in a function that returns
// a value.
Value torn(const Path& path, Value value) {
    Value body = TORN;
    EXPECT_TRUE(body.set(path, std::move(value)));
    return body;
}

}

TEST(creature_rig, believes_only_sound_reports_of_lost_limbs) {
    const Definitions definitions{{"creature_rigs.json", R"({"entities": {"dog": {"kind": "quadruped"},
        "beetle": {"kind": "arthropod", "leg_pairs": 2, "has_arms": false}, "crow": {"kind": "flying", "limbs": ["wing"]},
        "ghost": {"kind": "mist"}}})"_json}};
    // Two leg pairs without arms give four names, the whole left side before the right, with pairs
    // counted from 0.
    EXPECT_EQ(creature_rig::limbs(creature_rig::definition("beetle")),
              (std::vector<std::string>{"left_leg_0", "left_leg_1", "right_leg_0", "right_leg_1"}));
    // A report without limb_state has nothing to doubt, even for a ghost. The same ghost with a
    // lost limb is refused below.
    EXPECT_TRUE(creature_rig::valid_events(R"({"enemy_id": "ghost"})"_json));
    EXPECT_TRUE(creature_rig::valid_events(TORN));
    const Value event = TORN["limb_state"]["events"][0];
    // Each entry breaks the sound report in one place: a creature without that limb, generations
    // that disagree or aren't whole, an unknown key, no events, the same event twice, an id of
    // another generation. Numbers sit just past what is accepted: 6.2832 is a little over a full
    // turn of 2 * PI, and a landing 208.01 from its point fails where 208 passes.
    const Value damaged[] = {
        torn("enemy_id", "ghost"),
        torn("enemy_id", "beetle"),
        torn("generation", 2),
        torn({"limb_state", "generation"}, 3.5),
        torn({"limb_state", "more"}, 1),
        torn({"limb_state", "events"}, Value::list()),
        torn({"limb_state", "events", 1}, event),
        torn({"limb_state", "events", 0, "id"}, "2:front_left"),
        torn({"limb_state", "events", 0, "at"}, -1),
        torn({"limb_state", "events", 0, "angle"}, 6.2832),
        torn({"limb_state", "events", 0, "lift"}, 34.1),
        torn({"limb_state", "events", 0, "direction"}, 2.5),
        torn({"limb_state", "events", 0, "landing"}, "[208.01, 40000]"_json),
        torn({"limb_state", "events", 0, "point"}, "[0, 40001]"_json),
        torn({"limb_state", "events", 0, "more"}, 1),
    };
    // The whole body is printed on failure, since the cases have no names.
    for (const Value& body : damaged)
        EXPECT_FALSE(creature_rig::valid_events(body)) << json::write(body);
}

TEST(combat_presentation, weapons_glow_by_what_they_do) {
    const Definitions definitions{
        {"realtime_weapons.json", R"({"presentation": {"families": {"melee": {"row": 1}, "pistol": {"row": 2}},
            "energy_colors": {"blaster": "ff00ff"}, "first_person_melee": {"kinds": {"knife": {"style": "stab", "sprites": ["k"]}},
            "items": {"finka": "knife", "lom": "none"}, "classes": {"club": "swing"}}}})"_json},
        {"items.json", R"({"items": [{"id": "blaster", "damage": [{"type": "energy"}]},
            {"id": "zap", "damage": [{"type": "chemical"}, {"type": "energy"}]}, {"id": "acid", "damage": [{"type": "chemical"}]},
            {"id": "lom", "weapon_class": "club"}, {"id": "pvp_red_b_gun", "damage": [{"type": "energy"}]}]})"_json},
        {"arena.json", R"({"gear": {"sets": []}})"_json}};
    // The family stays the same for all the items, so only the item can make the colours differ.
    const auto color = [](const char* item) {
        return combat_presentation::spec(Value::record({{"item_id", item}, {"family", "pistol"}}))["color"].text();
    };
    // A colour listed for the item itself comes before the one its damage would give.
    EXPECT_EQ(color("blaster"), "ff00ff");
    // Energy decides even when it is listed second, after chemical damage, so "zap" doesn't get
    // the colour of "acid".
    EXPECT_EQ(color("zap"), "6cbeff");
    EXPECT_EQ(color("acid"), "bcf072");
    EXPECT_EQ(color("unknown"), "ffc16d");
    // This gun deals energy damage too, but its id wins over the damage and makes it white.
    EXPECT_EQ(color("pvp_red_b_gun"), "ffffff");
    EXPECT_EQ(combat_presentation::spec(R"({"family": "pistol"})"_json)["row"].whole(), 2);
    // An unknown family still gets a row to draw: 1, which is the one of melee here.
    EXPECT_EQ(combat_presentation::spec(R"({"family": "harpoon"})"_json)["row"].whole(), 1);
    // The style is looked for in steps: "finka" leads to the kind "knife" and its "stab"; "lom"
    // leads to "none", which is no kind, so its weapon class "club" gives "swing"; an unknown item
    // ends at "blunt".
    EXPECT_EQ(combat_presentation::melee_view("finka")["style"].text(), "stab");
    EXPECT_EQ(combat_presentation::melee_view("lom")["style"].text(), "swing");
    EXPECT_EQ(combat_presentation::melee_view("unknown")["style"].text(), "blunt");
}

TEST(death_marker, gathers_each_cross_once) {
    Value profile = R"({"travel": {"cordon": {"death_markers": [{"id": 5, "at": 1}, {"id": "b"}, {"at": 3}]}},
        "adventure": {"encounter": {"field": {"player_deaths": [{"id": "5", "at": 2}]}}, "death_marker": {"id": "own"}},
        "pvp": {"loot": [{"id": "7", "map_id": "m", "room": "yard", "point": [1, 2], "until": 90}]}})"_json;
    const Value markers = death_marker::collect(profile);
    // Six records make four crosses: the one without an id is dropped, and the number 5 and the
    // text "5" count as the same id. An ASSERT, because the lines below index into the list.
    ASSERT_EQ(markers.size(), 4u);
    // The later record with the same id wins, so "at" is 2 and not 1, but it keeps the first one's
    // place in the list.
    EXPECT_EQ(markers[0]["at"].whole(), 2);
    EXPECT_EQ(markers[2]["id"].text(), "own");
    // Loot ids get a prefix, so that loot "7" can't be taken for a death marker "7".
    EXPECT_EQ(markers[3]["id"].text(), "pvp:7");
    EXPECT_TRUE(death_marker::visible_at(markers[3], 0, "m", "yard"));
    EXPECT_TRUE(death_marker::visible_at(markers[3], 89, "m", "yard"));
    // "until" is the first moment at which the cross is gone: 89 still shows it, 90 doesn't.
    EXPECT_FALSE(death_marker::visible_at(markers[3], 90, "m", "yard"));
    EXPECT_FALSE(death_marker::visible_at(markers[3], 0, "m", "shed"));
    // The ids run from 100 to 169 and so clash with none above: 74 different crosses against a
    // limit of 64. The cut must spare the loot, which is collected last.
    for (int i = 0; i < 70; i++)
        profile.add({"travel", "cordon", "death_markers"}, Value::record({{"id", i + 100}}));
    const Value last = death_marker::collect(profile);
    ASSERT_EQ(last.size(), 64u);
    EXPECT_EQ(last[63]["id"].text(), "pvp:7");
}

TEST(ambient_life, one_speaks_at_a_time) {
    const Definitions definitions{
        {"ambient_life.json", R"({"outfits": {"a": {"head": "cap"}}, "quality": {"bubbles": [false, true, true]},
        "timing": {"slot_seconds": 20, "line_seconds": 4, "gap_seconds": 1},
        "chatter": {"p": [{"lines": [{"text": "раз"}, {"text": "два", "seat": 5}, {"text": "три", "seat": -1}]}]}})"_json}};
    const Value camp = R"({"id": "", "chatter": ["p", "none"], "seats": [1, 2, 3]})"_json;
    // The hash of an empty id shifts this camp's slots by 0.261 of one.
    const double start = 20 - 0.261 * 20;
    // Puts the text and the seat into one string. Silence has neither, so it reads as an empty
    // text and the fallback seat: "-1".
    const auto said = [&](double time) {
        const Value line = ambient_life::line_at(camp, start + time);
        return line["text"].text() + std::to_string(line["seat"].whole(-1));
    };
    // The gap is part of the 4 seconds of a line: it is spoken for 3 and followed by 1 of silence.
    // So 3.5 is silent, 4.5 falls into the second line and 9 into the third. Three lines end by
    // 12, the rest of the slot is quiet, and 21 is one second into the next slot.
    EXPECT_EQ(said(1), "раз0");
    EXPECT_EQ(said(3.5), "-1");
    // Seats wrap around the three there are: 5 becomes 2, and so does -1, where clamping would
    // have given 0.
    EXPECT_EQ(said(4.5), "два2");
    EXPECT_EQ(said(9), "три2");
    EXPECT_EQ(said(13), "-1");
    EXPECT_EQ(said(21), "раз0");
    // Without seats there is nobody to speak, and without chatter nothing to say; both give null.
    EXPECT_TRUE(ambient_life::line_at(R"({"chatter": ["p"]})"_json, 1).is_null());
    EXPECT_TRUE(ambient_life::line_at(R"({"seats": [1]})"_json, 1).is_null());
    EXPECT_EQ(ambient_life::outfit("a"), R"({"head": {"definition_id": "cap"}})"_json);
    // Levels outside the list are clamped to its ends: -1 takes the first, 9 the last.
    EXPECT_FALSE(ambient_life::quality(-1)["bubbles"].boolean());
    EXPECT_TRUE(ambient_life::quality(9)["bubbles"].boolean());
}

TEST(equipment_art, an_items_own_layout_goes_first) {
    const Definitions definitions{
        {"items.json",
         R"({"items": [{"id": "coat", "visual_alias": "jacket"}, {"id": "vest", "visual_alias": "jacket"}]})"_json},
        {"equipment_visuals.json",
         R"({"items": {"coat": {"source": [1, 2, 3, 4]}, "jacket": {"texture_path": "j.png"}}})"_json}};
    // The coat's own layout hides the jacket's, "j.png" included. As it names no texture, the path
    // is built from the alias. The vest has no layout of its own and takes the jacket's whole.
    EXPECT_EQ(equipment_art::texture_path("coat"), "Data/Art/Equipment/jacket.png");
    EXPECT_EQ(equipment_art::region(equipment_art::layout("coat")["source"]), Rect(1, 2, 3, 4));
    EXPECT_EQ(equipment_art::texture_path("vest"), "j.png");
    // With neither a layout nor an alias, the id itself names the picture.
    EXPECT_EQ(equipment_art::texture_path("boots"), "Data/Art/Equipment/boots.png");
}

TEST(transport_model, fuel_lies_in_the_inventory) {
    const Definitions definitions{
        {"transport.json",
         R"({"liters_per_km": 0.1, "tank_liters": 20, "vehicles": {"bike": {"liters_per_km": 0}, "uaz": {"fpv": "car"}}})"_json},
        {"items.json",
         R"({"items": [{"id": "bicycle", "vehicle": "bike"}, {"id": "uaz469", "vehicle": "uaz", "name": "УАЗ"},
            {"id": "can", "fuel_liters": 10}]})"_json}};
    Value profile =
        R"({"travel": {"map_id": "world"}, "equipment": {"transport": {"instance_id": "1", "definition_id": "uaz469"}},
        "inventory": [{"instance_id": "1", "definition_id": "uaz469", "fuel_liters": 7},
            {"definition_id": "can", "quantity": 3}, {"definition_id": "can", "fuel_liters": 2.5}]})"_json;
    // The equipment only names the vehicle; its 7 liters are found in the inventory entry with the
    // same instance_id.
    EXPECT_EQ(transport_model::fuel(profile), 7);
    // Three full cans of 10 and one with 2.5 make 32.5. The 7 liters in the vehicle's tank are not
    // part of the supply.
    EXPECT_EQ(transport_model::supply(profile), 32.5);
    EXPECT_TRUE(transport_model::available(profile));
    // The vehicle sets no tank of its own, so the common value of 20 shows through.
    EXPECT_EQ(transport_model::rules(profile)["tank_liters"].whole(), 20);
    // The item "bicycle" leads to the vehicle "bike", whose own consumption of 0 replaces the
    // common 0.1.
    EXPECT_FALSE(transport_model::needs_fuel(transport_model::vehicle_rules(R"({"definition_id": "bicycle"})"_json)));
    // A can tells its own liters if it has any recorded, otherwise those of its definition. The
    // name is for one can: a stack of three still says 10.
    EXPECT_EQ(transport_model::item_name(profile["inventory"][2]), "Канистра с бензином · 2.5 л");
    EXPECT_EQ(transport_model::item_name(profile["inventory"][1]), "Канистра с бензином · 10 л");
    EXPECT_EQ(transport_model::item_name(profile["inventory"][0]), "УАЗ");
    EXPECT_TRUE(transport_model::closed("uaz"));
    EXPECT_FALSE(transport_model::closed("bike"));
    EXPECT_EQ(transport_model::seat("bicycle"), "bike");
    // The transport slot still names instance "1", but with its inventory entry gone there is no
    // vehicle and no fuel.
    profile.remove({"inventory", 0});
    EXPECT_FALSE(transport_model::available(profile));
    EXPECT_EQ(transport_model::fuel(profile), 0);
}

TEST(vision_model, only_charged_devices_that_are_worn_work) {
    const Definitions definitions{
        {"items.json", R"({"items": [{"id": "torch", "vision": {"kind": "flashlight", "range_m": 9}},
        {"id": "old_torch", "vision": {"kind": "flashlight"}}]})"_json}};
    // The vision state names a device by instance_id, not by slot or definition. An empty id, as
    // for "nvg", means that nothing is switched on.
    const Value profile =
        R"({"equipment": {"head": null, "device_1": {"instance_id": "1", "definition_id": "old_torch", "condition": 0},
        "device_2": {"instance_id": "2", "definition_id": "torch", "charge_seconds": 5}},
        "vision": {"nvg": "", "flashlight": "2", "at": 0, "lease_until": 0, "revision": 1}})"_json;
    EXPECT_TRUE(vision_model::active(profile, "flashlight"));
    EXPECT_EQ(vision_model::spec(profile, "flashlight")["range_m"].whole(), 9);
    EXPECT_FALSE(vision_model::active(profile, "nvg"));
    EXPECT_TRUE(vision_model::valid(profile));
    Value changed = profile;
    // Instance "1" is worn and is a flashlight, but it has a condition of 0 and no charge
    // recorded, so choosing it lights nothing.
    changed.set({"vision", "flashlight"}, "1");
    EXPECT_FALSE(vision_model::active(changed, "flashlight"));
    changed = profile;
    // The choice still points at the right torch; running out of charge alone is enough to put it
    // out.
    changed.set({"equipment", "device_2", "charge_seconds"}, 0);
    EXPECT_FALSE(vision_model::active(changed, "flashlight"));
    // Each round starts from a fresh copy, so only one field is wrong at a time: a negative
    // revision, a time written as text, a null where an id belongs.
    for (const auto& [key, value] : {Entry("revision", -1), Entry("at", "0"), Entry("flashlight", nullptr)}) {
        changed = profile;
        changed.set({"vision", key.view()}, value);
        EXPECT_FALSE(vision_model::valid(changed)) << key.view();
    }
    // A profile that has no vision state at all is valid.
    EXPECT_TRUE(vision_model::valid(Value::record()));
}
