#include "Platform/Space/sketch.h"

#include "Platform/Space/scene.h"

namespace {

using space_parts::Triple;

// Not every graphics card draws wide lines: two triangles for each, that face the eye.
std::vector<space_parts::Corner> widened(const std::vector<space_parts::Corner>& lines, const space_parts::Eye& eye,
                                         float pixels) {
    std::vector<space_parts::Corner> all;
    all.reserve(3 * lines.size());
    for (size_t i = 0; i + 1 < lines.size(); i += 2) {
        const auto place = [&](size_t end) { return Triple{lines[i + end].x, lines[i + end].y, lines[i + end].z}; };
        const Triple aside = (place(1) - place(0)).cross((place(0) + place(1)) * 0.5f - eye.place);
        const Triple way = aside * (eye.half_pixel() * pixels / std::max(aside.length(), 1e-6f));
        const auto corner = [&](size_t end, float side) {
            const Triple at = place(end) + way * (side * std::max(eye.depth(place(end)), eye.near));
            all.push_back(lines[i + end]);
            all.back().x = at.x, all.back().y = at.y, all.back().z = at.z;
        };
        for (const auto& [end, side] : {std::pair{0, 1}, {0, -1}, {1, 1}, {1, 1}, {0, -1}, {1, -1}})
            corner(static_cast<size_t>(end), static_cast<float>(side));
    }
    return all;
}

}

int Sketch::line_width(int height) {
    constexpr double FINE = 450;
    return std::max(1, static_cast<int>(std::lround(height / FINE)));
}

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
    const int wide = line_width(scene.eye().height);
    for (const std::vector<Corner>* all : {&_areas, &_lines}) {
        corners.clear();
        Box3 box;
        for (const auto& [place, colour] : *all) {
            const Point3 at = to_world(place);
            box.take_in(at);
            corners.push_back({static_cast<float>(at.x), static_cast<float>(at.y), static_cast<float>(at.z)});
            corners.back().colour = colour;
        }
        const bool thin = all == &_lines && wide == 1;
        if (all == &_lines && !thin)
            corners = widened(corners, scene.eye(), static_cast<float>(wide));
        if (!corners.empty())
            scene.add({added, fogged, thin, priority, space_parts::Triple(box.center())}, corners);
    }
}
