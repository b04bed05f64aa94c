// retro_furniture_unit.h
// What single pieces of furniture are built with: their materials, and a square of their own to stand in. For
// "retro_furniture.cpp" and "retro_room_pieces.cpp".
#pragma once
#include "Systems/Retro/Rooms/retro_furniture.h"

namespace retro_furniture {

// What a style's furniture is made of.
struct Stuff {
    Stuff(std::string_view style, std::string_view goods);

    Finish wood, dark_wood, packing, metal, iron, painted, enamel, plain, pillow, cloth, cover, dark, brick, goods,
        counter_front, till, frame, skin, doors, table_top, panel;
};

// One piece, in a square of its own: u runs from west to east, v from north to its front in the south.
class Unit {
public:
    Unit(RetroMeshBatch& batch, const Rect& ground, bool sideways, bool flipped)
        : _batch(batch), _ground(ground), _sideways(sideways), _flipped(flipped) {}

    // 4 mm, in shares of the piece.
    double eu() const { return 0.004 / std::max(_sideways ? _ground.height : _ground.width, 0.01); }
    double ev() const { return 0.004 / std::max(_sideways ? _ground.width : _ground.height, 0.01); }
    bool flipped() const { return _flipped; }

    using Face = RetroMeshBatch::Face;
    using Others = std::vector<std::pair<Side, Face>>;
    void part(const Rect& where, double low, double high, const Finish& finish, const Others& others = {}) {
        Others turned;
        for (const auto& [side, face] : others)
            turned.emplace_back(_turned(side), face);
        retro_furniture::box(_batch, _placed(where), low, high, finish, turned);
    }
    // A cylinder that stands, its radius in metres.
    void drum(Point at, double radius, double low, double high, const Finish& finish, double top = -1) {
        const Rect spot = _placed({at, {}});
        _batch.mesh(finish,
                    shapes::cylinder({.bottom = radius,
                                      .top = top < 0 ? radius : top,
                                      .height = high - low,
                                      .sides = 10,
                                      .lower_end = false}),
                    Transform3::shift(raised(spot.place(), (low + high) / 2)));
    }
    // One that lies along the piece, or across it.
    void roll(Point at, double radius, double height, double length, const Finish& finish, bool across = false) {
        const Rect spot = _placed({at, {}});
        const bool along_x = _sideways == across;
        const Point3 turn = along_x ? Point3{0, 0, M_PI / 2} : Point3{M_PI / 2, 0, 0};
        _batch.mesh(finish, shapes::cylinder({.bottom = radius, .top = radius, .height = length, .sides = 10}),
                    Transform3::shift(raised(spot.place(), height)) * Transform3::turn(turn));
    }
    void legs(const Finish& finish, double height) {
        // However long the table.
        constexpr double THICK = 0.09;
        const double wide = std::min(0.09, THICK * eu() / 0.004), deep = std::min(0.1, THICK * ev() / 0.004);
        for (const double u : {0.03, 0.97 - wide})
            for (const double v : {0.04, 0.96 - deep})
                part({u, v, wide, deep}, 0, height, finish);
    }

private:
    Rect _placed(const Rect& where) const {
        const double v = _flipped ? 1 - where.bottom() : where.y;
        const Rect at = _sideways ? Rect{1 - v - where.height, where.x, where.height, where.width}
                                  : Rect{where.x, v, where.width, where.height};
        return {_ground.x + at.x * _ground.width, _ground.y + at.y * _ground.height, at.width * _ground.width,
                at.height * _ground.height};
    }
    Side _turned(Side side) const {
        if (_flipped && (side == Side::south || side == Side::north))
            side = side == Side::south ? Side::north : Side::south;
        if (!_sideways)
            return side;
        switch (side) {
            case Side::south:
                return Side::west;
            case Side::north:
                return Side::east;
            case Side::west:
                return Side::north;
            default:
                return Side::south;
        }
    }

    RetroMeshBatch& _batch;
    Rect _ground;
    bool _sideways, _flipped;
};

// Which of its neighbours a piece is: they differ a little.
struct Cell {
    int column = 0;
    int row = 0;
};

using Form = double (*)(Unit& unit, const Stuff& stuff, std::string_view style, Cell cell, double ceiling);

// Pieces that only certain rooms have, by the label that asks for them: "oven", "cage", "safe"… They stand in one row.
struct RoomPiece {
    Form form = nullptr;
    // Metres that one takes along the row.
    double wide = 1;
};
// Without a form for what every room may have.
RoomPiece room_piece(std::string_view label);

}
