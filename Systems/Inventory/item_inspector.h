// item_inspector.h
// One thing, or one companion, looked at closely: what it is, how it compares with what is worn, and what can be done
// with it. It only says what the player wants; the bag that shows it asks for it.
#pragma once
#include "Platform/Interface/panel.h"
#include "Systems/UI/soft_controls.h"

class Column;
class Row;
class item_facts;
class presentation_icon;
class profession_actions;

class item_inspector : public Panel {
public:
    item_inspector();

    // The character, and the thing that he looks at.
    void show(const Value& profile, const Value& item);
    void show_pet(const Value& profile, const Value& pet);
    // Each profile, also while nothing is looked at: work on a thing may have come to its end.
    void follow(const Value& profile);
    void set_busy(bool busy);

    // Inventory command and slot.
    Signal<std::string, std::string> chosen;
    // The companion that shall come along; empty for none.
    Signal<std::string> pet_chosen;
    Signal<std::string, Value> work_requested;
    Signal<> discard_pressed;
    Signal<> refuel_pressed;
    Signal<> closed;

protected:
    void update(double seconds) override;

private:
    struct Choice {
        std::string action;
        std::string slot;
        std::string caption;
    };
    Choice _choice() const;
    void _show_picture(const Value& definition, const Value& item);
    void _show_level(int64_t required);
    void _show_comparison(const Choice& choice);
    void _show_actions(const Choice& choice);
    void _count_down();
    void _act();
    void _choose_colour(const char* palette);

    Value _profile;
    Value _item;
    Value _definition;
    Value _pet;
    bool _busy = false;
    // What the main button would do now, and whether anything forbids it.
    Choice _offered;
    bool _possible = false;

    Panel* _card;
    Weak<presentation_icon> _picture;
    std::string _pictured;
    soft_label* _name;
    soft_label* _rarity;
    soft_label* _level;
    item_facts* _facts;
    soft_label* _description;
    soft_label* _comparison;
    item_facts* _comparison_facts;
    soft_button* _quick;
    profession_actions* _professions;
    soft_button* _main;
    soft_button* _discard;
    soft_button* _refuel;
};
