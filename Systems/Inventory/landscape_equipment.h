// landscape_equipment.h
// What a character wears: he stands at his fire, with a place for each piece around him, for his companion and for the
// medicine that lies ready.
#pragma once
#include <string>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Interface/panel.h"
#include "Systems/UI/soft_controls.h"

class Art;
class debuff_bar;
class item_icon;
class retro_portrait;

class landscape_equipment : public Control {
public:
    landscape_equipment();

    // Before it enters the tree.
    Value profile;
    // Whether the fire behind him burns.
    bool effects_enabled = true;
    // Whether a phone answers to the choice of a slot.
    bool vibration_enabled = true;

    // A slot and its name; "medicine" and "pets" are among them.
    Signal<std::string, std::string> inventory_requested;

    void update_profile(const Value& newer);

protected:
    void assemble() override;
    void arrange() override;

private:
    struct Place {
        std::string slot;
        const char* name;
        soft_button* button;
        soft_label* caption;
        Weak<item_icon> icon;
        Value item;
    };

    Value _item_in(const std::string& slot) const;
    void _select(const std::string& slot);
    void _show(Place& place);
    void _show_person();

    Control* _ground = nullptr;
    retro_portrait* _figure = nullptr;
    Art* _pet = nullptr;
    Control* _plaque = nullptr;
    soft_label* _rating = nullptr;
    soft_label* _details = nullptr;
    debuff_bar* _statuses = nullptr;
    std::vector<Place> _places;
    std::string _selected;
};
