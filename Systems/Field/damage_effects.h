// damage_effects.h
// The short-lived traces of fighting: shots, flashes, blasts. The 3D view draws them, the darkness counts the flashes
// as light, and marks on walls follow from the signals.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "Platform/Core/colour.h"
#include "Platform/Core/space.h"
#include "Platform/Scene/node.h"

class canvas;
class ordnance_view;

class damage_effects : public Node {
public:
    explicit damage_effects(::canvas& host) : _host(host) {}

    // Another player's shot, or one of the own that the server has confirmed.
    struct Shot {
        // Where the shooter stands, the muzzle, and where the shot ends.
        Point ground = {};
        Point source = {};
        Point end = {};
        double angle = 0;
        std::string family = {};
        // The weapon's, in field units.
        double range = 0;
        int64_t seq = 0;
        double age = 0;
        // As `combat_presentation::spec` gives it, and its colour.
        Value presentation = {};
        Colour color = {};
        bool own = false;
        // An own one that hit nobody.
        bool missed = false;

        // Kept by the 3D view, which works it out once: the trace in metres, and whether it ends at a surface.
        struct Trace {
            Point3 from = {};
            Point3 to = {};
            bool struck = false;
        };
        std::optional<Trace> trace = {};
    };
    // Both places lie `RAISED` field units above (toward -y) the ground points.
    struct EnemyShot {
        Point source = {};
        Point end = {};
        double angle = 0;
        Colour color = {};
        bool energy = false;
        double age = 0;
    };
    struct Flash {
        Point point = {};
        Colour color = {};
        // In field units.
        double radius = 0;
        double life = 0;
        double age = 0;
    };
    static constexpr double RAISED = 26;

    // At most 16, 12 and 4, the oldest first.
    std::vector<Shot> remote_shots;
    std::vector<EnemyShot> enemy_shots;
    std::vector<Flash> lights;
    ordnance_view* ordnance = nullptr;

    // A shot ended without hitting an enemy: muzzle, end, the weapon's range, whether it was the player's own.
    Signal<Point, Point, double, bool> shot_stopped;
    // An enemy fired from there to there, on the ground.
    Signal<Point, Point> enemy_fired;
    // An explosion of that radius left a scorch.
    Signal<Point, double> scorched;

    void enemy_shot(Point source, Point target, const Colour& color, bool energy);
    void light(Point at, const Colour& color, double radius, double duration);
    void scorch(Point at, double radius) { scorched.emit(at, radius); }
    // `id`, `weapon_id`, `origin`, `end`, `angle`, as the server tells of an own shot.
    void confirmed_trace(const Value& trace);
    // Without the server's trace the shot ends where it would by the walls and bodies that this client knows.
    void remote_shot(Point ground, double angle, const Value& weapon, int64_t sequence, const Value& trace = {});

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _keep(Shot shot);
    bool _misses(Point end) const;

    ::canvas& _host;
    std::string _place;
};
