// sights.h
// Where a client was last told that others stand: there its player saw them, and there his shots meet them, however
// late they come in. One answer more than he has seen may have left.
#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

class sights {
public:
    // `other` as an answer tells of him: `id`, `map_id`, and `field` with `room` and `point`.
    void note(const Value& other, double now);
    // A line of places along his way, so near to each other that nothing slips between; empty for somebody who wasn't
    // shown there lately.
    std::vector<Point> of(const std::string& other, std::string_view map, std::string_view room, double now) const;

private:
    struct Way {
        std::string place;
        double at = 0;
        std::vector<Point> points;
    };
    std::unordered_map<std::string, Way> _ways;
};
