#include "Systems/Retro/Place/retro_roads.h"

#include "Data/Models/world_roads.h"

const std::vector<std::pair<Point, Point>>& retro_roads::roads() {
    static const std::vector<std::pair<Point, Point>> all = [] {
        std::vector<std::pair<Point, Point>> found;
        for (const std::string& zone : world_roads::zones())
            if (const auto ends = world_roads::zone_ends(zone); !ends.empty())
                found.emplace_back(*world_roads::centre(ends[0]), *world_roads::centre(ends[1]));
        return found;
    }();
    return all;
}

void retro_roads::draw(Canvas& canvas, std::string_view map, Size size,
                       const std::function<Point(Point)>& map_to_screen) {
    constexpr Colour SHADE{0, 0, 0, 0.35f}, ROAD{0.86f, 0.72f, 0.42f, 0.5f};
    if (map != "world")
        return;
    const Rect seen = Rect({}, size).grown(40);
    for (const auto& [from, to] : roads()) {
        const Point a = map_to_screen(from), b = map_to_screen(to);
        const Point least{std::min(a.x, b.x), std::min(a.y, b.y)}, most{std::max(a.x, b.x), std::max(a.y, b.y)};
        if (!Rect(least, most - least).grown(1).overlaps(seen))
            continue;
        canvas.line(a, b, SHADE, 3);
        canvas.line(a, b, ROAD, 1.5);
    }
}
