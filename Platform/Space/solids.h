// solids.h
// The solid side of a 3D world: upright bodies that stand still, and figures that walk among them. Answers what a ray
// meets, how a figure slides along walls, and how a ball bounces. Needs no node and no graphics.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Platform/Core/polygon.h"
#include "Platform/Core/space.h"

class Solids {
public:
    using Id = int;
    static constexpr Id NONE = -1;
    // The floor at height 0, everywhere.
    static constexpr Id FLOOR = 0;

    // Which bodies a question is about.
    enum Layer : unsigned { WORLD = 1, FIGURES = 2 };

    // All stand upright between two heights. The tag says what they are made of, or whatever the maker wants.
    Id add_box(const Rect& ground, double from, double to, std::string_view tag = {});
    // Over any simple polygon, hollow ones too.
    Id add_prism(const Polygon& ground, double from, double to, std::string_view tag = {});
    Id add_cylinder(Point center, double radius, double from, double to, std::string_view tag = {},
                    Layer layer = WORLD);
    // Of figures, any time.
    void move(Id figure, Point center);
    void remove(Id body);
    void clear();

    struct Body {
        // A prism's corners, or one point: a cylinder's middle.
        Polygon ground = {};
        double radius = 0;
        double from = 0;
        double to = 0;
        std::string tag = {};
        Layer layer = WORLD;
    };
    const Body& body(Id id) const;
    // All bodies that stand at present, in the order in which they came; without the floor.
    std::vector<Id> all() const;

    struct Hit {
        Id body = NONE;
        Point3 place = {};
        // Out of the body, length 1.
        Point3 normal = {};
        double distance = 0;
        std::string tag = {};
        // The height of the body's upper end.
        double top = 0;
    };
    // What lies nearest on the way from one place to another. A body in which the ray begins isn't met.
    std::optional<Hit> ray(Point3 from, Point3 to, unsigned layers = WORLD, Id except = NONE) const;
    bool sees(Point3 from, Point3 to, unsigned layers = WORLD, Id except = NONE) const;

    struct Walker {
        double radius = 0.32;
        // What reaches into this height is in its way.
        double from = 0.1;
        double to = 1.8;
        unsigned layers = WORLD;
        Id except = NONE;
    };
    // Where a figure ends that wants to go that way: along the walls that it meets. One that stands in a body is moved
    // out on the nearest side.
    Point slide(Point from, Point way, const Walker& walker) const;

    struct Ball {
        Point3 place = {};
        // Metres a second.
        Point3 speed = {};
        double radius = 0.07;
        // The part of the speed that comes back from a wall, and that is kept along it.
        double bounce = 0.35;
        double grip = 0.8;
    };
    // Moves it for that long, pulled down; true when it bounced off something.
    bool roll(Ball& ball, double seconds, unsigned layers = WORLD) const;

private:
    static constexpr double CELL = 16;

    Id _add(Body body);
    template <class Function>
    static void _for_cells(const Rect& area, Function function);
    std::vector<Id> _near(const Rect& area, unsigned layers, Id except) const;

    // The first one is the floor.
    std::vector<std::optional<Body>> _bodies{Body{}};
    std::unordered_map<uint64_t, std::vector<Id>> _cells;
    std::vector<Id> _figures;
};
