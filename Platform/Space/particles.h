// particles.h
// Snow, rain, splashes, sparks: many small squares, each with a short life. Its look may change at any time.
#pragma once
#include <vector>

#include "Platform/Core/random.h"
#include "Platform/Picture/image.h"
#include "Platform/Space/finish.h"
#include "Platform/Space/thing.h"

struct ParticleLook {
    int count = 32;
    // Seconds.
    double life = 1;
    // They begin in a box or ball around the place, by half its size along each axis.
    Point3 room = {};
    bool is_round = false;
    // The way they start, give or take an angle, and how fast: metres a second.
    Point3 way{0, 1, 0};
    double spread = 0;
    double slowest = 0;
    double fastest = 0;
    // Metres a second, gained in every second.
    Point3 pull{0, -9.8, 0};
    // The part of the speed that is lost in a second.
    double braking = 0;
    // Metres, and a factor over the life: from first to last, evenly between them.
    Size size{0.05, 0.05};
    std::vector<float> sizes = {};
    Colour colour = {};
    std::vector<Stop> colours = {};
    Picture picture = {};
    Cover cover = Cover::blended;
    bool fogged = true;
    // Upright streaks turn about the vertical only.
    Facing facing = Facing::fully;
    // Metres from the eye within which they fade.
    double fades_near = 0;
    // Those on their way move with the thing instead of staying in the world.
    bool moves_along = false;
    // All at once and never again.
    bool once = false;
    // As if it had gone on for that many seconds already.
    double ahead = 0;
    int priority = 0;
};

class Particles : public Thing {
public:
    ParticleLook look;
    // Off: those on their way end, no new ones begin.
    bool flowing = true;

    Particles();
    explicit Particles(ParticleLook looks, Point3 at = {});
    // Begins anew, for those that come once.
    void restart();
    // Whether any is on its way or will come.
    bool over() const;

protected:
    void assemble() override;
    void update(double seconds) override;
    void show(space_parts::Scene& scene, const Transform3& to_world) override;

private:
    struct Speck {
        Point3 place;
        Point3 speed;
        // Counts up to the life; below 0 it waits for its turn.
        double age = 0;
        bool alive = false;
    };
    void _begin(Speck& speck, const Transform3& to_world);
    void _move(double seconds);

    std::vector<Speck> _specks;
    Random _random;
    Finish _finish;
    double _time = 0;
};
