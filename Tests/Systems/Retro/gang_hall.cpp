/*
 * Builds a gang's hall from the gang's data and checks what stands in it. Hall hands the data to a
 * BuiltPlace, then walks once over the direct children of the finished room and sorts them by type
 * into a triangle count, the texts of the signs and the ids of the people. The test puts its
 * questions to those three, for a gang of level 10 and for one without any data.
 */
#include "Data/Models/gang_model.h"
#include "Platform/Core/format.h"
#include "Platform/Space/model.h"
#include "Platform/Space/sign.h"
#include "Tests/Systems/Retro/built_place.h"

namespace {

struct Hall {
    explicit Hall(const Value& gang) : built(geometry::scenes(), "gang_hq", "hall", gang) {
        for (const Node* child : built->children()) {
            if (const auto* model = dynamic_cast<const Model*>(child))
                triangles += model->mesh.triangles();
            if (const auto* sign = dynamic_cast<const Sign*>(child))
                written.push_back(sign->text);
            if (const auto* person = dynamic_cast<const RetroActor*>(child))
                people.push_back(person->actor_id);
        }
    }
    // Counts whole texts, line breaks included, so part of a sign doesn't match.
    auto says(std::string_view text) const { return std::ranges::count(written, text); }
    bool holds(std::string_view person) const { return std::ranges::count(people, person) > 0; }

    BuiltPlace built;
    size_t triangles = 0;
    std::vector<std::string> written, people;
};

}

TEST(retro_gang_hall, tells_whose_it_is_and_who_comes_later) {
    struct Case {
        const char* gang;
        int names;
        bool teacher;
    };
    const Case cases[] = {{R"({"look": "reactor", "name": "Северные волки пустоши", "level": 10})", 2, true},
                          {R"({})", 0, false}};
    for (const Case& c : cases) {
        const Hall hall(read_json(c.gang));
        EXPECT_LT(hall.triangles, 20000u);
        // The name is written in capitals and broken after its first word, on two signs; a gang
        // without a name has none.
        EXPECT_EQ(hall.says("СЕВЕРНЫЕ\nВОЛКИ ПУСТОШИ"), c.names);
        EXPECT_TRUE(hall.holds("gang_treasurer") && hall.holds("gang_doorman"));
        // Who isn't there yet has his counter, and a board tells when he comes.
        EXPECT_EQ(hall.holds("gang_teacher"), c.teacher);
        // The bool stands for a count: exactly one board while the teacher is missing, none once
        // he is there.
        EXPECT_EQ(hall.says(worded("УР. %d", gang_model::npc_level("gang_teacher"))), !c.teacher);
    }
}
