// retro_interior.h
// Rooms under a roof: floor, walls with their windows, ceiling, doors, furniture, lamps, and the light of it all.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_kit.h"
#include "Systems/Retro/Rooms/retro_room_decor.h"
#include "Systems/Retro/Rooms/retro_room_light.h"

class RetroInterior : public RetroBuilder {
public:
    explicit RetroInterior(RetroKit& kit) : RetroBuilder(kit), _furnishing(kit), _decor(kit) {}

    Task<> build();

    // --- For rooms with builders of their own.
    // What lies behind walls, light from all around and the air within.
    static std::shared_ptr<Environment> environment(bool underground);
    // Four walls around a room with holes for windows, seen from within.
    struct Walls {
        Finish back = {}, sides = {};
        Size tile{3, 3};
        // Of the back wall, the south, the west and the east.
        std::vector<retro_facade::Hole> holes[4] = {};
    };
    static void add_walls(RetroMeshBatch& batch, const Rect& shell, double height, const Walls& walls);
    // A lamp on its cable, with a shade or bare; its light is the caller's.
    void hang_lamp(Point at, double ceiling, double drop, bool shaded = true);
    // What each of the room's solids is, as its props or whoever searches it call it; empty for most.
    std::vector<std::string> labels() const;

private:
    // What all steps know about the room.
    struct Room {
        bool underground = false, inhabited = false, log_house = false;
        // "residential_izba", "residential_flat" or empty.
        std::string lived_set = {};
        // Where the furniture of the back wall stands.
        bool has_recess = false;
        Finish wall = {}, back_wall = {}, floor = {}, ceiling = {}, door = {};
        Size wall_tile{3, 3};
        double floor_tile = 2;
        std::vector<Point> doors = {};
    };

    std::string _lived_set() const;
    bool _is_log_house() const;
    double _height(const Room& room) const;
    Finish _part(std::string_view part, const Colour& tint = {}) const;
    void _choose_finishes(Room& room) const;
    Task<> _furnish(RetroMeshBatch& batch, Room& room, const Rect& bounds);
    void _add_doors(RetroMeshBatch& batch, Room& room);
    void _add_windows(RetroMeshBatch& batch, const Room& room, Walls& walls);
    Finish _window_glass(const RetroMeshBatch& batch, const Room& room);
    void _curtain(RetroMeshBatch& batch, const WallOpening& hole);
    void _add_lamps(const Room& room);
    void _add_emergency_lamps();
    void _add_arena_lights();
    void _fill_cages();
    void _add_sounds(const Room& room);

    RetroFurnishing _furnishing;
    RetroRoomDecor _decor;
    RetroRoomLight _light;
};
