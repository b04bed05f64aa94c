// retro_finds.h
// What one searches in yards and beside roads: chests, lockers, bins, bags, heaps, pits, and what has fallen down.
#pragma once
#include <string_view>

#include "Systems/Retro/Place/retro_kit.h"

namespace retro_finds {

// A kind of `pieces.json`; `look` tells what a heap is made of: "coal" or "grain".
void add(RetroKit& kit, RetroMeshBatch& batch, const Rect& ground, std::string_view kind, std::string_view look);

}
