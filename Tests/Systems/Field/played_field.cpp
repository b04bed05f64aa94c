#include "Tests/Systems/Field/played_field.h"

#include "Data/Models/geometry.h"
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

bool PlayedField::settled() {
    return until([this] {
        return !auth->busy() && !page->busy() && page->canvas->point == geometry::position(page->profile) &&
               geometry::position(page->profile) == geometry::position(auth->profile());
    });
}
