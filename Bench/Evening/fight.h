// fight.h
// What a fight costs, by the real rules: seconds, health and cartridges.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/value.h"

struct Arm {
    std::string item;
    std::string ammo;
    std::string type;
    double damage = 0;
    double interval = 1;
    double capacity = 0;
    double reload = 0;
    // Rubles for one cartridge.
    double price = 0;

    bool blade() const { return ammo.empty(); }
    double shots(const Value& enemy) const;
    double seconds(const Value& enemy) const;
};

struct Forecast {
    const Arm* arm = nullptr;
    double seconds = 0;
    double harm = 0;
    // How often he is hit.
    double hits = 0;
    double cartridges = 0;

    double rubles() const { return arm ? cartridges * arm->price : 0; }
};

namespace fight {

Arm arm(std::string_view item);
// The enemy itself, or the members of a band.
std::vector<Value> members(const Value& enemy);
Forecast forecast(const Value& profile, const Arm& arm, const Value& enemy);

}
