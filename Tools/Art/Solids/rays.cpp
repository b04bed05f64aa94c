/*
 * Finds which triangles a ray meets without trying all of them. The constructor sorts them into a
 * tree of boxes: `_part` halves a box until few triangles are left, and `_hold` measures those
 * last boxes. `_walk` follows a ray through the tree, nearer boxes first, and hands each triangle
 * it meets to its caller. `blocked` stops at the first, `meets` goes on to the nearest. After the
 * constructor nothing changes, and both only read.
 */
#include "Tools/Art/Solids/rays.h"

#include "Tools/Art/Solids/spots.h"

namespace {

constexpr size_t FEW = 4;
// Ends the halving, however the triangles lie; the list of waiting boxes in `_walk` is sized by
// it.
constexpr int DEEPEST = 48;

Spot3 lower(Spot3 a, Spot3 b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}
Spot3 higher(Spot3 a, Spot3 b) {
    return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}
Spot3 middle(const Rays::Triangle& own) {
    return own.corner + (own.side + own.other_side) * (1 / 3.0f);
}

}

Rays::Rays(std::vector<Triangle> triangles) : _triangles(std::move(triangles)) {
    _boxes.reserve(_triangles.size());
    // A box with a count holds that many triangles from `first` on. A count of 0 means that
    // `first` is the first of two boxes side by side.
    _boxes.push_back({{}, 0, {}, static_cast<uint32_t>(_triangles.size())});
    if (!_triangles.empty())
        _part(0, 0);
}

void Rays::_part(size_t box, int depth) {
    // Copies, and indexes instead of references throughout: adding boxes below may move them all
    // in memory.
    const size_t first = _boxes[box].first, count = _boxes[box].count;
    if (count <= FEW || depth >= DEEPEST)
        return _hold(_boxes[box]);
    Spot3 low_middle = middle(_triangles[first]), high_middle = low_middle;
    for (size_t i = first + 1; i < first + count; i++) {
        const Spot3 own = middle(_triangles[i]);
        low_middle = lower(low_middle, own);
        high_middle = higher(high_middle, own);
    }
    const Spot3 size = high_middle - low_middle;
    const auto axis = size.x >= size.y && size.x >= size.z ? &Spot3::x : size.y >= size.z ? &Spot3::y : &Spot3::z;
    // Cuts halfway between the outermost middles, not by number: middles at 0, 1, 2, 3 and 10 are
    // cut at 5, into four and one.
    const float cut = (low_middle.*axis + high_middle.*axis) / 2;
    const auto begin = _triangles.begin() + static_cast<ptrdiff_t>(first), end = begin + static_cast<ptrdiff_t>(count);
    // Reorders the triangles themselves, so each box's share stays in one piece. Their `number`
    // goes with them, and hits report that, not the position.
    auto half = std::partition(begin, end, [&](const Triangle& own) { return middle(own).*axis < cut; });
    // When all middles coincide the cut separates nothing; halving by count keeps both sides
    // filled, as `_hold` and the meaning of count 0 require.
    if (half == begin || half == end)
        half = begin + static_cast<ptrdiff_t>(count / 2);
    const auto left = static_cast<uint32_t>(half - begin);
    const auto inner = static_cast<uint32_t>(_boxes.size());
    _boxes.push_back({{}, static_cast<uint32_t>(first), {}, left});
    _boxes.push_back({{}, static_cast<uint32_t>(first) + left, {}, static_cast<uint32_t>(count) - left});
    _boxes[box].first = inner;
    _boxes[box].count = 0;
    _part(inner, depth + 1);
    _part(inner + 1, depth + 1);
    // Only now do both inner boxes have their bounds.
    _boxes[box].low = lower(_boxes[inner].low, _boxes[inner + 1].low);
    _boxes[box].high = higher(_boxes[inner].high, _boxes[inner + 1].high);
}

// Needs at least one triangle, whose corner starts the bounds.
void Rays::_hold(Box& box) const {
    box.low = box.high = _triangles[box.first].corner;
    for (size_t i = box.first; i < box.first + box.count; i++) {
        const Triangle& own = _triangles[i];
        for (const Spot3 corner : {own.corner, own.corner + own.side, own.corner + own.other_side}) {
            box.low = lower(box.low, corner);
            box.high = higher(box.high, corner);
        }
    }
}

