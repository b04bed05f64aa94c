// What people have built: names that decide, walls with holes, gates with plates.
#include <set>

#include "Data/Models/campaign_model.h"
#include "Data/Models/starter_profile.h"
#include "Data/Models/world_roads.h"
#include "Platform/Core/text.h"
#include "Platform/Space/sign.h"
#include "Platform/Space/sprite.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_gates.h"
#include "Systems/Retro/Place/retro_kit.h"
#include "Systems/Retro/Place/retro_object_props.h"
#include "Systems/Retro/Place/retro_openings.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/Place/retro_settlement.h"
#include "Systems/Retro/Place/retro_signs.h"
#include "Systems/Retro/View/retro_quest_marks.h"
#include "Tests/Systems/Retro/built_place.h"

TEST(retro_object_props, whole_words_tell_what_a_thing_is) {
    struct Case {
        const char* object;
        const char* kind;
    };
    // Words of the id and of the name both count, but only as whole words. "станков" has "танк"
    // inside it, "bush" has "bus", and "cartridges" and "scarecrow" have "car", yet none of them
    // becomes a vehicle. Other fields go before the words: a "forage" of "box" or the kind "npc"
    // leaves no prop, and the kind "well" beats the id "tank".
    const Case cases[] = {
        {R"({"kind": "search", "id": "old_truck", "name": "Находка"})", "car"},
        {R"({"kind": "search", "id": "heap", "name": "Старый грузовик"})", "car"},
        {R"({"kind": "search", "id": "btr_2", "name": "Подбитый БТР"})", "tank"},
        {R"({"kind": "search", "id": "heap", "name": "Останки станков"})", ""},
        {R"({"kind": "search", "id": "bush_1", "name": "Куст"})", ""},
        {R"({"kind": "search", "id": "cartridges", "name": "Патроны"})", ""},
        {R"({"kind": "search", "id": "scarecrow", "name": "Пугало"})", ""},
        {R"({"kind": "search", "id": "tank", "name": "Танк", "forage": "box"})", ""},
        {R"({"kind": "well", "id": "tank", "name": "Колодец"})", "well"},
        {R"({"kind": "npc", "id": "bus", "name": "Автобус"})", ""},
    };
    for (const Case& c : cases)
        EXPECT_EQ(RetroObjectProps::kind_of_object(read_json(c.object)), c.kind) << c.object;
}

TEST(retro_facade, walls_have_holes_where_windows_are) {
    // The area of all faces that look south, for a wall of 10 × 3 m.
    const auto area = [](const std::vector<retro_facade::Hole>& holes) {
        // The batch is new in each call, so the sum holds the faces of one wall only.
        RetroMeshBatch batch;
        retro_facade::wall(batch, RetroAssets::color({}), {0, 0}, {10, 0}, 0, 3, {1, 1}, holes);
        double sum = 0;
        const Mesh built = batch.commit();
        for (const Mesh::Part& part : built.parts())
            for (size_t i = 0; i + 2 < part.triangles.size(); i += 3) {
                const Point3 a = part.triangles[i].place(), b = part.triangles[i + 1].place(),
                             c = part.triangles[i + 2].place();
                // The area below has no sign, so a triangle turned backwards would add as much as
                // a right one; its direction has to be checked apart.
                EXPECT_GT(part.triangles[i].normal().z, 0);
                // Half the length of the cross product of two edges is the area of the triangle.
                sum += (b - a).cross(c - a).length() / 2;
            }
        return sum;
    };
    struct Case {
        const char* what;
        std::vector<retro_facade::Hole> holes;
        double area;
    };
    // A hole gives its start and end along the wall, then its bottom and top. What counts is the
    // area that the holes cover together within the wall. The overlapping ones cover 2 to 5 by 1
    // to 2, which is 3 and not 4, so 27 is left. Of the last hole only 0 to 1 by 2 to 3 lies on
    // the wall, so it takes 1 and not 4.
    const Case cases[] = {
        {"none", {}, 30},
        {"one", {{2, 3, 1, 2}}, 29},
        {"two above each other", {{2, 3, 0.5, 1}, {2, 3, 2, 2.5}}, 29},
        {"overlapping ones", {{2, 4, 1, 2}, {3, 5, 1, 2}}, 27},
        {"beyond the wall's beginning and top", {{-1, 1, 2, 4}}, 29},
    };
    for (const Case& c : cases)
        EXPECT_NEAR(area(c.holes), c.area, 1e-6) << c.what;
}

