// landscape_inventory.h
// The bag on the character's page: what he carries, his vehicles and companions, and the inspector that opens over the
// rest of the page.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Interface/series.h"
#include "Systems/UI/soft_controls.h"

class Popup;
class Scroll;
class item_grid;
class item_inspector;

class landscape_inventory : public Column {
public:
    landscape_inventory();

    // Before it enters the tree.
    Value profile;

    // Action, the very item, slot.
    Signal<std::string, std::string, std::string> action_requested;
    Signal<std::string, Value> pet_action_requested;
    Signal<std::string, Value> workshop_action_requested;
    Signal<bool> inspection_changed;

    void update_profile(const Value& newer);
    void set_busy(bool busy);
    // The last thing that was asked for has been done.
    void confirm();

    // "all", "transport", "pets" or "medicine".
    void select_category(const std::string& category);
    // What is worn there, or the collection that belongs there; nothing for another empty slot.
    void inspect_slot(const std::string& slot);
    bool inspector_open() const { return !_focused.empty(); }
    void hide_inspector();
    // Closes the topmost thing; false when there is none.
    bool handle_back();
    // Where the inspector stands: beside the bag, over the rest of the page, which the bag's owner gives it.
    void set_inspection_place(Control& place) { _place = &place; }

    // What stands above the things.
    Control* heading() { return _heading; }

protected:
    void assemble() override;

private:
    void _show();
    Value _things() const;
    // What is still there stays where it was, what is new takes the place of what has gone.
    Value _in_order(const Value& things);
    void _inspect(const std::string& id);
    void _show_inspected();
    void _ask(const std::string& action, const std::string& slot);
    void _ask_how_many();
    void _ask_how_much_fuel();
    void _call_pet(const std::string& pet);
    void _say(std::string text, const Colour& colour);

    std::string _category = "all";
    // The things of the bag as they were shown last; empty where one has gone.
    std::vector<std::string> _order;
    // How far each collection was scrolled.
    std::map<std::string, Point> _offsets;
    // The id of the thing or companion that is looked at.
    std::string _focused;
    bool _busy = false;

    Control* _heading = nullptr;
    soft_button* _back = nullptr;
    std::map<std::string, soft_button*> _tabs;
    soft_label* _counter = nullptr;
    soft_label* _nothing = nullptr;
    Scroll* _scroll = nullptr;
    item_grid* _grid = nullptr;
    soft_label* _status = nullptr;
    Control* _place = nullptr;
    item_inspector* _inspector = nullptr;
    // A question about one thing, and that thing as it was then.
    Weak<Popup> _question;
    Value _asked_about;
};
