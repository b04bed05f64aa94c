// retro_beams.h
// Thin round bars between two points: masts, wheels, nets. All of one finish are copies of one body.
#pragma once
#include <vector>

#include "Platform/Space/model.h"

class RetroBeams {
public:
    void add(Point3 from, Point3 to, double radius, const Finish& finish);
    // Shows all so far under a thing.
    void finish(Thing& parent);

private:
    struct Group {
        Finish finish = {};
        std::vector<Transform3> places = {};
    };
    std::vector<Group> _groups;
};
