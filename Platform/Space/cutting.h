// cutting.h
// A mesh as it goes to the graphics card: cut into chunks, of which those in view are drawn, and in each of them the
// thickest parts first, so that a far chunk can leave out what is thinner than its pixels.
#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "Platform/Space/mesh.h"

namespace space_parts {

// A corner as the shader reads it.
struct Corner {
    float x = 0, y = 0, z = 0;
    std::array<int8_t, 4> normal = {};
    float u = 0, v = 0;
    uint32_t colour = 0xffffffff;
    // Of the table of finishes; in a cut mesh, the number of its part.
    uint32_t row = 0;

    bool operator==(const Corner&) const = default;
};

std::array<int8_t, 4> packed_normal(Point3 normal);

struct Chunk {
    // What the caller gave for its parts.
    int group = 0;
    // Middle, and half of the size.
    std::array<float, 3> middle = {};
    std::array<float, 3> half = {};
    // In triangles.
    uint32_t first = 0;
    uint32_t count = 0;
    uint32_t first_corner = 0;
    uint32_t corners = 0;
};

struct CutMesh {
    std::vector<Corner> corners = {};
    // Three each.
    std::vector<uint32_t> indices = {};
    // Of every triangle, in metres; falls within each chunk.
    std::vector<float> thickness = {};
    std::vector<Chunk> chunks = {};

    // How many triangles of a chunk are at least that thick.
    uint32_t thicker(const Chunk& chunk, float metres) const;
};

// Parts of one group share chunks. Without `in_cells` there is one chunk for each group.
CutMesh cut(const std::vector<Mesh::Part>& parts, std::span<const int> groups, bool in_cells);

}
