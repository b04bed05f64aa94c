// scene.h
// One frame of a 3D world: goes through its things, picks what is seen, and sorts it into as few calls as can be.
#pragma once
#include <memory>
#include <span>
#include <vector>

#include "Platform/Picture/pages.h"
#include "Platform/Space/environment.h"
#include "Platform/Space/eye.h"
#include "Platform/Space/kind.h"
#include "Platform/Space/lights.h"
#include "Platform/Space/model.h"
#include "Platform/Space/ready_mesh.h"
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
    // How much of its light comes to the nearest spot there.
    float share_at(const Block& block) const;
};

// The strongest lamps at some places that are drawn together, in their own order.
struct LampList {
    std::array<int16_t, MOST_LAMPS> lamps = {};
    int count = 0;
    bool cones = false;
    // About how many it lights one by one.
    float pixels = 0;
};

// What the shader reads about a finish: four times four reals.
struct Row {
    std::array<float, 4> tint = {1, 1, 1, 1};
    // Layers of the picture and of the glow, and how often the picture is repeated.
    std::array<float, 4> layers = {0, 0, 1, 1};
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
    int frame = 0;
    int first_row = 0;
    int row_step = 1;
    // Of `lamp_lists`; -1 for none.
    int lamps = -1;
    float distance = 0;
    std::vector<uint32_t> indices = {};

    bool joins(const Batch& o) const {
        return mesh == o.mesh && lamps == o.lamps && frame == o.frame && first_row == o.first_row && kind == o.kind;
    }
};

class Scene {
public:
    void begin(const Eye& eye, const Environment& environment);
    // All that is seen, from there down.
    void collect(const Node& node, const Transform3& to_world);
    // Everything is in: picks and sorts it.
    void finish();
    // Instead of `finish`, for loading screens: makes meshes ready until that time, then hands over a speck of a
    // surface of which none was drawn before. False when all that is there can be drawn at once.
    bool finish_sample(double until);
    // How much of that is done, 0 to 1.
    double sampled() const { return _sampled; }
    // Nothing is left to do in this frame, but something goes on beside it.
    bool waits() const { return _waits; }
    // Too small to be seen, but drawn in that way.
    void add_speck(const Kind& kind);
    // Something has to be drawn for the first time.
    bool has_trial() const { return _has_trial; }
    void add_own_shader(const Finish& finish) { _own_shaders.push_back(finish); }

    // For things to show themselves. What they hand over must last until `finish`.
    const Eye& eye() const { return _eye; }
    void add_lamp(const Lamp& lamp);
    void add_sun(const Sun& sun, const Transform3& to_world);
    void add(const Mesh& mesh, const Finish& in_one, const Transform3& to_world);
    void add(const Copies& copies, const Crowd& crowd, const Transform3& to_world);
    void add(const Sprite& sprite, const Transform3& to_world) { _sprites.emplace_back(&sprite, Frame(to_world)); }
    // Corners of the maker's own, in the world: coloured areas or lines, blended or added.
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
        const Crowd* crowd;
        Frame frame;
    };
    // A mesh in its place.
    struct Standing {
        const ReadyMesh* mesh = nullptr;
        // Of `_kinds`: one for each group of the mesh.
        size_t first_kind = 0;
        int frame = 0;
        int first_row = 0;
        int row_step = 0;
        float scale = 1;
        // The camera, as the mesh sees it.
        Triple eye = {};
        bool turns = false;
        // Copies may be pictures that cross each other.
        bool crosses = false;
    };
    struct Near {
        float distance = 0;
        uint32_t standing = 0;
        const Chunk* chunk = nullptr;
        Block block = {};
    };

    // scene.cpp
    Finish::State& _known(const Finish& finish);
    bool _in_soft_light(const Block& block) const;
    int _lamps_at(const Block& block, const Kind& kind);
    int _joined(const LampList& list);
    // Where more of that kind goes.
    Batch& _batch(const Batch& like);
    void _join_veils();

    // scene_meshes.cpp
    // While loading, large meshes are cut beside the frame: until then there is none.
    Standing _stand(const Mesh::State& mesh, const Finish& in_one, bool loading = false);
    const Kind& _kind(const Standing& standing, const Chunk& chunk) const {
        return _kinds[standing.first_kind + static_cast<size_t>(chunk.group)];
    }
    void _pick(const Shown& shown);
    void _put_up_screen();
    void _add(const Near& near);
    void _choose(const Standing& standing, const Chunk& chunk, float distance, bool looks_behind);
    void _put(const Standing& standing, const Chunk& chunk, const Frame& frame, const Copies::Reals* reals,
              Batch& batch);
    bool _sample(const Standing& standing, bool are_copies);
    bool _sample(const Kind& kind);
    void _pick(const Growth& growth);
    bool _may_see(const Growth& growth, const Crowd::Square& square, float reach) const;
    void _find_near(const Growth& growth, float reach, float thickness);

    // scene_flat.cpp
    void _pick(const Sprite& sprite, Frame frame);
    void _bring(const Sprite& sprite);
    // True while some are left.
    bool _bring_sprites(double until);
    bool _sample_flat();
    // Corners clockwise from the upper left.
    void _add_tile(const Batch& like, const Pages::Spot& spot, const Colour& tint, const std::array<Triple, 4>& corners,
                   const std::array<int8_t, 4>& normal);

    Eye _eye;
    const Environment* _environment = nullptr;
    uint64_t _number = 0;

    // What was handed over.
    Triple _sun, _to_sun;
    std::vector<Lamp> _lamps;
    std::vector<Shown> _shown;
    std::vector<Growth> _growths;
    std::vector<std::pair<const Sprite*, Frame>> _sprites;

    // On the way.
    std::vector<Kind> _kinds;
    std::vector<Standing> _standing;
    std::vector<Near> _near;
    Screen _screen;
    // Ranges of triangles, of the chunk that is looked at.
    std::vector<std::pair<uint32_t, uint32_t>> _chosen;
    // Depth and number of the copies that are looked at.
    std::vector<std::pair<float, uint32_t>> _grown;

    // For the renderer.
    std::vector<LampList> _lamp_lists;
    std::vector<Row> _rows;
    std::vector<Frame> _frames;
    std::vector<Corner> _corners;
    std::vector<Copies::Reals> _reals;
    std::vector<Finish> _own_shaders;
    // Kept from frame to frame, with the room that they took.
    std::vector<Batch> _solid, _veils;
    size_t _solid_count = 0, _veil_count = 0;
    double _sampled = 0;
    bool _waits = false;
    bool _has_trial = false;
    size_t _last = 0;
};

}
