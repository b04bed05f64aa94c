// retro_roofs.h
// Roofs that houses, sheds, wells, churches and towers share. Burned buildings have lost their slopes.
#pragma once
#include "Systems/Retro/Place/retro_mesh_batch.h"

namespace retro_roofs {

struct Ridge {
    // Its ends, on the ground below the gables.
    Point a = {}, b = {};
    double top = 0;
    // Across it, length 1.
    Point side = {};
};
// The ridge runs along the longer side. `pitch` is how steep it is, `over` how far it overhangs.
Ridge gable(RetroMeshBatch& batch, const Rect& ground, double eave, double pitch, double over, const Finish& roof,
            const Finish& gable);
// Four sides up to a point.
void pyramid(RetroMeshBatch& batch, const Rect& base, double low, double rise, const Finish& finish);

}
