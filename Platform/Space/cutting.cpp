#include "Platform/Space/cutting.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <numeric>

using namespace space_parts;

namespace {

// Metres.
constexpr float CELL = 12;

using Triangle = std::array<Corner, 3>;

struct Sorted {
    Triangle corners = {};
    int group = 0;
    int column = 0;
    int row = 0;
    float thickness = 0;
};

// Which triangles hang together: those that share a corner's place.
class Bodies {
public:
    explicit Bodies(size_t corners) : _slots(std::bit_ceil(corners * 2 + 16), -1) {}

    int place(const Corner& corner) {
        const std::array<int, 3> at{_rounded(corner.x), _rounded(corner.y), _rounded(corner.z)};
        size_t slot = _hash(at) & (_slots.size() - 1);
        while (_slots[slot] >= 0 && _places[static_cast<size_t>(_slots[slot])] != at)
            slot = (slot + 1) & (_slots.size() - 1);
        if (_slots[slot] < 0) {
            _slots[slot] = static_cast<int>(_places.size());
            _places.push_back(at);
            _above.push_back(_slots[slot]);
        }
        return _slots[slot];
    }
    int body(int place) {
        while (_above[static_cast<size_t>(place)] != place) {
            int& above = _above[static_cast<size_t>(place)];
            above = _above[static_cast<size_t>(above)];
            place = above;
        }
        return place;
    }
    void join(int a, int b) { _above[static_cast<size_t>(body(a))] = body(b); }
    size_t size() const { return _places.size(); }

private:
    // Millimetres.
    static int _rounded(float metres) { return static_cast<int>(std::lround(metres * 1000)); }
    static size_t _hash(const std::array<int, 3>& at) {
        uint64_t hash = static_cast<uint32_t>(at[0]) * 0x9e3779b97f4a7c15u;
        hash = (hash ^ static_cast<uint32_t>(at[1])) * 0xbf58476d1ce4e5b9u;
        hash = (hash ^ static_cast<uint32_t>(at[2])) * 0x94d049bb133111ebu;
        return hash ^ hash >> 29;
    }

    std::vector<int> _slots;
    std::vector<std::array<int, 3>> _places;
    std::vector<int> _above;
};

struct Extent {
    std::array<float, 3> least = {1e30f, 1e30f, 1e30f};
    std::array<float, 3> most = {-1e30f, -1e30f, -1e30f};
    float area = 0;

    void take_in(const Corner& c) {
        const std::array<float, 3> at{c.x, c.y, c.z};
        for (size_t axis = 0; axis < 3; axis++) {
            least[axis] = std::min(least[axis], at[axis]);
            most[axis] = std::max(most[axis], at[axis]);
        }
    }
    float length() const { return std::hypot(most[0] - least[0], most[1] - least[1], most[2] - least[2]); }
};

float area(const Triangle& t) {
    const Point3 a{t[0].x, t[0].y, t[0].z}, b{t[1].x, t[1].y, t[1].z}, c{t[2].x, t[2].y, t[2].z};
    return static_cast<float>((b - a).cross(c - a).length() / 2);
}

Corner between(const Corner& a, const Corner& b, float share) {
    Corner c = a;
    const auto mixed = [share](float from, float to) { return from + (to - from) * share; };
    c.x = mixed(a.x, b.x);
    c.y = mixed(a.y, b.y);
    c.z = mixed(a.z, b.z);
    c.u = mixed(a.u, b.u);
    c.v = mixed(a.v, b.v);
    c.colour = 0;
    for (unsigned byte = 0; byte < 32; byte += 8)
        c.colour |= static_cast<uint32_t>(std::lround(
                        mixed(static_cast<float>(a.colour >> byte & 255), static_cast<float>(b.colour >> byte & 255))))
                    << byte;
    for (size_t i = 0; i < 3; i++)
        c.normal[i] = static_cast<int8_t>(std::lround(mixed(a.normal[i], b.normal[i])));
    return c;
}

// A triangle much larger than a cell, the ground above all, is cut along the edges of the cells: each piece has lamps
// of its own.
void split(const Sorted& whole, float Corner::*axis, std::vector<Sorted>& pieces) {
    const auto [low, high] = std::minmax({whole.corners[0].*axis, whole.corners[1].*axis, whole.corners[2].*axis});
    if (high - low <= 2 * CELL) {
        pieces.push_back(whole);
        return;
    }
    std::vector<Corner> rest(whole.corners.begin(), whole.corners.end());
    for (float edge = std::floor(low / CELL + 1) * CELL; !rest.empty(); edge += CELL) {
        std::vector<Corner> before, after;
        for (size_t i = 0; i < rest.size(); i++) {
            const Corner &a = rest[i], &b = rest[(i + 1) % rest.size()];
            (a.*axis <= edge ? before : after).push_back(a);
            if ((a.*axis <= edge) != (b.*axis <= edge)) {
                Corner crossing = between(a, b, (edge - a.*axis) / (b.*axis - a.*axis));
                crossing.*axis = edge;
                before.push_back(crossing);
                after.push_back(crossing);
            }
        }
        for (size_t i = 2; i < before.size(); i++) {
            Sorted piece = whole;
            piece.corners = {before[0], before[i - 1], before[i]};
            pieces.push_back(piece);
        }
        rest = std::move(after);
    }
}

std::vector<Sorted> in_pieces(std::vector<Sorted> triangles) {
    std::vector<Sorted> across, pieces;
    across.reserve(triangles.size());
    pieces.reserve(triangles.size());
    for (const Sorted& triangle : triangles)
        split(triangle, &Corner::x, across);
    for (const Sorted& triangle : across)
        split(triangle, &Corner::z, pieces);
    for (Sorted& piece : pieces) {
        const Triangle& t = piece.corners;
        piece.column = static_cast<int>(std::floor((t[0].x + t[1].x + t[2].x) / 3 / CELL));
        piece.row = static_cast<int>(std::floor((t[0].z + t[1].z + t[2].z) / 3 / CELL));
    }
    return pieces;
}

void measure(std::vector<Sorted>& triangles) {
    Bodies bodies(triangles.size() * 3);
    std::vector<int> places;
    places.reserve(triangles.size());
    for (const Sorted& triangle : triangles) {
        const int first = bodies.place(triangle.corners[0]);
        bodies.join(bodies.place(triangle.corners[1]), first);
        bodies.join(bodies.place(triangle.corners[2]), first);
        places.push_back(first);
    }
    std::vector<Extent> extents(bodies.size());
    for (size_t i = 0; i < triangles.size(); i++) {
        Extent& extent = extents[static_cast<size_t>(bodies.body(places[i]))];
        for (const Corner& corner : triangles[i].corners)
            extent.take_in(corner);
        extent.area += area(triangles[i].corners);
    }
    // Half of a body's surface is its two sides as seen from any way; along its length that leaves how wide it is.
    for (size_t i = 0; i < triangles.size(); i++) {
        const Extent& extent = extents[static_cast<size_t>(bodies.body(places[i]))];
        triangles[i].thickness = extent.area / 2 / std::max(extent.length(), 1e-6f);
    }
}

// Neighbouring triangles share most of their corners.
uint32_t add_corner(std::vector<Corner>& corners, size_t chunk_start, const Corner& corner) {
    const size_t start = std::max(chunk_start, corners.size() > 8 ? corners.size() - 8 : 0);
    for (size_t i = corners.size(); i-- > start;)
        if (corners[i] == corner)
            return static_cast<uint32_t>(i);
    corners.push_back(corner);
    return static_cast<uint32_t>(corners.size() - 1);
}

}

