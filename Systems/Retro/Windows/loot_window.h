// loot_window.h
// What was found in the field, over the first-person view: finds with their amounts on the left, the backpack on the
// right. The encounter page shows it and sends what it says.
#pragma once
#include <string>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Interface/series.h"

class Button;
class Progress;
class Scaled;
class Scroll;
class quantity_picker;
class soft_label;

class loot_window : public Row {
public:
    // The rows of the encounter's `loot`, and whose or what they were: nothing means supplies.
    loot_window(Value profile, const Value& loot, std::string from = {});

    // `selected`, keys in the order of the loot, and `quantities` by key: nothing selected leaves all there.
    Signal<Value> finished;

    // As the player chose, all, or nothing.
    enum class Take { chosen, all, nothing };
    void finish(Take take);

protected:
    void assemble() override;
    void leave() override;

private:
    struct Find {
        std::string key = {};
        // As it would lie in the backpack.
        Value item = {};
        int64_t most = 1;
        bool from_pet = false;
        bool for_quest = false;
        Button* take = nullptr;
        quantity_picker* amount = nullptr;
        soft_label* notes = nullptr;
    };

    Held<Control> _finds_panel();
    Held<Control> _find_row(Find& find);
    Held<Control> _backpack_panel();
    void _fit();
    void _refresh();
    static Value _taken(const Find& find);

    const Value _profile;
    const std::string _from;
    double _opened_at;
    std::vector<Find> _finds;
    Scaled* _finds_holder = nullptr;
    Scroll* _list = nullptr;
    Control* _rows = nullptr;
    soft_label *_weight = nullptr, *_overload = nullptr;
    Progress* _load = nullptr;
};