// Calls `found` with each triangle on the way until it says that this suffices; `far` may shrink meanwhile.
template <class Found>
void Rays::_walk(Spot3 from, Spot3 way, float& far, Found found) const {
    // Without triangles the first box has a count of 0 and would pass for one with two inner
    // boxes.
    if (_triangles.empty())
        return;
    // A way of almost 0 along an axis counts as 1e-9, which avoids dividing by zero.
    const auto share = [](float a) { return 1 / (std::abs(a) < 1e-9f ? 1e-9f : a); };
    const Spot3 turned = {share(way.x), share(way.y), share(way.z)};
    // How far along the ray a box begins, 0 from within it, -1 when it is missed or begins beyond
    // `far`. A box from 2 to 5 straight ahead gives 2, but -1 once `far` is 1. As `far` shrinks,
    // more boxes drop out.
    const auto enters = [&](const Box& box) {
        const float ax = (box.low.x - from.x) * turned.x, bx = (box.high.x - from.x) * turned.x;
        const float ay = (box.low.y - from.y) * turned.y, by = (box.high.y - from.y) * turned.y;
        const float az = (box.low.z - from.z) * turned.z, bz = (box.high.z - from.z) * turned.z;
        const float near = std::max({std::min(ax, bx), std::min(ay, by), std::min(az, bz), 0.0f});
        return near <= std::min({std::max(ax, bx), std::max(ay, by), std::max(az, bz), far}) ? near : -1;
    };
    // Each level takes one box off and puts at most two on, so the list grows by one per level and
    // can't overflow.
    uint32_t waiting[2 * DEEPEST + 4];
    int count = 0;
    if (enters(_boxes[0]) >= 0)
        waiting[count++] = 0;
    while (count > 0) {
        const Box& box = _boxes[waiting[--count]];
        if (box.count == 0) {
            const float left = enters(_boxes[box.first]), right = enters(_boxes[box.first + 1]);
            // The last one put on is taken off first, so the nearer box goes on last. At equal
            // distance that is the left one.
            const bool right_first = right >= 0 && (left < 0 || right < left);
            // The nearer one is looked into first.
            if (left >= 0 && right_first)
                waiting[count++] = box.first;
            if (right >= 0)
                waiting[count++] = box.first + 1;
            if (left >= 0 && !right_first)
                waiting[count++] = box.first;
            continue;
        }
        for (size_t i = box.first; i < box.first + box.count; i++) {
            const Triangle& own = _triangles[i];
            const Spot3 p = cross(way, own.other_side);
            const float size = own.side.dot(p);
            // The ray runs along the triangle's plane, or the triangle has no area. The sign
            // doesn't matter, so both faces are met.
            if (std::abs(size) < 1e-12f)
                continue;
            const float by = 1 / size;
            const Spot3 t = from - own.corner;
            const float u = t.dot(p) * by;
            if (u < 0 || u > 1)
                continue;
            const Spot3 q = cross(t, own.side);
            // `u` and `v` are the shares of the two sides at the meeting point, `away` the
            // distance in lengths of `way`. Inside means neither is negative and their sum is at
            // most 1.
            const float v = way.dot(q) * by, away = own.other_side.dot(q) * by;
            if (v < 0 || u + v > 1 || away <= 0 || away >= far)
                continue;
            if (found(away, own.number))
                return;
        }
    }
}

bool Rays::blocked(Spot3 from, Spot3 way, float far) const {
    bool is_blocked = false;
    // Returns true to end the walk: any triangle before `far` will do.
    _walk(from, way, far, [&](float, uint32_t) { return is_blocked = true; });
    return is_blocked;
}

bool Rays::meets(Spot3 from, Spot3 way, float far, Hit& hit) const {
    bool has_met = false;
    _walk(from, way, far, [&](float away, uint32_t number) {
        hit = {away, number};
        // Shrinks the limit in `_walk` as well, so every later hit is nearer and the last one is
        // the nearest. When nothing is met, `hit` stays untouched.
        far = away;
        has_met = true;
        return false;
    });
    return has_met;
}
