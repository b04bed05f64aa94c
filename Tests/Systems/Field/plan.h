// plan.h
// A fight seen from above: who went where, what was announced, what was shot. With PICTURES=DIR in the environment a
// test leaves its plans there.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "Platform/Core/plane.h"

class view;

class plan {
public:
    // Once a frame.
    void note(const view& page);
    void save(const std::string& name) const;

private:
    struct Line {
        Point from;
        Point to;
        bool own;
    };
    struct Zone {
        Point at;
        Point target;
        double radius;
    };

    std::vector<Point> _way;
    std::map<std::string, std::vector<Point>> _enemies;
    std::vector<Line> _shots;
    std::vector<Zone> _zones;
    std::vector<Point> _hits;
    std::vector<Point> _deaths;
    std::string _map, _room;
    double _health = 0;
    std::map<std::string, double> _windups;
    int64_t _last_shot = 0;
};
