// trade_side.h
// One half of the trade window: who it is, what he gives, and whether he agrees. The player's own half can be changed.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Systems/UI/soft_controls.h"

class ShownList;
class currency_display;
class map_portrait;

class trade_side : public Panel {
public:
    explicit trade_side(bool own);

    // The trade as the server tells it, and whose half this is.
    void show(const Value& trade, const std::string& whose);
    // Below the things, until he agrees.
    void say(std::string words);
    // Of the own half: whether a press on "ПОДТВЕРДИТЬ" counts.
    void allow(bool confirming);

    Signal<> rubles_requested;
    Signal<> adding_requested;
    Signal<> confirmed;
    // Somebody wants to know more about a thing.
    Signal<Value> inspected;
    // The `instance_id` of what is taken back.
    Signal<std::string> removed;

private:
    void _add_head(Control& column);
    void _add_answer(Control& column);

    const bool _own;
    map_portrait* _portrait;
    soft_label* _name;
    currency_display* _rubles;
    soft_button* _purse = nullptr;
    soft_label* _count;
    ShownList* _things;
    soft_label* _nothing;
    soft_label* _words;
    soft_button* _add = nullptr;
    soft_button* _confirm = nullptr;
    soft_label* _state;
    // Whether offers can still be changed.
    bool _open = false;
};
