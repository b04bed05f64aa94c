// landscape_equipment.h
// What the character wears: he stands at his fire, with a place for each piece around him.
#pragma once
#include <string>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Interface/panel.h"
#include "Systems/UI/soft_controls.h"

class Art;
class item_icon;

class landscape_equipment : public Control {
public:
    landscape_equipment();

    // Before it enters the tree.
    Value profile;

    // A slot and its name.
    Signal<std::string, std::string> inventory_requested;

    void update_profile(const Value& newer);

protected:
    void assemble() override;
    void arrange() override;

private:
    struct Place {
        std::string slot;
        soft_button* button;
        soft_label* caption;
        Weak<item_icon> icon;
        Value item;
    };

    void _show(Place& place);

    Art* _ground = nullptr;
    Art* _figure = nullptr;
    std::vector<Place> _places;
};
