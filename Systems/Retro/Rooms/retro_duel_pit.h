// retro_duel_pit.h
// The underground arena: a pit with steel and concrete to hide behind, and around its rim, behind a fence, the crowd.
// The light lies on the floor, so that a fighter stands out wherever he is.
#pragma once
#include <vector>

#include "Systems/Retro/Place/retro_kit.h"
#include "Systems/Retro/Rooms/retro_room_light.h"

class retro_duel_pit : public RetroBuilder {
public:
    // The whole place, in place of an ordinary room.
    static Task<> build_place(RetroKit& kit);

private:
    explicit retro_duel_pit(RetroKit& kit);
    Task<> _build();

    void _add_pit();
    void _add_gallery();
    void _add_hall();
    void _cover(const Rect& ground, size_t index);
    void _doors_and_paint();
    // Around the middle, which whoever attacks must cross.
    void _paint_ring(const Finish& paint, double radius, double wide);
    void _hang_posters();
    void _crowd();
    void _dress();
    void _hang_lamps();
    Task<> _shine();

    // The floor that one fights on, and the hall around it.
    const Rect _pit, _hall;
    // What the lamps light, and all around it.
    RetroMeshBatch _batch, _dark;
    RetroRoomLight _light;
};
