// scene.h
// One frame of a 3D world: goes through its things, picks what is seen, and sorts it into as few calls as can be.
#pragma once
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "Platform/Space/environment.h"
#include "Platform/Space/eye.h"
#include "Platform/Space/lights.h"
#include "Platform/Space/model.h"
#include "Platform/Space/on_card.h"
#include "Platform/Space/screen.h"

class Sprite;

namespace space_parts {

struct Lamp {
    Triple place, colour;
    float range = 1;
    float fading = 0;
    // Of a cone: its way, and the cosine at its edge.
    Triple way;
    float edge = -2;

    bool is_cone() const { return edge > -1; }
};

// Of the strongest lamps at some place.
struct LampList {
    std::array<int16_t, MOST_LAMPS> lamps = {};
    int count = 0;
    bool cones = false;

    bool operator==(const LampList&) const = default;
};

// What the shader reads about a finish: four times four reals.
struct Row {
    std::array<float, 4> tint = {1, 1, 1, 1};
    // Layers of the picture and of the glow.
    std::array<float, 4> layers = {};
    std::array<float, 4> glow = {};
    // The part of the texture that shows the picture: left, top, width, height.
    std::array<float, 4> part = {0, 0, 1, 1};
};

// One call.
struct Batch {
    Kind kind = {};
    // Null for corners that were put together for this frame.
    const ReadyMesh* mesh = nullptr;
    // Of `frames`.
    int place = 0;
    int first_row = 0;
    int row_step = 1;
    // Of `lamp_lists`; -1 for none.
    int lamps = -1;
    float distance = 0;
    std::vector<uint32_t> indices = {};

    bool joins(const Batch& o) const {
        return mesh == o.mesh && lamps == o.lamps && place == o.place && first_row == o.first_row &&
               row_step == o.row_step && kind == o.kind;
    }
};

class Scene {
public:
    void begin(const Eye& eye, const Environment& environment);
    // All that is seen, from there down.
    void collect(const Node& node, const Transform3& to_world);
    // Everything is in: sorts it.
    void finish();

    // For things to show themselves.
    const Eye& eye() const { return _eye; }
    void add_lamp(const Lamp& lamp) { _lamps.push_back(lamp); }
    void add_sun(const Sun& sun, const Transform3& to_world);
    void add(const Mesh& mesh, const Finish& in_one, const Transform3& to_world);
    void add(const Copies& copies, std::span<const Copied> all, const Transform3& to_world);
    void add(const Sprite& sprite, const Transform3& to_world) { _sprites.emplace_back(&sprite, Frame(to_world)); }
    // Corners of the maker's own, in the world: white, blended or added.
    struct Sheet {
        bool added = false;
        bool fogged = true;
        bool lines = false;
        int priority = 0;
        Triple middle = {};
    };
    void add(const Sheet& sheet, std::span<const Corner> corners);
    // A flat picture: its middle, and the ways to its right and upper edge.
    struct Quad {
        Triple middle, right, up;
        uint32_t colour = 0xffffffff;
    };
    void add(const Finish& finish, std::span<const Quad> quads);

    // For the renderer.
    const Environment& environment() const { return *_environment; }
    const Triple& sun() const { return _sun; }
    const Triple& to_sun() const { return _to_sun; }
    const std::vector<Lamp>& lamps() const { return _lamps; }
    const std::vector<LampList>& lamp_lists() const { return _lamp_lists; }
    const std::vector<Row>& rows() const { return _rows; }
    const std::vector<Frame>& frames() const { return _frames; }
    const std::vector<Corner>& corners() const { return _corners; }
    // As many as corners, or none.
    const std::vector<Copies::Reals>& reals() const { return _reals; }
    // From near to far; and what the rest shines through, from far to near.
    std::span<const Batch> solid() const { return {_solid.data(), _solid_count}; }
    std::span<const Batch> veils() const { return {_veils.data(), _veil_count}; }
    const Finish* own_shader(const void* identity) const;

private:
    struct Shown {
        const Mesh::State* mesh;
        Finish in_one;
        Transform3 to_world;
    };
    struct Growth {
        const Copies* copies;
        std::span<const Copied> all;
        Frame frame;
    };
    struct Near {
        float distance;
        const ReadyMesh* mesh;
        const Chunk* chunk;
        Block block;
        int place;
        int first_row;
        int row_step;
        float scale;
        // The camera, as the mesh sees it.
        Triple eye;
        bool turns;
    };

    Finish::State& _known(const Finish& finish);
    const ReadyMesh& _ready(const Mesh::State& mesh, const Finish& in_one);
    void _pick(const Shown& shown);
    void _pick(const Growth& growth);
    void _find_near(std::span<const Copied> all, const Frame& outer, float reach);
    void _add_chunk(const Near& near);
    void _put(const Near& near, const Frame& frame, const Copies::Reals* reals, Batch& batch);
    int _lamps_at(const Block& block, const Kind& kind);
    // Where more of that kind goes.
    Batch& _batch(const Batch& like);
    void _choose(const Near& near);
    void _put_up_screen();
    void _pick(const Sprite& sprite, Frame frame);

    Eye _eye;
    const Environment* _environment = nullptr;
    Triple _sun, _to_sun;
    std::vector<Lamp> _lamps;
    std::vector<LampList> _lamp_lists;
    std::vector<Row> _rows;
    std::vector<Frame> _frames;
    std::vector<Corner> _corners;
    std::vector<Copies::Reals> _reals;
    std::vector<Shown> _shown;
    std::vector<Growth> _growths;
    // Depth and number of the copies that are looked at.
    std::vector<std::pair<float, uint32_t>> _grown;
    std::vector<std::pair<const Sprite*, Frame>> _sprites;
    Screen _screen;
    std::vector<Near> _near;
    // Of the chunk that is looked at: ranges of triangles.
    std::vector<std::pair<uint32_t, uint32_t>> _chosen;
    std::vector<Finish> _own_shaders;
    // Kept from frame to frame, with the room that they took.
    std::vector<Batch> _solid, _veils;
    size_t _solid_count = 0, _veil_count = 0;
    uint64_t _frame = 0;
};

}
