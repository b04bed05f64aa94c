// retro_town.h
// Larger buildings: barns, town houses, blocks of flats, churches.
#pragma once
#include <string_view>
#include <vector>

#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_kit.h"

class RetroTown : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // The owner has `id`, `name`, `point` and `doors`, in scene pixels.
    void barn(RetroMeshBatch& batch, const Rect& ground, const Value& owner, Random& random, const DoorFace& face);
    // With a flat roof; a title makes it a shop.
    void townhouse(RetroMeshBatch& batch, const Rect& ground, const Value& owner, Random& random, const DoorFace& face,
                   int floors, std::string_view title);
    void block(RetroMeshBatch& batch, const Rect& ground, const Value& owner, int floors);
    void church(RetroMeshBatch& batch, const Rect& ground, const Value& owner, Random& random, const DoorFace& face);

private:
    struct Front {
        Point middle = {};
        int64_t choice = 0;
        Colour paint = {};
    };

    Colour _paint(Random& random) const;
    // Neighbours never wear the same wall.
    Front _front(Point middle, int64_t choices, Random& random);
    void _parapet(RetroMeshBatch& batch, const Rect& ground, double low, double high, double wide,
                  const Finish& finish);
    void _house_number(RetroMeshBatch& batch, const Value& owner, const DoorFace& face);

    std::vector<Front> _fronts;
};
