// retro_gates.h
// Where each way out of a yard meets its edge, whereto it leads, and what its plate says. Everything is in scene pixels
// and known without building the place.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"
#include "Systems/Retro/Place/retro_mesh_batch.h"

namespace retro_gates {

// Half the width of every gate.
constexpr double HALF = 72;

struct Gate {
    std::string id = {};
    // Of the exit.
    Point point = {};
    Side side = Side::north;
    // Out of the yard.
    Point normal = {};
    // On the yard's edge; of a free gate, which stands in the open, the exit itself.
    Point centre = {};
    bool free = false;
    std::string to = {};
    // The map behind it, with its name and levels.
    std::string place = {}, name = {}, levels = {};

    // Along the edge, toward growing coordinates.
    Point along() const { return {std::abs(normal.y), std::abs(normal.x)}; }
};

// In the order of the yard's exits.
const std::vector<Gate>& gates(std::string_view map);
// Into the yard, for whoever arrives near a gate.
Point arrival_heading(std::string_view map, Point at, Point otherwise);
// The map behind an exit.
std::string destination(std::string_view map, const Value& exit);
// Two or three lines, as for a map; and the same for a road plate.
std::string caption(const Gate& gate);
std::string plate_text(const Gate& gate);

}
