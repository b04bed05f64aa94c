// retro_marks.h
// What fighting leaves on a place for a while: bullet holes, cuts of blades, scorched ground.
#pragma once
#include <array>
#include <deque>
#include <functional>
#include <string_view>

#include "Platform/Core/random.h"
#include "Platform/Space/model.h"

class RetroPlace;
class damage_effects;

class retro_marks : public Thing {
public:
    explicit retro_marks(RetroPlace& place) : _place(place) {}

    // Where in the place a shot of the player ends that the server saw end at that point of the field. Without it, his
    // shots count as those of others.
    std::function<Point3(Point end)> aim_point;

    void watch(damage_effects& effects);
    // A blade from the eye: true when it cut a surface within reach.
    bool swing(Point3 eye, Point3 look, std::string_view style);
    // Points and reach in field units, heights in metres. True when something is left to see.
    bool shot(Point source, Point end, double height, double reach);
    bool enemy_shot(Point source, Point target);
    bool scorch(Point at, double radius);
    // Sets one of each kind on a stage that nobody sees: the first takes longest to draw.
    void rehearse(Thing& stage) const;

    // How many of each are there now.
    size_t holes() const { return _kinds[HOLES].marks.size(); }
    size_t scorches() const { return _kinds[SCORCHES].marks.size(); }
    size_t cuts() const { return _kinds[CUTS].marks.size(); }

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    enum { HOLES, SCORCHES, CUTS, KINDS };
    struct Mark {
        double born = 0;
        Transform3 where = {};
        int cell = 0;
    };
    struct Marks {
        size_t most = 0;
        std::deque<Mark> marks = {};
        Copies* shown = nullptr;
    };
    struct Strike {
        Point3 at = {};
        Point3 normal = {};
        // Empty where no mark sticks.
        std::string surface = {};
        double top = 1e9;
    };

    // Nothing where the ray meets nothing that takes marks.
    std::optional<Strike> _strike(Point3 from, Point3 to) const;
    std::optional<Strike> _edge(Point3 at, Point3 way, Point3 normal) const;
    void _stopped(Point source, Point end, double reach, bool own);
    std::string_view _glazed(Point3 at, std::string_view surface) const;
    bool _hole(const Strike& strike);
    bool _ground_hole(Point at);
    void _add(int kind, const Transform3& where, int cell);
    void _show(Marks& kind);

    RetroPlace& _place;
    std::array<Marks, KINDS> _kinds;
    double _clock = 0;
    Random _random = Random::free();
};
