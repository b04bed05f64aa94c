// trade_picker.h
// Which of his things a player offers in a trade, and how many of each. Its owner frees it after either answer.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/popup.h"
#include "Systems/UI/soft_controls.h"

class DropDown;
class ShownList;

class trade_picker : public Popup {
public:
    trade_picker();

    // Set before it enters the tree: what may be offered, and how many of which thing are, by `instance_id`.
    Value inventory = Value::list();
    Value selected = Value::record();

    // Rows with `instance_id` and `quantity`, in the order in which they were chosen.
    Signal<Value> confirmed;
    Signal<> cancelled;

protected:
    void assemble() override;
    void close() override { cancelled.emit(); }

private:
    void _add_filter(Control& parent);
    void _show();
    void _show_count();
    void _choose(const std::string& instance, bool on, int64_t quantity);
    void _confirm();

    // As the definitions name it; empty for all.
    std::string _category;
    ShownList* _list = nullptr;
    soft_label* _nothing = nullptr;
    soft_label* _count = nullptr;
};
