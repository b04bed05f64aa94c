// weapons.h
// The weapon in a character's hands: drawing, loading, firing, throwing. Cartridges stay in the backpack until they are
// fired; the magazine only says how many of them are ready.
#pragma once
#include <string_view>

#include "Server/Field/moment.h"

namespace weapons {

// Brings the record of the weapon up to what is worn and carried, and ends a reload that is over.
void refresh(field_moment& moment);
bool is_drawing(const field_moment& moment);
bool draw(field_moment& moment, std::string_view slot);
void reload(field_moment& moment);

// The client tells that the trigger is held or not. Between two words of it a weapon fires on only if the later one
// still holds it.
struct Trigger {
    bool held = false;
    bool aimed = false;
};
void pull(field_moment& moment, const Trigger& trigger, const Value& seen);
void throw_grenade(field_moment& moment, double angle, double power);

}

namespace field {

// How much of a blast reaches a body that stands there: from 0 to 1.
double reached(const field_moment& moment, const Value& thrown, Point body);
// A blast near the character; `share` says how much of it reaches him.
void blast_character(field_moment& moment, const Value& thrown, double share, Random& chance);

}
