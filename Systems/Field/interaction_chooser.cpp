#include "Systems/Field/interaction_chooser.h"

#include "Platform/Interface/shown_list.h"

interaction_chooser::interaction_chooser() {
    set_name("InteractionChooser");
    ok->set_visible(false);
    cancel->set_text("Закрыть");
    _rows = body->add<ShownList>();
    _rows->set_gaps(0, 8);
}

void interaction_chooser::open(const Value& objects) {
    update_objects(objects);
    popup("С чем взаимодействовать?", 460, 380);
}

void interaction_chooser::update_objects(const Value& objects) {
    if (objects.empty())
        return set_visible(false);
    _rows->show(
        objects, [](const Value& object) { return object["id"].text(); },
        [this](const Value& object) {
            auto row = button("");
            row->set_wrapped(true);
            row->set_least(0, 52);
            row->pressed.connect(this, [this, id = object["id"].text()] {
                set_visible(false);
                chosen.emit(id);
            });
            return row;
        },
        [](soft_button& row, const Value& object) { row.set_text(object["choice_name"].text(object["name"].view())); });
}
