// retro_landmarks.h
// Big pieces seen from afar: water towers, chimneys, wheels, radars, rockets. Each place is known by one of them.
#pragma once
#include <string_view>

#include "Systems/Retro/Place/retro_beams.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_kit.h"

class RetroLandmarks : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    void plan(RetroMeshBatch& batch, const Rect& ground, const Value& item, const DoorFace& face);

private:
    void _water_tower(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face, int variant);
    void _obelisk(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face);
    void _bus_stop(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face);
    void _well_crane(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face);
    void _chimney(RetroMeshBatch& batch, const Rect& ground);
    void _billboard(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face, std::string_view title);
    void _ferris_wheel(RetroMeshBatch& batch, const Rect& ground, RetroBeams& beams);
    void _rocket(RetroMeshBatch& batch, const Rect& ground);
    void _radar(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face, RetroBeams& beams);
    void _fountain(RetroMeshBatch& batch, const Rect& ground);
    void _fishing_rack(const Rect& ground, RetroBeams& beams);
};
