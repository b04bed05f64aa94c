#include "Systems/Retro/Rooms/retro_lab_light.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <unordered_map>

namespace {

using namespace retro_lab_light;

Vertex3 between(const Vertex3& a, const Vertex3& b) {
    Vertex3 middle((a.place() + b.place()) / 2, a.normal(), (a.spot() + b.spot()) / 2);
    middle.colour = a.colour;
    return middle;
}

// Halves the longest side until all are short. Neighbours halve a common side alike, so no cracks appear.
void cut(const std::array<Vertex3, 3>& corners, double longest, Triangles& to) {
    size_t long_side = 0;
    double length = 0;
    for (size_t i = 0; i < 3; i++)
        if (const double own = corners[i].place().distance(corners[(i + 1) % 3].place()); own > length + 1e-6) {
            length = own;
            long_side = i;
        }
    if (length <= longest) {
        to.insert(to.end(), corners.begin(), corners.end());
        return;
    }
    const Vertex3 &a = corners[long_side], &b = corners[(long_side + 1) % 3], &c = corners[(long_side + 2) % 3];
    const Vertex3 middle = between(a, b);
    cut({a, middle, c}, longest, to);
    cut({middle, b, c}, longest, to);
}

struct Near {
    double neon = 0, screens = 0, cold = 0;
};

Near light_at(Point3 at, Point3 normal, const Sources& sources) {
    double sums[3] = {};
    for (const Source& one : sources.all) {
        const Point3 way = one.at - at;
        const double square = way.square() + 0.06, away = std::sqrt(square);
        const double slant = way.dot(normal) / away;
        if (slant <= 0)
            continue;
        const double toward = one.way == Point3() ? 1 : std::max(-way.dot(one.way) / away, 0.0);
        sums[one.kind] += one.strength * toward * slant / square;
    }
    return {sums[NEON], sums[SCREENS], sums[COLD]};
}

// How much of the room a corner sees.
double openness(Point3 at, Point3 normal, const Box3& room) {
    double open = 1;
    for (double Point3::*axis : {&Point3::x, &Point3::y, &Point3::z})
        if (std::abs(normal.*axis) < 0.5)
            for (const double away : {at.*axis - room.least.*axis, room.most.*axis - at.*axis})
                open *= 1 - 0.4 * std::exp(-std::max(away, 0.0) / 0.5);
    return open;
}

uint32_t packed_light(const Near& light, double open) {
    const auto root = [open](double share) {
        return static_cast<uint32_t>(std::lround(std::sqrt(std::clamp(share * open / 4, 0.0, 1.0)) * 255));
    };
    return root(light.neon) | root(light.screens) << 8 | root(light.cold) << 16 |
           static_cast<uint32_t>(std::lround(open * 255)) << 24;
}

}

void Sources::add_line(Kind kind, Point3 from, Point3 to, double strength, Point3 way) {
    const double length = from.distance(to);
    const int count = std::max(1, static_cast<int>(std::lround(length / 1.2)));
    for (int i = 0; i < count; i++)
        all.push_back({kind, from + (to - from) * ((i + 0.5) / count), strength * length / count, way});
}

std::vector<Triangles> retro_lab_light::light(std::vector<Triangles> parts, const Sources& sources, double longest) {
    // Corners that faces share are worked out once.
    struct Corner {
        Point3 at, normal;
        uint32_t colour;
    };
    std::unordered_multimap<uint64_t, Corner> known;
    for (Triangles& part : parts) {
        Triangles small;
        for (size_t i = 0; i + 2 < part.size(); i += 3)
            cut({part[i], part[i + 1], part[i + 2]}, longest, small);
        for (Vertex3& corner : small) {
            const Point3 at = corner.place(), normal = corner.normal();
            const auto key = static_cast<uint64_t>(std::llround((at.x * 71 + at.y * 1009 + at.z * 14653) * 50));
            const auto [first, last] = known.equal_range(key);
            const auto found = std::find_if(first, last, [&](const auto& entry) {
                return entry.second.at.distance(at) < 1e-3 && entry.second.normal.dot(normal) > 0.99;
            });
            if (found != last) {
                corner.colour = found->second.colour;
                continue;
            }
            corner.colour =
                packed_light(light_at(at + normal * 0.02, normal, sources), openness(at, normal, sources.room));
            known.emplace(key, Corner{at, normal, corner.colour});
        }
        part = std::move(small);
    }
    return parts;
}
