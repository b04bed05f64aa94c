// weapon_plate.h
// The weapon in hand: its name, its rounds, and a line that shows how much of the magazine is left.
#pragma once
#include <string>

#include "Platform/Interface/control.h"

class weapon_plate : public Control {
public:
    weapon_plate();

    // `share` of the magazine; below 0 for what has none.
    void show(const std::string& name, const std::string& state, double share);

protected:
    void draw(Canvas& canvas) override;

private:
    std::string _name;
    std::string _state;
    double _share = -1;
};