TEST(retro_facade, a_door_is_on_the_wall_that_it_stands_before) {
    const Rect house{10, 10, 8, 6};
    struct Case {
        const char* what;
        Point door;
        Side side;
        Point middle;
    };
    // The house reaches from (10, 10) to (18, 16), and south is where y grows. A door keeps 1.3
    // from a corner: 17.9 becomes 18 - 1.3 = 16.7. The point (20, 17) is 2 beyond the east wall
    // but only 1 beyond the south one, so east wins, and its y becomes 16 - 1.3 = 14.7. From
    // inside, (11, 13) is 1 from the west wall and at least 3 from the others.
    const Case cases[] = {
        {"before the south", {14, 17}, Side::south, {14, 16}},
        {"near a corner it keeps away from it", {17.9, 8}, Side::north, {16.7, 10}},
        {"off a corner the farther side wins", {20, 17}, Side::east, {18, 14.7}},
        {"inside, the nearest", {11, 13}, Side::west, {10, 13}},
    };
    for (const Case& c : cases) {
        const DoorFace face = retro_facade::door_face(house, c.door);
        EXPECT_EQ(face.side, c.side) << c.what;
        EXPECT_NEAR(face.c.distance(c.middle), 0, 1e-9) << c.what;
    }
}

TEST(retro_openings, doors_of_a_room_keep_apart) {
    const Rect room{0, 0, 6, 4};
    // The calls share this list: each door is placed with regard to the leaves that earlier calls
    // left in it, so the order of the calls matters.
    std::vector<RetroOpenings::Leaf> leaves;
    RetroOpenings::door_beside(room, {3, 4.5}, leaves);
    const Point second = RetroOpenings::door_beside(room, {3.5, 4.5}, leaves);
    // The second door asks for 3.5, only 0.5 from the first at 3, and is pushed on to 1.2 from it.
    EXPECT_NEAR(second.x, 4.2, 1e-9);
    EXPECT_TRUE(leaves[1].moved);
    // On another wall nothing is in its way.
    EXPECT_NEAR(RetroOpenings::door_beside(room, {3.5, -1}, leaves).x, 3.5, 1e-9);
}

TEST(retro_gates, long_names_are_broken_near_their_middle) {
    // A target that starts with "zone_" gets the words for a road and the name in quotes; a plain
    // one, as set below, shows its name alone.
    retro_gates::Gate gate{.to = "zone_a__b", .name = "Юрга", .levels = "ур. 3–5"};
    EXPECT_EQ(retro_gates::caption(gate), "ДОРОГА НА\n«ЮРГА»\nУР. 3–5");
    // The plate wraps the same words anew without keeping the caption's lines, so the levels may
    // be parted from their "УР.".
    EXPECT_EQ(retro_gates::plate_text(gate), "ДОРОГА НА\n«ЮРГА» УР.\n3–5");
    gate.to = "b";
    gate.name = "Энергоград · Гаражи";
    // A dot in the middle of a name is where the line breaks, and the dot itself goes.
    EXPECT_EQ(retro_gates::caption(gate), "ЭНЕРГОГРАД\nГАРАЖИ\nУР. 3–5");
    gate.name = "Старый карьер у реки";
    // The name has 20 characters with spaces after 6, 13 and 15 of them; the one after 13 is
    // nearest to the middle.
    EXPECT_EQ(retro_gates::caption(gate), "СТАРЫЙ КАРЬЕР\nУ РЕКИ\nУР. 3–5");
}

TEST(retro_signs, words_are_wrapped_whole) {
    EXPECT_EQ(RetroSigns::wrap_words("раз и три"), "раз и три");
    // A word longer than its neighbours gets a line of its own and is not cut.
    EXPECT_EQ(RetroSigns::wrap_words("ремонт оборудования часов"), "ремонт\nоборудования\nчасов");
    // Line breaks in the text are kept, but an empty line between them is dropped.
    EXPECT_EQ(RetroSigns::wrap_words("a\n\nb"), "a\nb");
}

