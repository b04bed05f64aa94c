// cutting.h
// A mesh as it goes to the graphics card: cut into chunks, and these into pieces, of which only those go there that are
// in view, look toward the camera and are thicker than half a pixel.
#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "Platform/Space/eye.h"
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

// Triangles that hang together: a picket, a crate, the walls of a house, or what a chunk has of the ground.
struct Piece {
    Block block = {};
    // In metres, seen from any way.
    float thickness = 0;
    uint32_t first = 0;
    // Where its triangles end that may be seen from anywhere; then those that look to +x, -x, +y, -y, +z and -z. Small
    // closed bodies have only such: nobody sees them from behind.
    std::array<uint32_t, 7> ends = {};
    // How thick these sides are, in 255ths of all.
    std::array<uint8_t, 6> sides = {};
};

struct Chunk {
    // What the caller gave for its parts.
    int group = 0;
    // Whether it holds small bodies alone, or none.
    bool small = false;
    Block block = {};
    // The thickest come first.
    uint32_t first_piece = 0;
    uint32_t pieces = 0;
    uint32_t first_corner = 0;
    uint32_t corners = 0;
    uint32_t first_wall = 0;
    uint32_t walls = 0;
};

struct CutMesh {
    std::vector<Corner> corners = {};
    // Three for each triangle.
    std::vector<uint32_t> indices = {};
    std::vector<Piece> pieces = {};
    std::vector<Chunk> chunks = {};
    // Triangles so large that they hide others.
    std::vector<std::array<Triple, 3>> walls = {};
};

// Parts of one group share chunks. Without `in_cells` there is one chunk for each group.
CutMesh cut(const std::vector<Mesh::Part>& parts, std::span<const int> groups, bool in_cells);

std::array<int8_t, 4> packed_normal(Point3 normal);

}
