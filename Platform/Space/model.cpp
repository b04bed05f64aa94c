#include "Platform/Space/model.h"

#include <algorithm>

#include "Platform/Space/scene.h"

void Model::show(space_parts::Scene& scene, const Transform3& to_world) {
    scene.add(mesh, finish, to_world);
}

void Copies::set(std::vector<Transform3> places, std::vector<Reals> reals) {
    _places = std::move(places);
    _reals = std::move(reals);
    if (!_reals.empty())
        _reals.resize(_places.size());
    // Not at the first drawing: a wood takes a frame's time.
    _crowd = space_parts::Crowd(_places);
    _crowd_is_old = false;
}

void Copies::set(size_t index, const Transform3& place, const Reals& reals) {
    if (index >= _places.size())
        return;
    _places[index] = place;
    if (!_reals.empty())
        _reals[index] = reals;
    _crowd_is_old = true;
}

void Copies::show(space_parts::Scene& scene, const Transform3& to_world) {
    if (std::exchange(_crowd_is_old, false))
        _crowd = space_parts::Crowd(_places);
    if (!_places.empty())
        scene.add(*this, _crowd, to_world);
}
