// on_card.h
// What stands behind a `Mesh`, and how it lies ready to be drawn.
#pragma once
#include <memory>
#include <vector>

#include "Platform/Space/cutting.h"
#include "Platform/Space/kind.h"

namespace space_parts {

// A mesh cut for the kinds that its finishes had at that time.
struct ReadyMesh {
    std::vector<Kind> kinds = {};
    // Of each part.
    std::vector<int> groups = {};
    CutMesh cut = {};
    // Small meshes have none: they are put together anew in every frame.
    unsigned layout = 0;
    unsigned corners = 0;

    ReadyMesh() = default;
    void to_card();
    ~ReadyMesh();
    ReadyMesh(const ReadyMesh&) = delete;
    ReadyMesh& operator=(const ReadyMesh&) = delete;
};

}

struct Mesh::State {
    std::vector<Part> parts = {};
    std::string name = {};
    Box3 box = {};
    size_t triangles = 0;

    // As its own finishes have it, and in one finish for all.
    mutable std::unique_ptr<space_parts::ReadyMesh> ready = {};
    mutable std::unique_ptr<space_parts::ReadyMesh> ready_in_one = {};
};
