// map_portrait.h
// Somebody's face in a small square, beside his name: head and shoulders as he is dressed, or what he drives.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/art.h"

class map_portrait : public Art {
public:
    explicit map_portrait(double side);
    // A profile, or a row of the social snapshot. Costs nothing while he looks the same.
    void update_profile(const Value& person);
    // There is no signal from him.
    void set_disconnected(bool disconnected);

private:
    Value _worn;
    std::string _name, _look;
};
