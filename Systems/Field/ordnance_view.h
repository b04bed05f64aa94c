// ordnance_view.h
// Grenades and other thrown things of the room, the blasts they end in, and the ground that an announced attack covers.
#pragma once
#include <array>
#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/colour.h"
#include "Platform/Core/number.h"
#include "Platform/Core/polygon.h"
#include "Platform/Scene/node.h"

class canvas;

class ordnance_view : public Node {
public:
    explicit ordnance_view(::canvas& host) : _host(host) {}

    // Whatever flies or lies in the room: one row for each id, with `id`, `weapon_id`, `path`, `started`, `land_at`,
    // `detonate_at`, `radius`, `point`; `enemy_id` where an enemy threw it.
    std::vector<Value> rows;
    // The danger zones that a fight's enemies announce.
    Value hazards;

    struct Explosion {
        Point point = {};
        // Seconds. Shown up to 1.2; before its first use a slot stands at 2.
        double age = 2;
        double radius = 0;
        bool energy = false;
    };
    // Used in turn.
    std::array<Explosion, 8> explosions;

    // The area around a centre that can be reached from there, within `radius` and `arc` to either side of the angle. A
    // whole disc with an arc of pi. Worked out once for each key and shape; good until the next call.
    const Polygon& cone_path(std::string_view key, Point center, double radius, double angle, double arc,
                             int steps = 32);
    // The band of half-width `radius` from `origin` to `point` of the row, as far as it can be reached from its origin.
    const std::vector<Polygon>& beam_path(const Value& row);

    // A blast that began `age` seconds ago.
    void explode(const Value& row, double age);
    void explode_at(Point point, double radius, const Colour& color, bool energy, double age,
                    std::string_view sound = {});

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    struct Path {
        std::string key;
        std::array<double, 5> shape;
        std::vector<Polygon> outlines;
    };

    void _enter_place();
    const Path* _known_path(std::string_view key, const std::array<double, 5>& shape) const;
    const Path& _keep(Path path);
    void _list_rows();
    void _detonate();
    // Whether it is the first time.
    bool _first_seen(std::string id);

    ::canvas& _host;
    std::deque<Path> _paths;
    std::string _paths_of;
    // Ids of what has gone off, the newest last.
    std::deque<std::string> _seen;
    size_t _cursor = 0;
};
