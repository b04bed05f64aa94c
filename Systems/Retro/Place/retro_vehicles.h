// retro_vehicles.h
// Cars, buses and wrecks that stand about: models where there are any, else boxes with a picture on their sides.
#pragma once
#include <limits>
#include <string_view>

#include "Systems/Retro/Place/retro_kit.h"

class RetroVehicles : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // Along the longer side of a rectangle. `body` is the share of its picture's height that is solid; `paint` is
    // another picture for the same body.
    void vehicle(RetroMeshBatch& batch, const Rect& ground, std::string_view picture, double width, double height,
                 double body, std::string_view paint = {});
    // A model fitted into a rectangle, at most that many times its own size. False when there is none.
    bool model(RetroMeshBatch& batch, std::string_view name, const Finish& skin, const Rect& ground,
               double largest = std::numeric_limits<double>::infinity());
    // As many vehicles as have room, of a kind that suits the place.
    void parked(RetroMeshBatch& batch, const Rect& ground, Random& random);
};
