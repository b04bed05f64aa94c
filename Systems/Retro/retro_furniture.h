// retro_furniture.h
// Furniture of rooms, and the crates in yards: as many pieces as fit into a rectangle of the floor, made of boxes.
#pragma once
#include <string>
#include <string_view>

#include "Systems/Retro/retro_mesh_batch.h"

namespace retro_furniture {

// "home", "office", "clinic", "shop", "workshop" or "barracks".
std::string theme(const Value& room);
// "bed", "sofa", "table", "cabinet", "shelves", "stove", "counter", "machine" or "crate". A label that tells nothing
// gets one of the style's usual pieces, by the variation.
std::string kind(std::string_view label, std::string_view style, int variation);

struct Piece {
    std::string kind = {};
    std::string style = {};
    Rect ground = {};
    double height = 0;
    int count = 0;
};
// `front` is the side that looks into the room: "north", "east"; by default the south.
Piece build(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, std::string_view style, double ceiling,
            std::string_view front = {});

}
