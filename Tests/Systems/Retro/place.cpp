/*
 * Builds whole rooms and checks them from outside: that they come out the same each time, report
 * their progress, stop when freed, and put people, solids and water where the map says. Print
 * boils a finished place down to a hash, and build_all() makes one for each room of a map while
 * frames go by. The other tests build a single place from the game's maps or a few lines of JSON
 * and ask its parts. Maps count 32 units to the metre, while places and results are in metres.
 */
#include <map>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/hash.h"
#include "Platform/Space/sprite.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Place/retro_ground.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Tests/Systems/Retro/built_place.h"

namespace {

// All that a place is made of, as one number, and whether any of it isn't finite.
class Print {
public:
    // Each piece is hashed on top of the hash so far, so the order counts as well: first the
    // nodes, then the solids, which aren't among the nodes.
    explicit Print(const RetroPlace& place) {
        _add(place);
        for (const Solids::Id id : place.solids.all()) {
            const Solids::Body& body = place.solids.body(id);
            for (const Point corner : body.ground)
                _add(corner.x), _add(corner.y);
            _add(body.radius), _add(body.from), _add(body.to);
            _hash = text_hash(body.tag, _hash);
        }
    }
    // Equal hashes stand for equal places. A difference shows that something moved, not what it
    // was.
    bool operator==(const Print& other) const { return _hash == other._hash; }
    bool finite() const { return _finite; }
    size_t triangles() const { return _triangles; }

private:
    // The bytes are hashed, not the value, so even a difference in the last bit shows, and 0.0
    // differs from -0.0.
    void _add(double number) {
        _finite &= std::isfinite(number);
        _hash = text_hash({reinterpret_cast<const char*>(&number), sizeof number}, _hash);
    }
    void _add(Point3 p) { _add(p.x), _add(p.y), _add(p.z); }
    // Three corners make a triangle. The finish of a part doesn't enter the hash, its corners do.
    void _add(const Mesh& mesh) {
        for (const Mesh::Part& part : mesh.parts()) {
            _triangles += part.triangles.size() / 3;
            for (const Vertex3& corner : part.triangles) {
                _finite &= corner.place().finite() && corner.normal().finite() && corner.spot().finite();
                _hash = text_hash({reinterpret_cast<const char*>(&corner), sizeof corner}, _hash);
            }
        }
    }
    // The checks don't exclude each other: a node adds what it is as a thing, then its mesh or
    // copies, then its children in their order.
    void _add(const Node& node) {
        if (const auto* thing = dynamic_cast<const Thing*>(&node))
            _add(thing->place), _add(thing->turn), _add(thing->scale);
        if (const auto* model = dynamic_cast<const Model*>(&node))
            _add(model->mesh);
        if (const auto* copies = dynamic_cast<const Copies*>(&node)) {
            _add(copies->mesh);
            for (const Transform3& at : copies->places())
                _add(at.x), _add(at.y), _add(at.z), _add(at.origin);
        }
        for (const Node* child : node.children())
            _add(*child);
    }

    uint32_t _hash = 0;
    size_t _triangles = 0;
    bool _finite = true;
};

// The first world, its arenas among the maps.
Value all_scenes() {
    // The outdoor world comes apart from the other maps and is put among them, so that a loop over
    // the maps takes it in.
    Value scenes = geometry::scenes();
    scenes.set({"maps", "world"}, geometry::scene("world"));
    return scenes;
}

struct Built {
    Print print;
    std::vector<std::string> missing;
};

// The rooms of a map, built at the same time, since their light is worked out beside the frames.
std::map<std::string, Built> build_all(const Value& scenes, std::string_view map) {
    // The places live in this tree and end with it, which is why prints and lists are handed back
    // and no pointers.
    Tree tree;
    std::vector<std::pair<RetroPlace*, Running<>>> places;
    for (const Entry& room : scenes["maps"][map]["rooms"].entries()) {
        auto* place = tree.root().add<RetroPlace>();
        place->setup(scenes, map, room.name());
        // The handle is kept beside its place, as it tells when the build has ended.
        places.emplace_back(place, place->build());
    }
    std::map<std::string, Built> all;
    // One frame serves all the builds. Each place leaves the list once it is finished, so the loop
    // ends when the slowest room is done.
    while (!places.empty()) {
        pass_frame(tree);
        // At once: some things in a finished place move.
        std::erase_if(places, [&all](const auto& one) {
            const auto& [place, build] = one;
            // The print is taken on the very frame that ends the build, while the place is still
            // as it was built.
            if (!build.running())
                all.emplace(place->room_id, Built{Print(*place), place->missing_sprites});
            return !build.running();
        });
    }
    return all;
}

}