TEST(world_roads, roads_join_places) {
    EXPECT_EQ(world_roads::zone_ends("zone_razdolye__topi"), (std::vector<std::string>{"razdolye", "topi"}));
    // One unknown end is enough to get an empty list, as is an id that is not of a zone.
    EXPECT_TRUE(world_roads::zone_ends("zone_razdolye__nowhere").empty());
    EXPECT_TRUE(world_roads::zone_ends("razdolye").empty());
    // Both places must be known here, since the results are used without a check.
    const Point a = *world_roads::centre("razdolye"), b = *world_roads::centre("topi");
    EXPECT_NEAR(world_roads::world_point("zone_razdolye__topi").distance((a + b) / 2), 0, 1e-9);
    EXPECT_EQ(world_roads::level_caption(read_json(R"({"level_min": 3, "level_max": 5})")), "ур. 3–5");
    EXPECT_EQ(world_roads::level_caption(read_json(R"({"level": 4})")), "ур. 4");
}

// From the yard to the door, the spot and the enemy of a quest; each mark goes when its thing is done.
TEST(retro_quest_marks, follow_a_quest_to_its_end) {
    const BuiltPlace yard(geometry::scenes(), "razdolye", "yard");
    // Collects the marks that hang on the yard itself, by the bare name of their picture: a path
    // that ends in "/available.png" counts as "available", or as "available door" when over_all is
    // set. The mark of the rat is a child of the rat and is not among them.
    const auto marks = [&] {
        std::multiset<std::string> pictures;
        for (const Node* child : yard->children())
            if (const auto* mark = dynamic_cast<const Sprite*>(child);
                mark && mark->name() == "QuestMarkArt" && !mark->closing()) {
                const std::string path = mark->picture.path();
                // Without a slash rfind gives npos, and adding 1 wraps it to 0, so the name then
                // starts at the beginning of the path.
                const size_t from = path.rfind('/') + 1;
                pictures.insert(path.substr(from, path.rfind('.') - from) + (mark->over_all ? " door" : ""));
            }
        return pictures;
    };
    RetroActor* rat = yard->population->make_enemy("rat_swarm");
    ASSERT_TRUE(rat);
    const Value body = read_json(R"({"site": "razdolye/old_garages", "enemy_id": "rat_swarm_101"})");
    // This does more than look: it asks for the rat's mark to be brought up to date first. The
    // answer rests on the last quest_marks->update, so that has to be called after each change of
    // the profile.
    const auto is_hunted = [&] {
        yard->quest_marks->mark_enemy(*rat, body, true);
        const Node* mark = rat->child("QuestMark");
        return mark && !mark->closing();
    };

    Value profile = starter_profile::make("a", "Новый", 1000);
    yard->quest_marks->update(profile);
    EXPECT_EQ(marks().count("available door"), 1u);
    EXPECT_EQ(marks().count("available"), 0u);
    EXPECT_FALSE(is_hunted());

    // The quest is taken by writing its stage straight into the profile; the marks learn of it
    // with the next update.
    profile.set({"campaign", "quests", "beken_rucksack"}, read_json(R"({"stage": 0})"));
    yard->quest_marks->update(profile);
    const size_t spots = marks().count("available");
    EXPECT_GE(spots, 1u);
    EXPECT_TRUE(is_hunted());
    // With false as the last argument the mark goes, though the quest still wants this rat.
    yard->quest_marks->mark_enemy(*rat, body, false);
    EXPECT_FALSE(rat->child("QuestMark") && !rat->child("QuestMark")->closing());

    // The stage asks for a kill and a thing, and both are entered by hand. The key of the kill is
    // made from its index and its target, so it must come from the same stage that the marks read.
    const Value target = campaign_model::current_stage(profile, "beken_rucksack")["kills"][0];
    profile.set({"campaign", "quests", "beken_rucksack", "kills", campaign_model::kill_key(0, target)}, 1);
    profile.add({"inventory"}, read_json(R"({"instance_id": "b", "definition_id": "beken_backpack", "quantity": 1})"));
    yard->quest_marks->update(profile);
    EXPECT_EQ(marks().count("available"), 0u);
    EXPECT_FALSE(is_hunted());
    // With nothing left to do in the yard, the only way shown is through the door to where the
    // quest is handed in.
    EXPECT_EQ(marks().count("ready door"), 1u);
}
