// drawing.h
// What the canvas has collected: corners, triangles, and the batches in which they go to the graphics card.
#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Platform/Canvas/material.h"
#include "Platform/Core/colour.h"
#include "Platform/Core/plane.h"
#include "Platform/Picture/source.h"

namespace canvas_parts {

// One corner as the shader reads it. Factors are stored in 4096ths, so that they may exceed 1.
struct Vertex {
    enum Flag : uint16_t { HARD = 1, ADDED = 2, MULTIPLIED = 4 };

    // In pixels of the surface, and of the texture.
    float x = 0, y = 0;
    float u = 0, v = 0;
    std::array<uint16_t, 4> tint = {};
    // What may be read of the texture and drawn of the surface: left, top, right, bottom.
    std::array<uint16_t, 4> part = {};
    std::array<int16_t, 4> clip = {};
    uint16_t page = 0;
    uint16_t flags = 0;
    // Of the picture before it is tinted, and of the result.
    uint16_t saturation = 4096;
    uint16_t final_saturation = 4096;
};

std::array<uint16_t, 4> packed(const Colour& factor);
uint16_t packed(float factor);

// What must be alike for corners to be drawn in one call.
struct Paint {
    // A large picture; else the shared pages.
    std::shared_ptr<Picture::Source> own = nullptr;
    bool with_smaller = false;
    bool multiplies = false;
    bool smooth = false;
    // Stands there instead of what was drawn before.
    bool replaces = false;
    // Place in the drawing's list; -1 for none.
    int material = -1;
    // Reads what was drawn beneath it, in this area of the surface.
    Area beneath = {};

    bool operator==(const Paint&) const = default;
};

// What one step of the drawing added.
struct Piece {
    Paint paint;
    size_t first = 0;
    size_t count = 0;
};

struct Collected {
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Piece> pieces;
    std::vector<Material> materials;
    // Pictures and pages that a recording keeps from being given to others.
    std::vector<std::shared_ptr<const void>> held;

    void clear();
    // Closes the last piece: everything is in.
    void close();
    // Everything added from now on is drawn so.
    void start(const Paint& paint);
    // The place of a material that is the same as the last one, or a new one.
    int add_material(const Material& material);
    uint32_t add(const Vertex& vertex) {
        vertices.push_back(vertex);
        return static_cast<uint32_t>(vertices.size() - 1);
    }
    void triangle(uint32_t a, uint32_t b, uint32_t c) { indices.insert(indices.end(), {a, b, c}); }
    void quad(uint32_t a, uint32_t b, uint32_t c, uint32_t d) { indices.insert(indices.end(), {a, b, c, a, c, d}); }
    void hold(std::shared_ptr<const void> thing);
};

// One call to the graphics card.
struct Batch {
    Paint paint;
    size_t first = 0;
    size_t count = 0;
    // Whether anything in it is drawn greyer, or more colourful.
    bool saturates = false;
};

// The pieces in as few batches as can be. A piece joins an earlier batch of the same paint when it overlaps nothing
// that was drawn in between, so that a page of alike cells takes a few calls, not a few for each cell.
struct Batches {
    std::vector<uint32_t> indices;
    std::vector<Batch> all;
};
Batches gather(const Collected& drawing);

}
