// retro_terrain.h
// Hills, banks and fenced land: all ground of an outdoor place that blocks the way.
#pragma once
#include "Systems/Retro/Place/retro_kit.h"

class RetroTerrain : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    void build(RetroMeshBatch& batch);
    // Whether a point lies in one of the polygons, and that far from its edges. Trees stand only on raised ground.
    static bool contains(const std::vector<Polygon>& polygons, Point at, double margin = 0);

private:
    void _add_bank(RetroMeshBatch& batch, const Finish& earth, const Polygon& outline, double height);
    void _add_fence(RetroMeshBatch& batch, const Finish& fence, const Polygon& outline, double height);
};
