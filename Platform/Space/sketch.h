// sketch.h
// Lines and areas that are drawn anew in every frame: rings, beams, zones, fishing lines. Neither light nor shade, and
// blended by alpha.
#pragma once
#include <vector>

#include "Platform/Core/colour.h"
#include "Platform/Space/thing.h"

class Sketch : public Thing {
public:
    bool fogged = true;
    // Adds its light instead of covering.
    bool added = false;
    int priority = 0;

    // Stays until it is cleared.
    void clear();
    bool empty() const { return _lines.empty() && _areas.empty(); }
    // As wide as one coarse pixel, however fine the picture is.
    void line(Point3 from, Point3 to, const Colour& colour) { line(from, to, colour, colour); }
    void line(Point3 from, Point3 to, const Colour& first, const Colour& last);
    // In pixels of a picture so high: in a fine one nobody would see a single one.
    static int line_width(int height);
    // Seen from both sides.
    void triangle(Point3 a, Point3 b, Point3 c, const Colour& colour);

protected:
    void show(space_parts::Scene& scene, const Transform3& to_world) override;

private:
    struct Corner {
        Point3 place = {};
        uint32_t colour = 0;
    };

    std::vector<Corner> _lines;
    std::vector<Corner> _areas;
};
