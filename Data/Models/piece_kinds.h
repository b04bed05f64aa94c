// piece_kinds.h
// What can stand on a yard or beside a road (`retro_build` of a scene): one row for each kind, in pieces.json.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/colour.h"
#include "Platform/Core/value.h"

struct piece_kind {
    // Who builds it in 3D: a word that `RetroSettlement` knows.
    std::string builder = "house";
    // What shots and blows sound on; "hull" lets shots pass.
    std::string made_of = "hull";
    // Two such walls in one plane would flicker: the later one steps back.
    bool walled = false;
    // Keeps off rain; fences and porches end at it.
    bool roofed = false;
    // Where it stands, the edge of the place needs no barrier; behind a fenced one, the barrier is the owner's fence.
    bool closes_edge = false, fenced_in = false;
    // Bushes grow along its walls.
    bool planted = false;
    // Smoulders in a place that fire went through.
    bool burns = false;
    bool holds_water = false, vehicle = false;
    // How the small map draws it, "roof", "thing" and so on, or not at all; the colour is that of roofs.
    std::string minimap = {};
    Colour roof = {};
};

namespace piece_kinds {

// One that nobody knows is built as a house, and is nothing else.
const piece_kind& of(std::string_view kind);
// Of one piece: its kind's, but for fences of concrete.
std::string_view made_of(const Value& piece);

}
