// retro_gang_kit.h
// Furniture and fittings of halls and pits, made as models of one metre square: each is stretched over the piece of
// floor that it is given and turned along one of the four axes.
//
//     retro_gang_kit::put(batch, "hq_safe", ground, {.toward = middle});
//
// Their front looks to +z, they stand on height 0, and their height is in metres.
#pragma once
#include <optional>
#include <string_view>

#include "Systems/Retro/Place/retro_mesh_batch.h"

namespace retro_gang_kit {

struct Stand {
    // The point of the ground that it looks to; south without one.
    std::optional<Point> toward = {};
    // Of its own height.
    double stretch = 1;
    double bottom = 0;
    // Instead of the kit's own.
    Finish skin = {};
};
// False, and nothing placed, where there is no such model.
bool put(RetroMeshBatch& batch, std::string_view model, const Rect& ground, const Stand& stand = {});
// All models of a hall share a picture, and so do those of the arena, and all others.
Finish material(std::string_view model);

}
