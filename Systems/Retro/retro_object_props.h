// retro_object_props.h
// Gives bodies to things of the scene that are only points: old tractors, buses, wells.
#pragma once
#include "Systems/Retro/retro_kit.h"

class RetroObjectProps : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // Which bare solids they take.
    void match();
    // The kind that a solid was taken for, or an empty text.
    std::string kind_of(const Value& pixels) const;
    // Those that found no solid, beside their points.
    void add_lone(RetroMeshBatch& batch);
};
