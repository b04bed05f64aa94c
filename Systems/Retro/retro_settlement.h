// retro_settlement.h
// What people have built: every planned piece of an outdoor place, by its kind.
#pragma once
#include "Systems/Retro/retro_kit.h"

class RetroSettlement : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // A piece with its `id`, `kind` and `rect`; the ground is the same rectangle in metres.
    void plan(RetroMeshBatch& batch, const Rect& ground, const Value& item);

private:
    void _add_post(RetroMeshBatch& batch, const Rect& ground, const Value& item);
    void _add_openings(RetroMeshBatch& batch, const Rect& ground, const Value& item, const std::string& set);

};
