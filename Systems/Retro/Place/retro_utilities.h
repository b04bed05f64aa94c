// retro_utilities.h
// Radio towers with their relay, cabinets, boats and piers.
#pragma once
#include "Systems/Retro/Place/retro_kit.h"

class RetroUtilities : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    void plan(RetroMeshBatch& batch, const Rect& ground, const Value& item);
    // Called by the field four times a second: the relay's lamp is green once the tower of this map is repaired.
    void set_relay_state(bool repaired);

private:
    void _tower(RetroMeshBatch& batch, const Rect& ground, const Value& item);
    void _cabinet(RetroMeshBatch& batch, const Rect& ground, const Value& item, bool solid = true);
    void _boat(const Rect& ground, const Value& item);
    void _pier(RetroMeshBatch& batch, const Rect& ground);
    void _log_road(RetroMeshBatch& batch, const Rect& ground);

    Finish _lamp;
};