std::array<int8_t, 4> space_parts::packed_normal(Point3 normal) {
    const auto packed = [](double real) { return static_cast<int8_t>(std::lround(std::clamp(real, -1.0, 1.0) * 127)); };
    return {packed(normal.x), packed(normal.y), packed(normal.z), 0};
}

uint32_t CutMesh::thicker(const Chunk& chunk, float metres) const {
    const auto start = thickness.begin() + chunk.first, end = start + chunk.count;
    return static_cast<uint32_t>(std::lower_bound(start, end, metres, std::greater_equal<float>()) - start);
}

CutMesh space_parts::cut(const std::vector<Mesh::Part>& parts, std::span<const int> groups, bool in_cells) {
    std::vector<Sorted> triangles;
    size_t count = 0;
    for (const Mesh::Part& part : parts)
        count += part.triangles.size() / 3;
    triangles.reserve(count);
    for (size_t part = 0; part < parts.size(); part++) {
        const std::vector<Vertex3>& vertices = parts[part].triangles;
        for (size_t i = 0; i < vertices.size(); i += 3) {
            Sorted& triangle = triangles.emplace_back();
            triangle.group = groups[part];
            for (size_t corner = 0; corner < 3; corner++) {
                const Vertex3& v = vertices[i + corner];
                triangle.corners[corner] = {v.x, v.y, v.z,      packed_normal(v.normal()),
                                            v.u, v.v, v.colour, static_cast<uint32_t>(part)};
            }
        }
    }
    measure(triangles);
    if (in_cells)
        triangles = in_pieces(std::move(triangles));

    std::vector<uint32_t> order(triangles.size());
    std::iota(order.begin(), order.end(), 0u);
    const auto chunk_of = [&](uint32_t i) {
        return std::tuple(triangles[i].group, triangles[i].row, triangles[i].column);
    };
    std::stable_sort(order.begin(), order.end(), [&](uint32_t a, uint32_t b) {
        const auto first = chunk_of(a), second = chunk_of(b);
        return first != second ? first < second : triangles[a].thickness > triangles[b].thickness;
    });

    CutMesh whole;
    whole.corners.reserve(triangles.size() * 2);
    whole.indices.reserve(triangles.size() * 3);
    whole.thickness.reserve(triangles.size());
    for (size_t start = 0, end = 0; start < order.size(); start = end) {
        Extent extent;
        const size_t first_corner = whole.corners.size();
        for (end = start; end < order.size() && chunk_of(order[end]) == chunk_of(order[start]); end++) {
            for (const Corner& corner : triangles[order[end]].corners) {
                extent.take_in(corner);
                whole.indices.push_back(add_corner(whole.corners, first_corner, corner));
            }
            whole.thickness.push_back(triangles[order[end]].thickness);
        }
        Chunk& chunk = whole.chunks.emplace_back();
        chunk.group = triangles[order[start]].group;
        chunk.first = static_cast<uint32_t>(start);
        chunk.count = static_cast<uint32_t>(end - start);
        chunk.first_corner = static_cast<uint32_t>(first_corner);
        chunk.corners = static_cast<uint32_t>(whole.corners.size() - first_corner);
        for (size_t axis = 0; axis < 3; axis++) {
            chunk.middle[axis] = (extent.least[axis] + extent.most[axis]) / 2;
            chunk.half[axis] = (extent.most[axis] - extent.least[axis]) / 2;
        }
    }
    return whole;
}
