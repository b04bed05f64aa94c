// The bag on the character's page.
#include <map>

#include "Data/Models/rows.h"
#include "Platform/Interface/button.h"
#include "Systems/Inventory/landscape_inventory.h"
#include "Systems/UI/ui_theme.h"
#include "Tests/Data/Models/whole_profile.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/user_folder.h"

namespace {

class bag : public Screened {
protected:
    bag() {
        root().set_theme(FieldTheme::create());
        profile = whole_profile();
        profile.set({"adventure", "encounter"}, {});
        profile.set("equipment", Value::record());
        auto made = make<landscape_inventory>();
        made->profile = profile;
        page = root().add(std::move(made));
        page->fill_parent();
        pass();
    }

    std::map<std::string, Rect> places() {
        std::map<std::string, Rect> found;
        for (const Value& item : profile["inventory"].items())
            if (const auto* cell = page->find<Button>("Cell_" + item["instance_id"].text()))
                found[item["instance_id"].text()] = cell->window_area();
        return found;
    }

    UserFolder folder;
    Value profile;
    landscape_inventory* page;
};
}

// Whoever dresses quickly hits what he means: nothing moves under the mouse, and a double click puts on.
TEST_F(bag, keeps_its_order_while_one_dresses) {
    std::string asked;
    page->action_requested.connect(page, [&](const std::string& action, const std::string& id, const std::string&) {
        asked += action + " " + id + " ";
    });
    const Value coat = rows::find(profile["inventory"], "instance_id", "item_ragged_chest");
    ASSERT_FALSE(coat.is_null());
    page->find<Button>("Cell_item_ragged_chest")->click();
    pass();
    page->find<Button>("SelectedItemAction")->click();
    EXPECT_EQ(asked, "equip item_ragged_chest ");

    pass();
    auto before = places();
    profile.set({"equipment", "chest"}, coat);
    page->update_profile(profile);
    pass();
    before.erase("item_ragged_chest");
    EXPECT_TRUE(places() == before);

    page->select_category("medicine");
    pass();
    const auto healing = places();
    EXPECT_TRUE(healing.contains("item_bandage"));
    EXPECT_FALSE(healing.contains("item_bread"));
}
