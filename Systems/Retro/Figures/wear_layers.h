// wear_layers.h
// What a person's look is made of: which drawings stand for the things that he wears and holds.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace wear_layers {

// Keys of drawn bodies, and ids of the things drawn over them; empty for none.
struct LookParts {
    std::string torso = {}, legs = {}, head = {};
    // The layer of a worn backpack that all share one drawing of.
    std::string back = {};
    // The kind of the weapon, and the id of one that is shown by its icon.
    std::string weapon = {}, item = {};
    std::string face = {}, pack = {}, hat = {}, boots = {}, vest = {}, nv = {}, device = {};
    // Gloves that have a colour.
    std::string gloves = {};
};

// The drawings by layer, item and kind of weapon. Empty without them: then people wear ready sheets.
const Value& table();
// Equipment goes by slot; without a weapon the first of those worn counts. "unarmed" are bare hands.
LookParts parts(const Value& equipment, std::string_view weapon = {});
// The same for the same look, in every client.
std::string look_key(const Value& equipment, std::string_view weapon = {});
// What kind of weapon is seen in the hands.
std::string weapon_class(const Value& equipment, std::string_view weapon = {});
// Whether both hat and face cover belong to the jacket.
bool drawn_head_worn(const LookParts& parts);

// The ready sheet that comes nearest.
std::string sheet_for(const Value& equipment);
std::string default_sheet();

}
