#include "Tests/Systems/Field/played_field.h"

#include "Data/Models/geometry.h"
#include "Data/Models/rows.h"
#include "Systems/Field/canvas.h"

PlayedField::PlayedField(bool keys) : Gamer(keys ? DESKTOP : PHONE, open_world()) {
    frame_length = 1.0 / 60;
}

void PlayedField::begin(const std::string& name) {
    enter_world(name);
    auth = &session();
    ASSERT_TRUE(until([this] { return page && !page->loading(); }));
    wait(0.1);
}

void PlayedField::wear(std::string_view item, std::string_view slot) {
    const Value owned = rows::find(auth->profile()["inventory"], "definition_id", item);
    ASSERT_FALSE(owned.is_null()) << item;
    ASSERT_TRUE(until([this] { return !auth->busy(); }));
    auth->inventory_action("equip", owned["instance_id"].text(), slot);
    ASSERT_TRUE(until([this] { return !auth->busy(); }));
    EXPECT_EQ(auth->profile()["equipment"][slot]["definition_id"].text(), item);
}

bool PlayedField::settled() {
    return until([this] {
        return !auth->busy() && !page->busy() && page->canvas->point == geometry::position(page->profile) &&
               geometry::position(page->profile) == geometry::position(auth->profile());
    });
}
