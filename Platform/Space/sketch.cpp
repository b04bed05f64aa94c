#include "Platform/Space/sketch.h"

#include "Platform/Space/scene.h"

void Sketch::clear() {
    _lines.clear();
    _areas.clear();
}

void Sketch::line(Point3 from, Point3 to, const Colour& first, const Colour& last) {
    _lines.push_back({from, packed(first)});
    _lines.push_back({to, packed(last)});
}

void Sketch::triangle(Point3 a, Point3 b, Point3 c, const Colour& colour) {
    for (const Point3& corner : {a, b, c})
        _areas.push_back({corner, packed(colour)});
}

void Sketch::show(space_parts::Scene& scene, const Transform3& to_world) {
    std::vector<space_parts::Corner> corners;
    for (const std::vector<Corner>* all : {&_areas, &_lines}) {
        corners.clear();
        Box3 box;
        for (const auto& [place, colour] : *all) {
            const Point3 at = to_world(place);
            box.take_in(at);
            corners.push_back({static_cast<float>(at.x), static_cast<float>(at.y), static_cast<float>(at.z)});
            corners.back().colour = colour;
        }
        if (!corners.empty())
            scene.add({added, fogged, all == &_lines, priority, space_parts::Triple(box.center())}, corners);
    }
}
