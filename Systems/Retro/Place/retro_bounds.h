// retro_bounds.h
// The edge of a place: fences by what stands next to them, gates with their roads and plates, woods and horizon beyond,
// and the unseen walls.
#pragma once
#include <array>
#include <optional>
#include <string_view>
#include <vector>

#include "Systems/Retro/Place/retro_gates.h"
#include "Systems/Retro/Place/retro_kit.h"

class RetroBounds : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // Ground that stays free before every gate.
    std::vector<Rect> lanes() const;
    // Fenced land without the ways of the gates.
    std::vector<Polygon> opened(const Polygon& outline) const;
    Task<> build();
    // Four unseen walls around a rectangle; sets the surface to "bounds".
    void add_walls(const Rect& around, double height);

    // How all gates of a place look.
    struct GateLook {
        std::string leaf = {};
        Colour tint = {};
        // Degrees by which the left and the right leaf stand open.
        std::array<double, 2> open = {};
        bool brick = false;
    };
    static GateLook gate_look(std::string_view place, std::string_view style);

private:
    // A stretch of one side, along growing coordinates.
    struct Piece {
        Side side = Side::north;
        Point from = {}, to = {};
        Point out = {};
        std::string style = {};
        // Along the side: where it begins, and whether it is the first of its step of 1.5 m.
        double start = 0;
        bool first = false;

        Point middle() const { return (from + to) / 2; }
        int step() const { return static_cast<int>(start / 1.5); }
    };

    std::string _style_of(Side side) const;
    std::vector<double> _cuts(Side side, const Rect& bounds) const;
    bool _is_open(const Piece& piece) const;
    bool _is_wet(const Piece& piece) const;
    bool _is_walled(Point at) const;
    bool _by_house(const Piece& piece) const;
    std::string_view _section(double x) const;
    void _barrier(const Piece& piece);
    void _beyond(const Piece& piece);
    void _belt(const Piece& piece, std::string_view section);
    bool _forest_edge(const Piece& piece);
    void _wall(const Finish& finish, const Piece& piece, double low, double high, double out = 0);
    void _gate(const retro_gates::Gate& gate, size_t index);
    void _leaves(const GateLook& look, Point left, Point right, Point along, Point n, double half);
    void _post(bool of_brick, Point at);
    void _way_out(Point gate, Point out, Point along, bool in_town);
    void _add_ruts(Point gate, Point inward, Point along);
    void _boom(Point pivot, Point along, double length);
    void _plant();
    void _add_horizon(const Rect& bounds);

    RetroMeshBatch _fences, _plates;
    std::vector<Point> _trees;
    std::optional<Random> _random;
};
