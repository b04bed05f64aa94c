// landscape_inventory.h
// The bag on the character's page: what he carries, in cells, and the inspector that opens over the rest of the page.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/series.h"
#include "Systems/UI/soft_controls.h"

class Panel;
class ShownList;
class Scroll;

class landscape_inventory : public Column {
public:
    landscape_inventory();

    // Before it enters the tree.
    Value profile;
    int visible_rows = 5;

    // Action, the very item, slot.
    Signal<std::string, std::string, std::string> action_requested;
    Signal<std::string, Value> pet_action_requested;
    Signal<std::string, Value> workshop_action_requested;
    Signal<bool> inspection_changed;

    void update_profile(const Value& newer);
    void set_busy(bool busy);

    // What is worn there; nothing for an empty slot.
    void inspect_slot(const std::string& slot);
    bool inspector_open() const { return _inspector != nullptr; }
    void hide_inspector();
    // Where the inspector stands: beside the bag, over the rest of the page, which the bag's owner gives it.
    void set_inspection_place(Control& place) { _place = &place; }

protected:
    void assemble() override;

private:
    void _show();
    void _inspect(const Value& item, const std::string& slot);
    void _fill_inspector();

    soft_label* _load = nullptr;
    Scroll* _scroll = nullptr;
    ShownList* _cells = nullptr;
    Control* _place = nullptr;
    Panel* _inspector = nullptr;
    soft_button* _use = nullptr;
    Value _item;
    std::string _slot;
    bool _busy = false;
};
