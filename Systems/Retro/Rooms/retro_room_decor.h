// retro_room_decor.h
// What hangs on the walls of a room and lies on its floor; and the litter of rooms that nobody lives in.
#pragma once
#include "Systems/Retro/Rooms/retro_furnishing.h"

class RetroRoomDecor : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    struct Look {
        // "residential_izba", "residential_flat" or empty.
        std::string lived_set = {};
        bool abandoned = false;
        std::vector<Point> doors = {};
    };
    void dress(RetroMeshBatch& batch, const RetroFurnishing& furnishing, const Look& look);
    // A picture on a wall, around a point of its line. `along` runs to the right for whoever looks at it.
    void hang(RetroMeshBatch& batch, std::string_view kind, Point at, Point along, Point n, double low, double ceiling);
    // A picture on the floor.
    void lay(RetroMeshBatch& batch, std::string_view kind, Point at, Size size);
    // Width and height in metres.
    static Size size(std::string_view kind);
    // Where they hang.
    std::vector<Point3> clocks;

    void litter(RetroMeshBatch& batch, const Rect& bounds);

private:
    // A wall of the room from its left end on, as seen from within.
    struct Wall {
        Point left = {}, along = {}, n = {};
        double length = 0;
        bool has_windows = false;
    };
    struct Stand {
        double from = 0, to = 0, height = 0;
    };
    struct Dressing;

    void _choose(Dressing& dressing) const;
    void _hang_behind(Dressing& dressing, Point keeper, const Wall& wall);
    void _stand_up(Dressing& dressing, const Wall& wall, std::vector<Stand>& stands);
    void _hang_up(Dressing& dressing, const Wall& wall, const std::vector<Stand>& stands);
    void _peel(Dressing& dressing, const Wall& wall);
    void _lay_rugs(Dressing& dressing);
    void _fallen_plaster(RetroMeshBatch& batch, const Rect& bounds, Random& random);

    int _hung = 0;
};
