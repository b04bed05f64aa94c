// What ails the character, as badges over his head.
#include <vector>

#include "Systems/Inventory/debuff_bar.h"
#include "Systems/UI/ui_theme.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/read_json.h"
#include "Tests/user_folder.h"

namespace {

class status_badges : public Screened {
    UserFolder folder;
};

}

// The page draws his face below them.
TEST_F(status_badges, stand_in_rows_with_the_newest_first) {
    root().set_theme(FieldTheme::create());
    auto* bar = root().add<debuff_bar>();
    bar->put({0, 0, 120, 42});
    bar->update_profile(read_json(R"({"radiation": 60, "needs": {"updated_at": 1000, "hunger": 0, "thirst": 0,
        "toxicity": 70, "effects": [{"id": "hydrated", "expires_at": 1125}]}})"));
    pass(1);
    std::vector<Point> places;
    for (const char* id : {"irradiated", "toxic", "dehydrated", "hungry", "hydrated"})
        places.push_back(bar->find<Control>(std::string("Badge_") + id)->area().place());
    EXPECT_EQ(places, (std::vector<Point>{{5, 0}, {43, 0}, {81, 0}, {24, 45}, {62, 45}}));
    EXPECT_EQ(bar->depth(), 90);
}
