#include "Systems/Inventory/item_icon.h"

#include "Data/Models/item_catalog.h"
#include "Platform/Interface/label.h"
#include "Tests/Platform/Interface/screen.h"

namespace {

class item_icons : public Screened {};

TEST_F(item_icons, a_picture_is_found_wherever_it_lies) {
    const char* sheet = "Data/Art/BlackMarket/icons.png";
    const Size whole = Picture::load(sheet).size();
    struct Case {
        const char* what;
        Value definition;
        Rect part;
    };
    const Case cases[] = {
        {"the whole file", Value::record({{"icon_path", sheet}}), {{}, whole}},
        {"a region",
         Value::record({{"icon_path", sheet}, {"icon_region", Value::list({4, 6, 20, 10})}}),
         {4, 6, 20, 10}},
        {"a region that is none",
         Value::record({{"icon_path", sheet}, {"icon_region", Value::list({4, 6})}}),
         {{}, whole}},
        {"a cell wins over a region",
         Value::record({{"icon_path", sheet}, {"icon_region", Value::list({4, 6, 20, 10})}, {"atlas_cell", 5}}),
         {whole.x / 4, whole.y / 2, whole.x / 4, whole.y / 2}},
        {"a cell beyond the sheet", Value::record({{"icon_path", sheet}, {"atlas_cell", 8}}), {}},
        {"no such file", Value::record({{"icon_path", "Data/Art/none.png"}}), {}},
        {"nothing", Value(), {}},
    };
    for (const Case& c : cases) {
        const Picture found = item_icon::texture_for(c.definition);
        EXPECT_EQ(found.exists() ? found.area() : Rect(), c.part) << c.what;
    }
    // An item's own small picture comes first.
    const Value rifle = Value::record({{"id", "assault_rifle"}, {"icon_path", sheet}});
    EXPECT_EQ(item_icon::texture_for(rifle).path(), "Data/Art/Retro/icons/assault_rifle.png");
}

TEST_F(item_icons, tells_how_the_item_is) {
    const Value definition = item_catalog::definition("assault_rifle");
    auto* icon = root().add<item_icon>(definition, Value::record({{"condition", 1}}));
    EXPECT_FALSE(icon->destroyed());
    EXPECT_FALSE(icon->child("DestroyedMark")->visible());
    icon->update_condition(Value::record({{"condition", 0.0}, {"quantity", 3}}));
    EXPECT_TRUE(icon->destroyed());
    EXPECT_TRUE(icon->child("DestroyedMark")->visible());
    EXPECT_EQ(icon->child<Label>("StackCount")->text(), "×3");

    struct Case {
        const char* id;
        Value item;
        const char* servings;
    };
    for (const Case& c : {Case{"canteen", Value(), "0/5"},
                          {"canteen_clean", Value(), "5/5"},
                          {"canteen_clean", Value::record({{"servings", 2}}), "2/5"}}) {
        auto* flask = root().add<item_icon>(item_catalog::definition(c.id), c.item);
        EXPECT_EQ(flask->child<Label>("WaterServings")->text(), c.servings) << c.id;
    }
}

}
