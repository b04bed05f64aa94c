// retro_lab.h
// The rooms of the Hive's laboratory: red neon along all walls, screens full of code, desks and machines in rows, and
// the hall of its core. The core drives what shines by the names of the models: "LabNeon", "LabHalo", "LabScreens".
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Systems/Retro/Place/retro_kit.h"
#include "Systems/Retro/Rooms/retro_lab_light.h"

class retro_lab : public RetroBuilder {
public:
    // Scene pixels: the floor under the core's middle.
    static constexpr Point CORE_POINT{1700, 652};

    static bool applies(std::string_view map, std::string_view room);
    // Rooms are at least so high.
    static double height(std::string_view room);
    static Finish surface(std::string_view part, const Colour& tint = {1.6f, 1.55f, 1.55f});
    // All of a place that the core feeds, and how it looks while that lives or is dead.
    static std::vector<Weak<Model>> powered_parts(const RetroPlace& place);
    static void set_power(const std::vector<Weak<Model>>& parts, bool alive);
    // The whole place, in place of an ordinary room.
    static Task<> build_place(RetroKit& kit);

    explicit retro_lab(RetroKit& kit);
    // Stands something on a solid of the floor. False leaves it to the caller: it is too thin.
    bool piece(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, const Rect& bounds, double ceiling);
    // Walls, ceiling and lamps, once the solids stand.
    void dress(const Rect& shell, double ceiling, const std::vector<Point>& doors);
    // From one point to another, looking `normal`; `spill` is how far its glow reaches to both sides.
    struct Tube {
        double seed = 0, radius = 0.045, spill = 0.55, along = 0;
    };
    void tube(Point3 a, Point3 b, Point3 normal, const Tube& look);

private:
    // Solids this thin are walls. Scene pixels.
    static constexpr double THIN = 40;
    // How high the ground under the core lets nobody pass.
    static constexpr double PEDESTAL = 2.4;
    // As seen by whoever stands before it.
    struct Wall {
        Point from = {}, to = {};
        Point normal = {};
        bool screens = false;
    };
    using Triangles = std::vector<Vertex3>;

    // retro_lab.cpp
    bool _is_hall() const;
    // Walls are pale in corridors and dark in the hall, where the core is to be the brightest.
    Finish _wall(std::string_view part) const;
    void _frame_gate(Point at, const Rect& shell);
    void _mark_exit(Point at, const Rect& shell);
    void _build_shell(RetroMeshBatch& batch, const Rect& shell, double ceiling, std::vector<Point>& doors);
    void _generic(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, const Rect& bounds, double ceiling);
    void _row(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, const Rect& bounds);
    void _big(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, double ceiling);

    // retro_lab_neon.cpp
    void _wall_lines(const Wall& wall, double ceiling, const std::vector<Point>& doors);
    void _panels(const Wall& wall, const std::vector<Point>& doors);
    void _bank(const Wall& wall, int columns, int rows, double low, Size size, double gap = 0.14);
    void _screen(Point3 middle, Point along, Size size);
    void _ceiling_loop(Point at, const Rect& shell, double ceiling);
    void _lamp(Point3 at, const Colour& colour, double energy, double range, bool flickers = false);
    void _hall(const Rect& shell, double ceiling);
    void _gallery(RetroMeshBatch& batch, const Rect& shell, double level);
    Task<> _commit(RetroMeshBatch& room);
    std::shared_ptr<Environment> _environment() const;

    Random _random;
    Triangles _neon, _halo, _screens;
    int _screen_count = 0;
    Finish _kit_finish, _glass;
    RetroMeshBatch _instruments, _galleries;
    retro_lab_light::Sources _sources;
};
