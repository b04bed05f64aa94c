// retro_openings.h
// Doors and windows of all buildings, in and out of rooms. Whatever is glass is noted in the place's `windows`.
// Points and rectangles are on the ground, in metres.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_kit.h"
#include "Systems/Retro/Place/retro_lighting.h"

class RetroOpenings : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // A picture on the wall before which the door's point lies: a whole entrance outside, one leaf within a room.
    void door(RetroMeshBatch& batch, const Rect& ground, Point at, const Finish& entrance = {}, bool inside = false);
    // Moves a room's door along its wall until it is clear of those before it, and remembers it.
    struct Leaf {
        Side side = Side::south;
        double at = 0;
        bool moved = false;
    };
    static Point door_beside(const Rect& room, Point at, std::vector<Leaf>& leaves);

    // Where windows stand: so many storeys of them, none beside a door.
    struct Plan {
        double height = 3;
        int floors = 1;
        Point door = {};
        std::vector<Point> extra_doors = {};
        double depth = 0.12;
        // Free on both sides of a door.
        double gate = 1.1;
        Size size{1.2, 1.3};
        double spacing = 3.2;
        double first = 1.1;
        double storey = 3;
    };
    static std::vector<WallOpening> openings(const Rect& ground, const Plan& plan);
    struct Dress {
        // The kind of window picture; where it has none, the glass.
        std::string kind = {};
        RetroLighting::WindowLook look = {};
        Finish glass = {};
        RetroMeshBatch::Face reveal = {};
        retro_facade::Style style = retro_facade::Style::village;
        retro_facade::Tile trim = retro_facade::WHITE;
        // The share of windows that have some.
        double shutters = 0;
    };
    void glaze(const std::vector<WallOpening>& openings, const Dress& dress);
    // Without holes: panes laid on the walls.
    void windows_on(RetroMeshBatch& batch, const Rect& ground, const Plan& plan, const Dress& dress);

    void pane(Point a, Point b, double low, double high);

private:
    Finish _glass(const Dress& dress, uint32_t seed);
};
