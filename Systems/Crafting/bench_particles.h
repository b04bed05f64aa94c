// bench_particles.h
// What flies about at a work bench: sparks, smoke, steam, glints, threads, and dust on its way to the counter.
#pragma once
#include <string_view>
#include <vector>

#include "Platform/Canvas/canvas.h"
#include "Platform/Core/random.h"

class bench_particles {
public:
    bool empty() const { return _sparks.empty() && _puffs.empty() && _motes.empty(); }
    void clear();

    // What the tool raises where it touches the work: "sparks", "smoke", "steam", "glint" or "thread". In each frame,
    // with the disc's speed in radians a second.
    void work(std::string_view effect, Point contact, double speed, double seconds);
    // All at once, round about.
    void burst(Point from, bool ok);
    void gain(Point from, int64_t dust);
    // `target`: where the dust goes.
    void move(double seconds, Point target);
    void draw(Canvas& canvas) const;

private:
    struct Spark {
        Point at;
        Point speed;
        double life;
        Colour colour;
        double age = 0;
    };
    struct Puff {
        enum Kind { CLOUD, MOTE, STAR } kind;
        Point at;
        Point speed;
        double radius;
        double growth;
        double life;
        Colour colour;
        double age = 0;
    };
    struct Mote {
        Point at;
        double delay;
        Colour colour;
        double age = 0;
    };

    void _spark(Point from, double from_angle, double to_angle, double slow, double fast, double short_life,
                double long_life, const Colour& colour);
    Point _around(Point place, double across, double down);
    void _add_sparks(Point contact, double speed, double seconds);
    void _add_smoke(Point contact, double speed, double seconds);
    void _add_steam(Point contact, double speed, double seconds);
    void _add_glint(Point contact, double speed, double seconds);
    void _add_thread(Point contact, double speed, double seconds);
    static void _draw(Canvas& canvas, const Puff& puff);

    std::vector<Spark> _sparks;
    std::vector<Puff> _puffs;
    std::vector<Mote> _motes;
    Random _random = Random::free();
};
