// retro_ground.h
// The ground of an outdoor place with its roads and water, and what lies where on it.
#pragma once
#include "Platform/Picture/image.h"
#include "Systems/Retro/retro_place.h"

class RetroGround {
public:
    explicit RetroGround(RetroPlace& place) : _place(place) {}

    // The mask says where roads run; a room without one has none.
    void load_mask();
    void lay();
    void add_water();
    // A blocked rectangle of a yard, in scene pixels, as whatever stands on it.
    void yard_solid(RetroMeshBatch& batch, const Value& pixels);

    bool has_mask() const { return !_mask.empty(); }
    // 0 to 1.
    double road_at(Point at) const;
    bool in_water(Point at) const;
    // On a planned piece that one can walk over: beds, hay, scorched ground.
    bool planned_ground(Point at) const;
    // Margins up to 2 m.
    bool near_solid(Point at, double margin) const;
    // "concrete", "dirt" or "snow"; indoors, whatever the floor is.
    std::string ground_at(Point at) const;

private:
    RetroPlace& _place;
    Image _mask;
};
