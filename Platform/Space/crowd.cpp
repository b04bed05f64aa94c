/*
 * Sorts copies into squares of ground 48 m wide, so that those of one square lie in a row in
 * `members` and a `Square` needs only a first index and a count. Each square, and the whole, also
 * gets a block around its places and the largest scale in it.
 */
#include "Platform/Space/crowd.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace space_parts;

Crowd::Crowd(const std::vector<Transform3>& places) {
    // Metres.
    constexpr float SQUARE = 48;
    // The square of each, row by row, and its number: sorted a hundred thousand take a frame as it is.
    std::vector<std::pair<int64_t, uint32_t>> order;
    order.reserve(places.size());
    for (const Transform3& place : places) {
        // Rounded down, not toward zero: z = -1 belongs to row -1, not to row 0 with z = 1.
        const auto row = static_cast<int64_t>(std::floor(place.origin.z / SQUARE));
        const auto column = static_cast<int64_t>(std::floor(place.origin.x / SQUARE));
        // Row and column in one number, so that sorting goes by row, then column, then the copy's
        // own number, which makes the order repeatable.
        order.emplace_back(row * (1 << 24) + column, static_cast<uint32_t>(order.size()));
    }
    std::sort(order.begin(), order.end());
    members.reserve(places.size());
    for (const auto& [square, number] : order) {
        const Frame frame(places[number]);
        const float scale = frame.scale();
        members.push_back({frame.origin, scale, number});
        // A thousandth of difference between the axes is let through as rounding.
        even &= std::min({frame.x.length(), frame.y.length(), frame.z.length()}) > 0.999f * scale;
    }
    Box3 everywhere;
    for (size_t first = 0, last = 0; first < members.size(); first = last) {
        Box3 around;
        float largest = 0;
        for (last = first; last < members.size() && order[last].first == order[first].first; last++) {
            const Triple& place = members[last].place;
            around.take_in({place.x, place.y, place.z});
            everywhere.take_in({place.x, place.y, place.z});
            largest = std::max(largest, members[last].scale);
        }
        squares.push_back({Block(around), largest, static_cast<uint32_t>(first), static_cast<uint32_t>(last - first)});
        whole.largest = std::max(whole.largest, largest);
    }
    whole.block = Block(everywhere);
    whole.count = static_cast<uint32_t>(members.size());
}
