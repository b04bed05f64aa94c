// ready_mesh.h
// What stands behind a `Mesh`, and how it lies ready to be drawn.
#pragma once
#include <memory>
#include <vector>

#include "Platform/Scene/work.h"
#include "Platform/Space/cutting.h"

namespace space_parts {

// Beside the frames: a large mesh takes several of them.
struct CuttingBeside : Labour {
    // Without their finishes, which belong to the frame's own thread.
    std::vector<Mesh::Part> parts = {};
    std::vector<int> groups = {};
    CutMesh result = {};

    void perform() override { result = cut(parts, groups, true); }
};

struct ReadyMesh {
    // While it isn't cut yet.
    std::shared_ptr<CuttingBeside> cutting = nullptr;
    // Of each part: those of one group can be drawn in one call.
    std::vector<int> groups = {};
    CutMesh cut = {};
    // On the graphics card. Small meshes have none: they are put together anew in every frame.
    unsigned layout = 0;
    unsigned corners = 0;

    ReadyMesh() = default;
    ~ReadyMesh();
    ReadyMesh(const ReadyMesh&) = delete;
    ReadyMesh& operator=(const ReadyMesh&) = delete;
    void to_card();
};

}

struct Mesh::State {
    std::vector<Part> parts = {};
    std::string name = {};
    Box3 box = {};
    size_t triangles = 0;

    // As its own finishes group it, and in one finish for all.
    mutable std::unique_ptr<space_parts::ReadyMesh> ready = {};
    mutable std::unique_ptr<space_parts::ReadyMesh> ready_in_one = {};
};
