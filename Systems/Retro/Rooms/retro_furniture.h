// retro_furniture.h
// Furniture of rooms, and the crates in yards: as many pieces as fit into a rectangle of the floor, made of boxes.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Systems/Retro/Place/retro_mesh_batch.h"

namespace retro_furniture {

bool contains_any(std::string_view text, const std::vector<std::string_view>& words);
// "bed", "sofa", "table", "cabinet", "shelves", "stove", "counter", "machine" or "crate". A label that tells nothing
// gets one of the style's usual pieces, by the variation.
std::string kind(std::string_view label, std::string_view style, int variation);

struct Piece {
    std::string kind = {};
    std::string style = {};
    Rect ground = {};
    double height = 0;
    int count = 0;
    // Stands in the recess of the back wall.
    bool wall = false;
};
// `front` is the side that looks into the room: "north", "east"; by default the south. `goods` is what shelves hold, if
// it isn't the style's own: "bread", "bottles".
Piece build(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, std::string_view style, double ceiling,
            std::string_view front = {}, std::string_view goods = {});

// What lies on a counter, half a metre of it: "scales", "loaves", "jars", "mugs", "bottles", "jewels", "ammo" or
// "lamp".
void set_out(RetroMeshBatch& batch, std::string_view things, Point at, double height);

// A picture of the folder "furniture"; where it is missing, what stands in for it.
Finish fabric(std::string_view name, const Finish& otherwise, const Colour& tint = {});
Finish wood();
// All four walls and the top of one finish, a picture a metre; named faces may show something else.
void box(RetroMeshBatch& batch, const Rect& ground, double low, double high, const Finish& finish,
         const std::vector<std::pair<Side, RetroMeshBatch::Face>>& others = {});

}