TEST(retro_place, every_room_is_built_alike_each_time) {
    const Value scenes = all_scenes();
    for (const Entry& map : scenes["maps"].entries()) {
        SCOPED_TRACE(map.name());
        // While the clock stands, no work is put off to the next frame.
        Clock::hold();
        const auto first = build_all(scenes, map.name());
        Clock::let_go();
        // With the clock running, the work may be split over other frames than before. The prints
        // must agree nonetheless, so no result may depend on where a build paused.
        const auto second = build_all(scenes, map.name());
        for (const auto& [room, built] : first) {
            SCOPED_TRACE(room);
            EXPECT_TRUE(built.print.finite());
            EXPECT_GT(built.print.triangles(), 0u);
            EXPECT_TRUE(built.print == second.at(room).print);
            // The message is made when the check fails, so an empty list is never asked for its
            // first name.
            EXPECT_TRUE(built.missing.empty()) << built.missing[0];
        }
    }
}

TEST(retro_place, tells_how_far_it_is) {
    const BuiltPlace place(R"({"size": [320, 320], "bounds": [32, 32, 256, 256]})");
    double before = 0;
    // The shares must grow with each step, the first above 0 and the last exactly 1.
    for (const auto& [step, ratio] : place.steps) {
        EXPECT_GT(ratio, before) << step;
        before = ratio;
    }
    EXPECT_EQ(place.steps.back(), std::pair(std::string("Готово"), 1.0));
}

TEST(retro_place, a_place_freed_while_it_is_built_ends_its_build) {
    Tree tree;
    auto* place = tree.root().add<RetroPlace>();
    place->setup(geometry::scenes(), "razdolye", "yard");
    int reports = 0;
    // Connected to the root, which outlives the place, so the counter itself isn't what stops the
    // reports.
    place->progress.connect(&tree.root(), [&] { reports++; });
    const Running<> build = place->build();
    tree.frame();
    place->free_later();
    // One frame has let the build begin. From here on the count must stand still, though the
    // frames go on and the build had work left.
    const int before = reports;
    for (int frame = 0; frame < 5; frame++)
        tree.frame();
    EXPECT_FALSE(build.running());
    EXPECT_EQ(reports, before);
}

TEST(retro_place, people_arrive_at_their_door) {
    // In metres the yard is 20 by 10, and the doors are at (2, 2), (10, 2) and (10, 5). The mill's
    // house spans x from 11 to 15, east of its door.
    const Value scenes = BuiltPlace::yard(R"({"size": [640, 320], "objects": [
        {"id": "a", "kind": "door", "to": "shop", "point": [64, 64]},
        {"id": "b", "kind": "door", "to": "shop", "point": [320, 64]},
        {"id": "c", "kind": "door", "to": "mill", "point": [320, 160]}],
        "retro_build": [{"id": "m", "kind": "building", "to": "mill", "rect": [352, 96, 128, 128], "door": [320, 160]}]})");
    const BuiltPlace yard(scenes, "place", "yard");
    struct Case {
        const char* what;
        const char* from;
        Value at;
        Point3 place;
        double yaw;
    };
    // People stand 1.6 m from their door: south of the shop's, at 2 + 1.6 = 3.6, and west of the
    // mill's, at 10 - 1.6 = 8.4. The yaw looks the same way, pi to the south and pi / 2 to the
    // west. A given point beats the door, and without either it is the middle of the yard.
    const Case cases[] = {
        {"through the first of two doors", "shop", {}, {2, 0, 3.6}, M_PI},
        {"away from the mill, which lies to the east", "mill", {}, {8.4, 0, 5}, M_PI / 2},
        {"at a given point", "shop", Value::list({96, 32}), {3, 0, 1}, 0},
        {"from nowhere, without a spawn", "", {}, {10, 0, 5}, 0},
        {"from a room without a door here", "cellar", {}, {10, 0, 5}, 0},
    };
    for (const Case& c : cases) {
        const ArrivalSpot spot = yard->arrival(c.from, c.at);
        EXPECT_LT(spot.place.distance(c.place), 1e-9) << c.what;
        EXPECT_DOUBLE_EQ(spot.yaw, c.yaw) << c.what;
    }
}

