// sparks.h
// Many small squares with a short life each, within the control and around it: embers over a fire, glints on a weapon.
#pragma once
#include <vector>

#include "Platform/Core/random.h"
#include "Platform/Interface/control.h"
#include "Platform/Picture/image.h"

struct SparkLook {
    int count = 26;
    // Seconds.
    double life = 1;
    // The way they start, give or take an angle, and how fast: units a second.
    Point way{0, -1};
    double spread = 0;
    double slowest = 0;
    double fastest = 0;
    // Units a second, gained in every second.
    Point pull = {};
    // Units that they are wide.
    double smallest = 1;
    double largest = 1;
    // Over the life.
    std::vector<Stop> colours = {};
};

class Sparks : public Control {
public:
    SparkLook look;
    // Off: those on their way end, no new ones begin.
    bool flowing = true;

    explicit Sparks(SparkLook its_look);

protected:
    void assemble() override;
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    struct Spark {
        // Where it began, as a share of the control, and how far it has come.
        Point from = {};
        Point gone = {};
        Point speed = {};
        double size = 1;
        // Counts up to the life; below 0 it waits for its turn.
        double age = 0;
        bool alive = false;
    };
    void _begin(Spark& spark);
    void _move(double seconds);

    std::vector<Spark> _sparks;
    Random _random = Random::free();
};
