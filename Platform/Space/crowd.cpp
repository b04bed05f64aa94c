#include "Platform/Space/crowd.h"

#include <algorithm>
#include <cmath>
#include <tuple>

using namespace space_parts;

Crowd::Crowd(const std::vector<Transform3>& places) {
    // Metres.
    constexpr float SQUARE = 48;
    members.reserve(places.size());
    for (const Transform3& place : places) {
        const Frame frame(place);
        const float scale = frame.scale();
        members.push_back({frame.origin, scale, static_cast<uint32_t>(members.size())});
        even &= std::min({frame.x.length(), frame.y.length(), frame.z.length()}) > 0.999f * scale;
    }
    const auto square = [](const Member& member) {
        return std::pair(std::floor(member.place.z / SQUARE), std::floor(member.place.x / SQUARE));
    };
    std::stable_sort(members.begin(), members.end(),
                     [&](const Member& a, const Member& b) { return square(a) < square(b); });
    for (size_t first = 0, last = 0; first < members.size(); first = last) {
        Box3 around;
        float largest = 0;
        for (last = first; last < members.size() && square(members[last]) == square(members[first]); last++) {
            const Triple& place = members[last].place;
            around.take_in({place.x, place.y, place.z});
            largest = std::max(largest, members[last].scale);
        }
        squares.push_back({Block(around), largest, static_cast<uint32_t>(first), static_cast<uint32_t>(last - first)});
    }
}
