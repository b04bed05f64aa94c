// retro_furnishing.h
// Turns the solids of a room into what stands there: inner walls, rubble, a car, counters with somebody behind them,
// and furniture in the room's style, of which homes and offices hold only so much.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Systems/Retro/Place/retro_kit.h"
#include "Systems/Retro/Rooms/retro_furniture.h"

class RetroFurnishing : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // To be set before anything is built.
    struct Room {
        // What one walks in, and the walls around it: wider by the recesses for furniture.
        Rect bounds = {}, shell = {};
        double height = 3;
        std::string style = "home";
        bool inhabited = true;
        RetroMeshBatch::Face wall = {};
    };
    Room room;

    void solid(RetroMeshBatch& batch, const Value& pixels, const std::string& label);
    // On the solid that covers somebody.
    void counter(RetroMeshBatch& batch, const Value& pixels, const Value& npc);
    // Fills the recess behind the room.
    void wall_row(RetroMeshBatch& batch, const std::vector<Point>& doors, bool has_stove, std::string_view lived_set);
    void chair(RetroMeshBatch& batch, Point at, Point facing);
    // A plane along the longer side; returns its height. Yards have them, too.
    double aircraft(RetroMeshBatch& batch, const Rect& ground);
    bool classroom() const;
    // The name on the door that leads into the room.
    std::string door_title() const;

    // --- What the room's walls, lamps and pictures must know.
    std::vector<retro_furniture::Piece> furniture;
    std::map<std::string, int, std::less<>> kinds;
    struct Against {
        Rect ground = {};
        double height = 0;
    };
    std::vector<Against> against;
    // How high furniture stands before a spot of a wall.
    double height_before(Point at) const;
    struct Keeper {
        Point at = {}, facing = {};
        // The strip of floor that his counter takes.
        Rect counter = {};
    };
    std::vector<Keeper> keepers;
    std::vector<Point> counter_lamps;
    // The middles of cages, and where their doors look.
    struct Cage {
        Point at = {}, facing = {};
    };
    std::vector<Cage> cages;
    // Fires of stoves, where they shine.
    std::vector<Point3> fires;

private:
    // Homes and offices hold only so much.
    bool _is_limited() const;
    bool _may_hold(std::string_view kind) const;
    std::string _allowed(std::string kind) const;
    void _stand_at_wall(RetroMeshBatch& batch, std::string_view kind, double from, double to);
    double _place_furniture(RetroMeshBatch& batch, const Value& pixels, const Rect& reach, const std::string& label);
    retro_furniture::Piece _furnish(RetroMeshBatch& batch, const Rect& area, const std::string& kind,
                                    std::string_view front);
    retro_furniture::Piece _build(RetroMeshBatch& batch, const Rect& area, const std::string& kind,
                                  std::string_view front);
    retro_furniture::Piece _dining(RetroMeshBatch& batch, const Rect& area, std::string_view front);
    retro_furniture::Piece _desks(RetroMeshBatch& batch, const Rect& area);
    double _parked_car(RetroMeshBatch& batch, const Rect& ground);
    double _stools(RetroMeshBatch& batch, const Rect& ground);
    Rect _free_floor(const Rect& area) const;
    std::optional<Point> _search_point_near(const Rect& ground) const;

    std::vector<Rect> _taken;
};
