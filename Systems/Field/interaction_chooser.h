// interaction_chooser.h
// Several things within reach: the player says which of them he means.
#pragma once
#include "Systems/UI/detail_dialog.h"

class ShownList;

class interaction_chooser : public detail_dialog {
public:
    interaction_chooser();

    Signal<std::string> chosen;
    void open(const Value& objects);
    // What is within reach by now; with nothing left it closes.
    void update_objects(const Value& objects);

private:
    ShownList* _rows;
};
