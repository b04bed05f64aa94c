// held.h
// What the people of the field have in their hands.
#pragma once
#include <string_view>

#include "Tools/Art/Solids/solids.h"

namespace held {

// Hands are told from the hips, along the back.
struct Hands {
    Stand trunk;
    Spot3 right, left;
    bool aims = false;
};
// "rifle", "shotgun", "pistol", "axe", "crowbar" or "basket".
void add(Solids& solids, std::string_view holds, const Hands& hands);

// Where something stands whose grip is there, looking along its barrel.
Stand at_grip(const Stand& trunk, Spot3 grip, Spot3 way);

}
