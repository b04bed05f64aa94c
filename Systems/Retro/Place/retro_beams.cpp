/*
 * Gathers thin bars by finish and shows them as copies of one five-sided cylinder per finish.
 * Calls of add() fill the groups; finish() hands them over and empties them, so that the next
 * batch starts anew.
 */
#include "Systems/Retro/Place/retro_beams.h"

#include <algorithm>

void RetroBeams::add(Point3 from, Point3 to, double radius, const Finish& finish) {
    auto group = std::ranges::find(_groups, finish, &Group::finish);
    if (group == _groups.end())
        group = _groups.insert(group, {finish});
    const Point3 way = to - from, up = way.direction();
    // A nearly upright bar, steeper than 0.9, takes the x axis as helper: crossed with y it would
    // give a side close to zero.
    const Point3 side = (std::abs(up.y) > 0.9 ? Point3{1, 0, 0} : Point3{0, 1, 0}).cross(up).direction();
    group->places.push_back({side * radius, way, side.cross(up) * radius, (from + to) / 2});
}

void RetroBeams::finish(Thing& parent) {
    static const Mesh bar =
        shapes::cylinder({.bottom = 1, .top = 1, .height = 1, .sides = 5, .lower_end = false, .upper_end = false});
    for (Group& group : _groups)
        parent.add<Copies>(bar.with(group.finish))->set(std::move(group.places));
    _groups.clear();
}
