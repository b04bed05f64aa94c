// mesh.h
// Triangles, sorted by their finish. A mesh never changes; copies share it.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/space.h"
#include "Platform/Space/finish.h"

// 8 bits each, red lowest.
uint32_t packed(const Colour& colour);

struct Vertex3 {
    float x = 0, y = 0, z = 0;
    // The way that the surface looks; none for leaves, which look up and at the camera.
    float nx = 0, ny = 0, nz = 1;
    // In the picture: (0, 0) upper left, (1, 1) lower right, repeated beyond.
    float u = 0, v = 0;
    // Factor of the picture, or three numbers from 0 to 1 for the shader.
    uint32_t colour = 0xffffffff;

    Vertex3() = default;
    Vertex3(Point3 place, Point3 normal, Point spot, const Colour& colour = {});
    bool operator==(const Vertex3&) const = default;
    Point3 place() const { return {x, y, z}; }
    Point3 normal() const { return {nx, ny, nz}; }
    Point spot() const { return {u, v}; }
};

class Mesh {
public:
    struct Part {
        Finish finish = {};
        // Three each, clockwise seen from the front.
        std::vector<Vertex3> triangles = {};
    };

    // Without triangles.
    Mesh() = default;
    explicit Mesh(std::vector<Part> parts, std::string name = {});
    // A model file (OBJ) by packaged path, without finish; empty for a missing one. Not kept: every call reads it.
    static Mesh load(std::string_view path);

    bool empty() const { return parts().empty(); }
    const std::vector<Part>& parts() const;
    const std::string& name() const;
    const Box3& box() const;
    size_t triangles() const;
    // The same triangles, all of one finish.
    Mesh with(const Finish& finish) const;
    // Whether they are the same one.
    bool operator==(const Mesh&) const = default;

    struct State;
    const std::shared_ptr<const State>& state() const { return _state; }

private:
    std::shared_ptr<const State> _state;
};

// Simple bodies, without finish: `shapes::box({1, 1, 1}).with(wood)`.
namespace shapes {

// Upright, its front toward +z. `middle` is the place of its own that stands at the origin: (0.5, 1) is its lower edge.
Mesh quad(Size size, Point middle = {0.5, 0.5});
// Flat on the ground, looking up; one picture every `tile` metres, or one over all of it.
Mesh plane(Size size, double tile = 0);
// Around the origin.
Mesh box(Point3 size);
struct Cylinder {
    double bottom = 0.5;
    double top = 0.5;
    double height = 1;
    int sides = 12;
    bool lower_end = true;
    bool upper_end = true;
};
// Around the origin.
Mesh cylinder(const Cylinder& cylinder);
Mesh sphere(double radius, int sides = 16, int rings = 8);

}
