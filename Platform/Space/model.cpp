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
    _copied.clear();
    _copied.reserve(_places.size());
    for (const Transform3& place : _places) {
        const space_parts::Frame frame(place);
        _copied.push_back({frame, frame.scale()});
    }
}

void Copies::set(size_t index, const Transform3& place, const Reals& reals) {
    if (index >= _places.size())
        return;
    const space_parts::Frame frame(place);
    _places[index] = place;
    _copied[index] = {frame, frame.scale()};
    if (!_reals.empty())
        _reals[index] = reals;
}

void Copies::show(space_parts::Scene& scene, const Transform3& to_world) {
    scene.add(*this, {_copied.data(), std::min(shown, _copied.size())}, to_world);
}
