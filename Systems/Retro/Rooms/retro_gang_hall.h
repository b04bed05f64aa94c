// retro_gang_hall.h
// The hall of a gang: its name over whoever comes in, a runner between pillars up to the vault, its colours on the
// walls. How all of it looks is one of the `hall_looks` of `gangs.json`; `RetroPlace::gang` tells whose hall it is.
#pragma once
#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Systems/Retro/Place/retro_kit.h"
#include "Systems/Retro/Rooms/retro_room_light.h"

class Sketch;

class retro_gang_hall : public RetroBuilder {
public:
    static bool applies(std::string_view map, std::string_view room);
    // The whole place, in place of an ordinary room.
    static Task<> build_place(RetroKit& kit);

private:
    static constexpr double HEIGHT = 8.5;
    // Something flat on a wall or a board: its middle, and the way it looks.
    struct Spot {
        Point3 at = {};
        Point n{0, 1};
    };

    // [red, green, blue]
    static Colour _colour(const Value& three, const Colour& otherwise = {});
    // How often a wall shows the picture that reaches from its floor to its ceiling.
    static double _pictures_along(double length) { return std::max(1.0, std::round(length / HEIGHT)); }
    // Where its right hand side is for whoever looks at it.
    static Point _along(Point n) { return {n.y, -n.x}; }

    explicit retro_gang_hall(RetroKit& kit);
    Task<> _build();

    // retro_gang_hall.cpp
    Finish _surface(std::string_view part) const;
    std::string _named(std::string_view picture) const;
    static Finish _glowing(const Colour& colour);
    void _add_shell();
    void _piece(const Rect& ground, std::string_view kind);
    void _add_stand(const Rect& ground);
    void _counter(const Rect& ground, const Value& keeper);
    void _fit_out();
    void _chandelier(Point at);
    Task<> _shine();

    // retro_gang_hall_signs.cpp
    void _name_keeper(const Value& keeper);
    void _name_gang();
    void _hang(const std::string& picture, const Spot& spot, Size size, bool lit, double up_to);
    void _letters(std::string_view text, const Spot& spot, const Colour& colour, Size room);
    void _picture(const std::string& path, const Spot& spot, Size size, const Colour& tint = {}, bool lit = false);
    void _banners();

    // retro_gang_hall_look.cpp
    bool _covers_wall(Point n) const;
    void _decorate();
    std::optional<Point> _stand(std::string_view slot) const;
    void _set_up(const Value& item);
    void _beam(Point3 from, const Spot& screen, Size size);
    void _windows();
    void _tubes();
    void _garland(Point3 from, Point3 to);
    void _tube(Point3 from, Point3 to, Point3 out, const Value& row);

    const Value _look;
    // Empty for the first look, whose pictures have no name of their own in theirs.
    const std::string _id;
    const Rect _shell;
    RetroMeshBatch _batch;
    // Of the kit's models; none for the first look.
    Finish _skin;
    RetroRoomLight _light;
    std::vector<Rect> _stands, _pillars;
    // Pictures that turn to the viewer take the light of where they stand, once it is known.
    std::vector<std::pair<Finish, Point>> _turning;
    std::vector<Vertex3> _cores, _halos;
    Sketch* _wires = nullptr;
};
