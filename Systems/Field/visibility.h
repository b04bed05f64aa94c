// visibility.h
// Darkness and walls: what the character can see by his own devices, by the lamps of others, by flashes and fires.
//
// For the eye and up to five lamps it keeps how far it is to the next wall in every direction of a fan, and looks anew
// only where something moved.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "Platform/Scene/node.h"
#include "Systems/Field/remote_player.h"

class canvas;

class visibility : public Node {
public:
    explicit visibility(::canvas& host) : _host(host) {}

    // The latest one; whoever looks at the field takes it from here.
    Value profile;

    // Longest sight along a ray, in field units.
    static constexpr double ray_range = 1536;
    // What lights the field besides the character's own lamp, at most 4.
    struct Light {
        Point point = {};
        double radius = 0;
        double angle = 0;
        // Half the width of the beam; pi for one that shines all around.
        double cone = 0;
        double energy = 0;
        // Its row among the fans of rays.
        size_t row = 0;
    };
    std::vector<Light> active_lights;

    bool can_see(Point point);
    // How far it is along the ray to the next wall, at most `ray_range`.
    double ray_limit(Point origin, double angle);
    // How bright a beam shines at an offset from its lamp, 0 to 1. A `lamp` has a faint halo beside its beam.
    static double beam_strength(Point offset, double facing, double radius, double half_width, bool lamp = false);

    // Where a player carries his flashlight, and where it points.
    struct Mount {
        Point at = {};
        double facing = 0;
    };
    Mount flashlight_mount(const RemotePlayer& person) const;
    // The character's own.
    Mount flashlight_mount() const;
    // Whether no wall stands between a player's feet and his lamp.
    bool beam_unblocked(Point at, Point feet);

    // Brings the lights up to date; every frame does it.
    void refresh();
    // The graphics quality says how many rays there are.
    void refresh_preferences();

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    static constexpr size_t EYE = 0, OWN_LAMP = 5, ROWS = 6;
    struct Edge {
        Point from;
        Point to;
    };
    // How far the walls are, seen from one place.
    struct Fan {
        std::vector<double> reach;
        Point origin;
        bool known = false;
        double sampled_at = 0;
        // Of a lamp: not behind a wall.
        bool clear = true;
    };

    void _know_walls();
    bool _underground() const;
    double _night() const;
    Point _eye() const;
    void _sample(Fan& fan, Point origin);
    // Once it has moved so far, at most every so many seconds; true when it looked anew.
    bool _follow(Fan& fan, Point origin, double moved, double pause);
    double _reach(const Fan& fan, Point way) const;
    void _gather_lights();
    bool _seen_by_devices(Point point);
    bool _lit(Point point) const;

    ::canvas& _host;
    std::string _place;
    std::vector<Edge> _edges;
    std::vector<Point> _directions;
    std::array<Fan, ROWS> _fans;
    double _clock = 0;
    double _visible_aim = 0;
};
