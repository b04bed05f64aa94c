// key_editor.h
// Where a desktop player binds his keys: he chooses an action and presses a key or a mouse button. Nothing is stored
// until he saves.
#pragma once
#include <vector>

#include "Systems/UI/detail_dialog.h"

class key_editor : public detail_dialog {
public:
    key_editor();

protected:
    bool hear_first(const Event& event) override;
    void close() override { free_later(); }

private:
    void _wait_for(std::string action);
    void _refresh();
    void _save();

    Value _working;
    // The action that waits for its key; empty for none.
    std::string _waiting;
    // When it was chosen.
    double _since = 0;
    soft_label* _hint;
    std::vector<soft_button*> _buttons;
};
