// The player's house: what he aims at, and how it shows what has changed.
#include "Data/Models/shelter_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Space/particles.h"
#include "Systems/Retro/Rooms/retro_shelter.h"
#include "Tests/Systems/Retro/built_place.h"

namespace {

// Wraps the bare record in a profile, under the key "shelter".
Value house(std::string_view record) {
    return Value::record({{"shelter", read_json(record)}});
}

// Built from a profile, which may change later.
class House : public BuiltPlace {
public:
    // The base builds the place first; the record is then applied as a change, so even a new House
    // has already run its frames and may have thrown sparks.
    explicit House(std::string_view record = "{}") : BuiltPlace(geometry::scenes(), "shelter", "house") {
        change(record);
    }

    // Only the profile is replaced here; the place answers in the frames that follow. Eight steps
    // of 0.05 s give it 0.4 s for that.
    void change(std::string_view record) {
        place->shelter_profile = house(record);
        for (int i = 0; i < 8; i++) {
            Clock::move(0.05);
            tree.frame();
        }
    }
    // Where sparks fly that came with the last change; nowhere when none do.
    std::optional<Point3> sparks() const {
        // The last particles among the children are taken for the newest, and their address is
        // compared with the one seen before.
        const Node* last = nullptr;
        for (const Node* child : place->shelter->children())
            if (dynamic_cast<const Particles*>(child))
                last = child;
        if (!last || last == _seen)
            return std::nullopt;
        // Reading uses the sparks up: a second call without new ones gives nothing. That is why
        // _seen is mutable in a const method.
        _seen = last;
        return static_cast<const Particles*>(last)->place;
    }

private:
    mutable const Node* _seen = nullptr;
};

}

TEST(retro_shelter, finds_each_slot_from_where_one_stands) {
    const House house;
    for (const Value& slot : shelter_model::slots().items()) {
        // The player's eye is 1.6 m above the slot's own point, and he looks straight at the
        // middle of the slot. A floor slot without a height counts as 1 m high, so he aims at 0.5
        // m.
        const std::string id = slot["id"].text();
        const Point3 eye = raised(house->m(slot["point"]).ground(), 1.6);
        Point3 middle;
        if (slot["kind"].view() == "floor")
            middle = raised(house->rect(slot["rect"]).center(), slot["height"].real(1) / 2);
        else {
            // A wall slot is aimed at halfway along its span and halfway between low and high,
            // 0.05 off the wall. Walls other than west and south are taken as the north one.
            const double along = (slot["span"][0].real() + slot["span"][1].real()) / 2,
                         high = (slot["low"].real() + slot["high"].real()) / 2;
            const std::string_view wall = slot["wall"].view();
            middle = house->shelter->at(wall == "west"    ? Point3{0.05, high, along}
                                        : wall == "south" ? Point3{along, high, 6.95}
                                                          : Point3{along, high, 0.05});
        }
        EXPECT_EQ(house->shelter->target(eye, (middle - eye).direction()), id);
        EXPECT_TRUE(geometry::clear(house->m(slot["point"]).ground() / house->mpp, "house", "shelter")) << id;
    }
    // Looking straight up from the middle of the room finds no slot, which gives an empty id.
    EXPECT_EQ(house->shelter->target(house->shelter->at({4.5, 1.6, 3.5}), {0, 1, 0}), "");
}

TEST(retro_shelter, celebrates_what_is_new_where_it_stands) {
    House house(R"({"level": 1, "placed": {"bench_a": "shelter_bench_cook"}, "benches": {"cook": 1}})");
    // Takes away whatever the first record set off, so that the first case sees only its own
    // sparks.
    house.sparks();
    struct Case {
        const char* record;
        // A slot, "room", or nothing.
        const char* where;
    };
    // The cases are steps of one story: each record is compared with the one before it, so their
    // order can't be changed. Things that come or get better are celebrated, while things that go
    // are not: the fifth record drops the pet and the bench and stays quiet. The last one differs
    // only in its revision, which is no news either.
    const Case cases[] = {
        {R"({"level": 1, "placed": {"bench_a": "shelter_bench_cook", "bed": "shelter_bed_1"}, "benches": {"cook": 1}})",
         "bed"},
        {R"({"level": 1, "placed": {"bench_a": "shelter_bench_cook", "bed": "shelter_bed_2"}, "benches": {"cook": 1}})",
         "bed"},
        // A raised bench goes before the new stove.
        {R"({"level": 1, "placed": {"bench_a": "shelter_bench_cook", "stove": "shelter_stove_1"}, "benches": {"cook": 2}})",
         "bench_a"},
        {R"({"level": 1, "placed": {"bench_a": "shelter_bench_cook"}, "benches": {"cook": 2}, "pet": "barsik"})",
         "pet_bed"},
        {R"({"level": 1, "placed": {}, "benches": {"cook": 2}})", ""},
        {R"({"level": 2, "placed": {}, "benches": {"cook": 2}})", "room"},
        // No such house is known yet: it looks like the last one.
        {R"({"level": 9, "placed": {}, "benches": {"cook": 2}})", "room"},
        {R"({"level": 9, "placed": {}, "benches": {"cook": 2}, "revision": 7})", ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.record);
        house.change(c.record);
        const std::optional<Point3> sparks = house.sparks();
        const std::string_view where = c.where;
        // It has to stop here on a mismatch, because the sparks are read below.
        ASSERT_EQ(sparks.has_value(), !where.empty());
        if (where.empty())
            continue;
        const Point at = where == "room" ? house->shelter->at({4.5, 0, 3.5}).ground()
                                         : house->rect(shelter_model::slot(where)["rect"]).center();
        // Only the place on the ground is compared; the height of the sparks is left open.
        EXPECT_LT(sparks->ground().distance(at), 0.01);
        EXPECT_NE(house->shelter->find<Model>("Shell"), nullptr);
        EXPECT_FALSE(house->shelter->find<Model>("Shell")->mesh.empty());
    }
}