TEST(retro_place, solids_block_as_what_they_are) {
    // A camp's log, an unnamed one, a thin fence; a piece that is only seen.
    const BuiltPlace yard(R"({"size": [3200, 3200], "bounds": [0, 0, 3200, 3200], "environment": "village",
        "solids": [[320, 320, 64, 64], [640, 320, 64, 96], [960, 320, 25, 192]],
        "camp_solids": [[320, 320, 64, 64]],
        "retro_build": [{"id": "beds", "kind": "garden", "rect": [320, 960, 64, 64], "solid": false}]})");
    // Looks straight down from 20 m to just above the ground and gives the top of the solid it
    // meets, or 0 when nothing is in the way.
    const auto top_at = [&](Point at) {
        const auto hit = yard->solids.ray(raised(at, 20), raised(at, 0.01));
        return hit ? hit->top : 0;
    };
    // The log is listed among the solids and the camp's solids alike, and the camp's word makes it
    // 0.8 m high. The unnamed one must be higher.
    EXPECT_EQ(top_at({11, 11}), 0.8);
    EXPECT_GT(top_at({21, 11}), 0.8);
    EXPECT_EQ(top_at({11, 31}), 0);
    // The beds begin at x = 10. They don't block, yet the ground is planned there and about half a
    // metre around: 0.4 m away is within, 0.6 m is not.
    EXPECT_TRUE(yard->ground->planned_ground({9.6, 31}));
    EXPECT_FALSE(yard->ground->planned_ground({9.4, 31}));
    // The log begins at x = 10 too, so these are 1.4 and 1.6 m away from it, on either side of the
    // asked 1.5.
    EXPECT_TRUE(yard->ground->near_solid({8.6, 11}, 1.5));
    EXPECT_FALSE(yard->ground->near_solid({8.4, 11}, 1.5));
}

TEST(retro_population, bodies_are_as_tall_as_their_kind) {
    const BuiltPlace yard(geometry::scenes(), "razdolye", "yard");
    // A missing figure counts as 0 high, so that a failed lookup fails the check and doesn't crash
    // the test.
    const auto height = [](const RetroActor* figure) { return figure ? figure->height : 0; };
    EXPECT_NEAR(height(yard->population->make_enemy("marauders")), 1.81, 0.01);
    EXPECT_NEAR(height(yard->population->make_enemy("kolos_773")), 6.84, 0.01);
    // An unknown kind gives no figure, but its picture is noted as missing, once and under its
    // folder.
    EXPECT_EQ(yard->population->make_enemy("nobody"), nullptr);
    EXPECT_EQ(yard->missing_sprites, std::vector<std::string>{"enemy/nobody"});
}

TEST(retro_population, bodies_shrink_in_small_rooms_but_people_at_their_posts_do_not) {
    const BuiltPlace shop(geometry::scenes(), "razdolye", "shop");
    // The same kind as in the yard above is 0.85 times as high indoors, about 1.54 m.
    EXPECT_NEAR(shop->population->make_enemy("marauders")->height, 1.81 * 0.85, 0.01);
    // Exactly 1.78, since people at their posts aren't scaled; hostile figures are left out, as
    // theirs may be.
    const auto is_person = [](const Node* child) {
        const auto* figure = dynamic_cast<const RetroActor*>(child);
        return figure && !figure->hostile && figure->height == 1.78;
    };
    EXPECT_TRUE(std::ranges::any_of(shop->children(), is_person));
}

TEST(retro_ground, water_lies_where_somebody_fishes) {
    // Two areas that block the way, a square as number 0 and a triangle as number 1. The keys of a
    // case are appended behind them, hence their leading commas.
    const std::string banks = R"("size": [320, 320], "blocked_polygons": [
        [[0, 0], [96, 0], [96, 96], [0, 96]], [[160, 160], [256, 160], [256, 256]]])";
    struct Case {
        const char* what;
        std::string keys;
        size_t areas;
    };
    // The float decides, not the angler: (50, 50) lies in the square, while his own point (9, 99)
    // is just outside it. Water can also be named by number. Seas count only beside a pond: 1 pond
    // and 2 seas make 3. In the last case the bay touches the northern edge, and the one sea adds
    // two areas beside it.
    const Case cases[] = {
        {"banks alone are hills", "", 0},
        {"a float swims in one", R"(, "objects": [{"kind": "fishing", "point": [9, 99], "float": [50, 50]}])", 1},
        {"without a float nobody fishes", R"(, "objects": [{"kind": "fishing", "point": [9, 99]}])", 0},
        {"one is named", R"(, "retro_water": [1])", 1},
        {"a sea alone is none", R"(, "retro_ocean": ["north", "east"])", 0},
        {"two seas beside a pond", R"(, "retro_water": [1], "retro_ocean": ["north", "east"])", 3},
        {"a northern sea goes on beside its bay", R"(, "retro_water": [0], "retro_ocean": ["north"])", 3},
    };
    for (const Case& c : cases)
        EXPECT_EQ(BuiltPlace("{" + banks + c.keys + "}")->water_polygons.size(), c.areas) << c.what;
}
