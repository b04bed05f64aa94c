// model.h
// Meshes in the world: one standing somewhere, or thousands of copies.
#pragma once
#include <array>
#include <vector>

#include "Platform/Space/crowd.h"
#include "Platform/Space/mesh.h"

// Large meshes are cut into chunks of which only those in view are drawn: one mesh for a whole street is right.
class Model : public Thing {
public:
    Mesh mesh;
    // In place of all finishes of the mesh.
    Finish finish;

    Model() = default;
    explicit Model(Mesh shown, Point3 at = {}) : Thing(at), mesh(std::move(shown)) {}

protected:
    void show(space_parts::Scene& scene, const Transform3& to_world) override;
};

// Grass, trees, bushes, marks: many copies of one small mesh.
class Copies : public Thing {
public:
    // Four reals for the shader, as `copy`.
    using Reals = std::array<float, 4>;

    Mesh mesh;
    // Shows that many of the first ones; all by default.
    size_t shown = SIZE_MAX;
    // Each is shown only between these distances from the camera; 0 for any. What changes its form on the way takes one
    // mesh for near by and another for afar.
    double nearest = 0, farthest = 0;

    Copies() = default;
    explicit Copies(Mesh copied) : mesh(std::move(copied)) {}

    const std::vector<Transform3>& places() const { return _places; }
    const std::vector<Reals>& reals() const { return _reals; }
    // Relative to this thing. Reals may be left out.
    void set(std::vector<Transform3> places, std::vector<Reals> reals = {});
    // One of them anew.
    void set(size_t index, const Transform3& place, const Reals& reals = {});

protected:
    void show(space_parts::Scene& scene, const Transform3& to_world) override;

private:
    std::vector<Transform3> _places;
    std::vector<Reals> _reals;
    space_parts::Crowd _crowd;
    bool _crowd_is_old = false;
};
