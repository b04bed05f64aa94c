#include "Platform/Space/scene.h"

#include <algorithm>
#include <cmath>

#include "Platform/Picture/source.h"
#include "Platform/Space/finish_state.h"
#include "Platform/Space/skins.h"
#include "Platform/Space/sprite.h"

using namespace space_parts;

namespace {

// Meshes up to that many triangles are put together anew in every frame: that is cheaper than a call for each.
constexpr size_t SMALL = 400;
// As many rows as a texture may have anywhere.
constexpr size_t MOST_ROWS = 2048;

std::array<float, 4> factors(const Colour& c) {
    return {c.r, c.g, c.b, c.a};
}

Kind kind_of(const FinishLook& look, int texture) {
    Kind kind;
    kind.shading.lit = look.lit;
    kind.shading.fogged = look.fogged;
    kind.shading.cut = look.cover == Cover::cut;
    // One that doesn't glow yet may do so later: sorting a large mesh anew takes time.
    kind.shading.glows = look.glow_energy > 0 || look.glow_picture || !(look.glow == Colour());
    kind.shading.own = !look.shader.empty();
    kind.texture = texture;
    kind.cover = look.cover;
    kind.both_sides = look.both_sides;
    kind.over_all = look.over_all;
    kind.priority = look.priority;
    return kind;
}

bool is_plain(const Frame& f) {
    return f.x.x == 1 && f.y.y == 1 && f.z.z == 1 && f.x.y == 0 && f.x.z == 0 && f.y.x == 0 && f.y.z == 0 &&
           f.z.x == 0 && f.z.y == 0;
}

// How a thing stands that turns to the camera.
Frame turned(const Frame& frame, Facing facing, const Eye& eye) {
    const float across = frame.x.length(), down = frame.y.length(), deep = frame.z.length();
    if (facing == Facing::upright)
        return {eye.upright_right * across, {0, down, 0}, eye.upright_toward * deep, frame.origin};
    return {eye.right * across, eye.up * down, eye.forward * -deep, frame.origin};
}

Frame operator*(const Frame& outer, const Frame& inner) {
    return {outer.along(inner.x), outer.along(inner.y), outer.along(inner.z), outer(inner.origin)};
}

Block block_of(const Box3& box) {
    return {Triple(box.center()), Triple(box.size() / 2)};
}

}

void Scene::begin(const Eye& eye, const Environment& environment) {
    static uint64_t frames = 0;
    _frame = ++frames;
    _eye = eye;
    _environment = &environment;
    _sun = _to_sun = {};
    _lamps.clear();
    _lamp_lists.clear();
    _rows.clear();
    _frames.clear();
    _corners.clear();
    _reals.clear();
    _shown.clear();
    _growths.clear();
    _sprites.clear();
    _near.clear();
    _own_shaders.clear();
    _solid_count = _veil_count = 0;
}

void Scene::collect(const Node& node, const Transform3& to_world) {
    for (Node* child : node.children()) {
        if (!child->visible() || child->switched_off())
            continue;
        auto* thing = dynamic_cast<Thing*>(child);
        if (!thing) {
            collect(*child, to_world);
            continue;
        }
        const Transform3 own = to_world * thing->transform();
        if (thing->reach > 0 && (Triple(own.origin) - _eye.place).length() > thing->reach)
            continue;
        thing->show(*this, own);
        collect(*thing, own);
    }
}

void Scene::add_sun(const Sun& sun, const Transform3& to_world) {
    const auto energy = static_cast<float>(sun.energy);
    _sun = {sun.colour.r * energy, sun.colour.g * energy, sun.colour.b * energy};
    _to_sun = Triple(to_world.z.direction());
}

// What a finish is, found out once a frame.
Finish::State& Scene::_known(const Finish& finish) {
    static const Finish none({.tint = {1, 0, 1, 1}});
    Finish::State& state = finish ? *finish.state() : *none.state();
    if (state.frame == _frame)
        return state;
    state.frame = _frame;
    const FinishLook& look = state.look;
    const Skins::Spot picture = Skins::all().spot(look.picture);
    state.kind = kind_of(look, picture.texture);
    const Skins::Spot glow = Skins::all().spot(look.glow_picture);
    if (state.kind.shading.own) {
        state.kind.own = &state;
        _own_shaders.push_back(finish);
    }
    const auto energy = static_cast<float>(look.glow_energy);
    state.row = static_cast<int>(std::min(_rows.size(), MOST_ROWS - 1));
    _rows.push_back({factors(look.tint),
                     {static_cast<float>(picture.layer), static_cast<float>(glow.layer), 0, 0},
                     {look.glow.r * energy, look.glow.g * energy, look.glow.b * energy, 0}});
    return state;
}

const Finish* Scene::own_shader(const void* identity) const {
    for (const Finish& finish : _own_shaders)
        if (finish.state() == identity)
            return &finish;
    return nullptr;
}

// Meshes -------------------------------------------------------------------------------------------------------------

void Scene::add(const Mesh& mesh, const Finish& in_one, const Transform3& to_world) {
    if (mesh.state() && _eye.sees(block_of(mesh.box()).moved(Frame(to_world))))
        _shown.push_back({mesh.state().get(), in_one, to_world});
}

const ReadyMesh& Scene::_ready(const Mesh::State& mesh, const Finish& in_one) {
    std::vector<Kind> kinds;
    std::vector<int> groups;
    for (const Mesh::Part& part : mesh.parts) {
        const Kind& kind = _known(in_one ? in_one : part.finish).kind;
        const auto known = std::find(kinds.begin(), kinds.end(), kind);
        groups.push_back(static_cast<int>(known - kinds.begin()));
        if (known == kinds.end())
            kinds.push_back(kind);
    }
    std::unique_ptr<ReadyMesh>& ready = in_one ? mesh.ready_in_one : mesh.ready;
    if (!ready || ready->groups != groups) {
        ready = std::make_unique<ReadyMesh>();
        ready->groups = groups;
        ready->cut = cut(mesh.parts, groups, mesh.triangles > SMALL);
        if (mesh.triangles > SMALL)
            ready->to_card();
    }
    ready->kinds = std::move(kinds);
    return *ready;
}

void Scene::_pick(const Shown& shown) {
    const ReadyMesh& mesh = _ready(*shown.mesh, shown.in_one);
    const std::vector<Mesh::Part>& parts = shown.mesh->parts;
    const bool one_row = shown.in_one || parts.size() == 1;
    Near near{};
    near.mesh = &mesh;
    near.row_step = one_row ? 0 : 1;
    near.first_row = one_row ? _known(shown.in_one ? shown.in_one : parts[0].finish).row : 0;
    if (!one_row) {
        near.first_row = static_cast<int>(std::min(_rows.size(), MOST_ROWS - parts.size()));
        for (const Mesh::Part& part : parts)
            _rows.push_back(Row(_rows[static_cast<size_t>(_known(part.finish).row)]));
    }
    const Facing facing = (shown.in_one ? shown.in_one : parts[0].finish).look().facing;
    Frame frame(shown.to_world);
    if (facing != Facing::fixed)
        frame = turned(frame, facing, _eye);
    near.scale = frame.scale();
    near.place = static_cast<int>(_frames.size());
    if (!_frames.empty() && mesh.layout && is_plain(frame) && is_plain(_frames[0]) && frame.origin.length() == 0)
        near.place = 0;
    else
        _frames.push_back(frame);
    near.eye = Triple(shown.to_world.undone()(Point3{_eye.place.x, _eye.place.y, _eye.place.z}));
    near.turns = facing != Facing::fixed;
    for (const Chunk& chunk : mesh.cut.chunks) {
        near.chunk = &chunk;
        near.block = chunk.block.moved(frame);
        near.distance = near.block.distance(_eye.place);
        if (_eye.sees(near.block))
            _near.push_back(near);
    }
}

void Scene::_put_up_screen() {
    // Metres, and triangles: beyond that little is gained.
    constexpr float FARTHEST = 80;
    constexpr uint32_t MOST = 2000;
    uint32_t count = 0;
    _screen.begin(_eye);
    for (const Near& near : _near) {
        if (near.distance > FARTHEST || count > MOST)
            break;
        const Kind& kind = near.mesh->kinds[static_cast<size_t>(near.chunk->group)];
        if (kind.cover != Cover::whole || kind.own || kind.over_all || near.turns)
            continue;
        const Frame& frame = _frames[static_cast<size_t>(near.place)];
        for (uint32_t i = 0; i < near.chunk->walls; i++) {
            const auto& [a, b, c] = near.mesh->cut.walls[near.chunk->first_wall + i];
            const Triple toward = (c - a).cross(b - a);
            if (kind.both_sides || toward.dot(near.eye - a) > 0)
                _screen.add({frame(a), frame(b), frame(c)});
        }
        count += near.chunk->walls;
    }
    _screen.finish();
}

// Which triangles of a chunk are worth drawing.
void Scene::_choose(const Near& near) {
    _chosen.clear();
    const float thin = _eye.half_pixel();
    const Piece* piece = &near.mesh->cut.pieces[near.chunk->first_piece];
    const float nearest = near.distance / near.scale;
    const Frame* frame = near.mesh->layout ? &_frames[static_cast<size_t>(near.place)] : nullptr;
    for (const Piece* end = piece + near.chunk->pieces; piece < end; piece++) {
        if (piece->thickness < nearest * thin)
            break;
        const Block& block = piece->block;
        const float least = near.turns ? nearest * thin : block.distance(near.eye) * thin;
        if (piece->thickness < least || (frame && _screen.hides(block.moved(*frame))))
            continue;
        const auto choose = [&](size_t side) {
            const uint32_t from = side == 0 ? 0 : piece->ends[side - 1], to = piece->ends[side];
            if (from == to)
                return;
            if (!_chosen.empty() && _chosen.back().second == piece->first + from)
                _chosen.back().second = piece->first + to;
            else
                _chosen.emplace_back(piece->first + from, piece->first + to);
        };
        choose(0);
        if (piece->ends[0] == piece->ends[6])
            continue;
        const auto is_thick = [&](size_t side) {
            return piece->thickness * static_cast<float>(piece->sides[side - 1]) >= least * 255;
        };
        const Triple way = near.eye - block.middle;
        const std::array<bool, 7> seen = {false, way.x > -block.half.x, way.x<block.half.x, way.y> - block.half.y,
                                          way.y<block.half.y, way.z> - block.half.z, way.z < block.half.z};
        for (size_t side = 1; side < 7; side++)
            if ((near.turns || seen[side]) && is_thick(side))
                choose(side);
    }
}

void Scene::_add_chunk(const Near& near) {
    const Kind& kind = near.mesh->kinds[static_cast<size_t>(near.chunk->group)];
    if (!kind.over_all && _screen.hides(near.block))
        return;
    _choose(near);
    if (_chosen.empty())
        return;
    Batch like;
    like.kind = kind;
    like.lamps = _lamps_at(near.block, kind);
    like.kind.shading.by_corner = near.chunk->small;
    like.distance = kind.veils() ? (near.block.middle - _eye.place).length() : near.distance;
    if (!near.mesh->layout)
        return _put(near, _frames[static_cast<size_t>(near.place)], nullptr, _batch(like));
    like.mesh = near.mesh;
    like.place = near.place;
    like.first_row = near.first_row;
    like.row_step = near.row_step;
    std::vector<uint32_t>& indices = _batch(like).indices;
    for (const auto& [first, last] : _chosen)
        indices.insert(indices.end(), &near.mesh->cut.indices[3 * first], &near.mesh->cut.indices[3 * (last - 1)] + 3);
}

void Scene::_put(const Near& near, const Frame& frame, const Copies::Reals* reals, Batch& batch) {
    const Chunk& chunk = *near.chunk;
    const CutMesh& cut = near.mesh->cut;
    const auto start = static_cast<uint32_t>(_corners.size());
    _corners.resize(start + chunk.corners);
    const Corner* from = &cut.corners[chunk.first_corner];
    Corner* to = &_corners[start];
    const bool lit = batch.kind.shading.lit || batch.kind.shading.own;
    const Triple across = frame.x * (1 / frame.x.dot(frame.x)), up = frame.y * (1 / frame.y.dot(frame.y)),
                 toward = frame.z * (1 / frame.z.dot(frame.z));
    for (uint32_t i = 0; i < chunk.corners; i++) {
        const Triple place = frame({from[i].x, from[i].y, from[i].z});
        to[i] = from[i];
        to[i].x = place.x;
        to[i].y = place.y;
        to[i].z = place.z;
        to[i].row = static_cast<uint32_t>(near.first_row) + from[i].row * static_cast<uint32_t>(near.row_step);
        if (lit) {
            const std::array<int8_t, 4>& n = from[i].normal;
            const Triple normal = across * n[0] + up * n[1] + toward * n[2];
            const float size = 127 / std::max(normal.length(), 1e-9f);
            to[i].normal = {static_cast<int8_t>(normal.x * size), static_cast<int8_t>(normal.y * size),
                            static_cast<int8_t>(normal.z * size), 0};
        }
    }
    if (reals) {
        _reals.resize(start);
        _reals.resize(_corners.size(), *reals);
    }
    for (const auto& [first, last] : _chosen)
        for (uint32_t i = 3 * first; i < 3 * last; i++)
            batch.indices.push_back(cut.indices[i] - chunk.first_corner + start);
}

void Scene::add(const Copies& copies, std::span<const Copied> all, const Transform3& to_world) {
    if (copies.mesh.state())
        _growths.push_back({&copies, all, Frame(to_world)});
}

void Scene::_pick(const Growth& growth) {
    const auto& [copies, all, outer] = growth;
    const Mesh::State* mesh = copies->mesh.state().get();
    const ReadyMesh& ready = _ready(*mesh, {});
    const Facing facing = mesh->parts[0].finish.look().facing;
    const float reach = static_cast<float>(
        std::max({mesh->box.least.length(), mesh->box.most.length(), mesh->box.size().length() / 2}));
    Near near{};
    near.mesh = &ready;
    near.row_step = mesh->parts.size() == 1 ? 0 : 1;
    near.first_row = _known(mesh->parts[0].finish).row;
    if (near.row_step) {
        near.first_row = static_cast<int>(std::min(_rows.size(), MOST_ROWS - mesh->parts.size()));
        for (const Mesh::Part& part : mesh->parts)
            _rows.push_back(Row(_rows[static_cast<size_t>(_known(part.finish).row)]));
    }
    // Copies are small: their sides aren't looked at one by one.
    near.turns = true;
    _find_near(all, outer, reach);
    for (const auto& [depth, i] : _grown) {
        near.scale = all[i].scale * outer.scale();
        const float size = near.scale * reach;
        near.block = {outer(all[i].frame.origin), {size, size, size}};
        if (depth > 5 && _screen.hides(near.block))
            continue;
        near.distance = std::max(depth - size, 0.0f);
        const Frame frame = facing == Facing::fixed ? outer * all[i].frame : turned(outer * all[i].frame, facing, _eye);
        for (const Chunk& chunk : ready.cut.chunks) {
            near.chunk = &chunk;
            Batch like;
            like.kind = ready.kinds[static_cast<size_t>(chunk.group)];
            like.lamps = _lamps_at(near.block, like.kind);
            like.kind.shading.by_corner = true;
            like.distance = depth;
            _choose(near);
            if (!_chosen.empty())
                _put(near, frame, copies->reals().empty() ? nullptr : &copies->reals()[i], _batch(like));
        }
    }
}

// Which copies are in the picture and large enough to be seen, from near to far. Most of thousands end here.
void Scene::_find_near(std::span<const Copied> all, const Frame& outer, float reach) {
    _grown.clear();
    const float scale = outer.scale() * reach;
    const float across = _eye.across, aside = std::sqrt(1 + across * across), thin = _eye.half_pixel();
    for (uint32_t i = 0; i < all.size(); i++) {
        const Triple way = outer(all[i].frame.origin) - _eye.place;
        const float size = all[i].scale * scale, depth = way.dot(_eye.forward);
        if (depth > _eye.near - size && depth < _eye.far && size > depth * thin &&
            std::abs(way.dot(_eye.right)) < depth * across + size * aside)
            _grown.emplace_back(depth, i);
    }
    std::sort(_grown.begin(), _grown.end());
}

// Lamps --------------------------------------------------------------------------------------------------------------

int Scene::_lamps_at(const Block& block, const Kind& kind) {
    if (!kind.shading.lit || _lamps.empty())
        return -1;
    struct Strong {
        float strength;
        int16_t lamp;
    };
    std::array<Strong, MOST_LAMPS + 1> strongest;
    int count = 0;
    for (size_t i = 0; i < _lamps.size(); i++) {
        const Lamp& lamp = _lamps[i];
        const float share = 1 - block.distance(lamp.place) / lamp.range;
        if (share <= 0)
            continue;
        const float strength = share * std::max({lamp.colour.x, lamp.colour.y, lamp.colour.z});
        int place = std::min(count, MOST_LAMPS);
        for (; place > 0 && strongest[static_cast<size_t>(place) - 1].strength < strength; place--)
            strongest[static_cast<size_t>(place)] = strongest[static_cast<size_t>(place) - 1];
        strongest[static_cast<size_t>(place)] = {strength, static_cast<int16_t>(i)};
        count = std::min(count + 1, MOST_LAMPS);
    }
    if (count == 0)
        return -1;
    LampList list;
    list.count = count;
    for (int i = 0; i < count; i++) {
        list.lamps[static_cast<size_t>(i)] = strongest[static_cast<size_t>(i)].lamp;
        list.cones |= _lamps[static_cast<size_t>(strongest[static_cast<size_t>(i)].lamp)].is_cone();
    }
    std::sort(list.lamps.begin(), list.lamps.begin() + count);
    const auto known = std::find(_lamp_lists.begin(), _lamp_lists.end(), list) - _lamp_lists.begin();
    if (known == std::ssize(_lamp_lists))
        _lamp_lists.push_back(list);
    return static_cast<int>(known);
}

// Sprites and other flat things --------------------------------------------------------------------------------------

void Scene::_pick(const Sprite& sprite, Frame frame) {
    const std::shared_ptr<Picture::Source>& source = sprite.picture.source();
    if (!source || source->multiplied)
        return;
    if (sprite.facing != Facing::fixed)
        frame = turned(frame, sprite.facing, _eye);
    const Rect area = sprite.picture.area();
    const auto metres = static_cast<float>(sprite.pixel);
    const Triple right = frame.x * metres, down = frame.y * -metres;
    const Triple corner = frame.origin - right * static_cast<float>(area.width * sprite.middle.x) -
                          down * static_cast<float>(area.height * sprite.middle.y);
    const Triple half = (right * static_cast<float>(area.width) + down * static_cast<float>(area.height)) * 0.5f;
    const float size = half.length();
    const Block block{corner + half, {size, size, size}};
    const float depth = _eye.depth(block.middle);
    if (!_eye.sees(block) || size < depth * _eye.half_pixel() || (!sprite.over_all && _screen.hides(block)))
        return;

    // Seen from afar, every other pixel would be left out at random: smaller copies are drawn instead.
    const float pixels = right.length() / std::max(depth, _eye.near) / (2 * _eye.half_pixel());
    const int halvings = std::clamp(static_cast<int>(std::lround(-std::log2(std::max(pixels, 1e-3f)))), 0, 8);

    Batch like;
    like.kind.shading.lit = false;
    like.kind.shading.fogged = sprite.fogged;
    like.kind.shading.cut = sprite.cover == Cover::cut;
    like.kind.cover = sprite.cover;
    like.kind.over_all = sprite.over_all;
    like.kind.shading.by_corner = true;
    like.kind.texture = ON_PAGES;
    like.kind.priority = sprite.priority;
    like.distance = depth;
    if (sprite.finish && !sprite.finish.look().shader.empty()) {
        like.kind.own = _known(sprite.finish).kind.own;
        like.kind.shading.own = true;
    }
    const Pages::Spot& whole = halvings == 0 ? source->spot() : Pages::Spot{};
    constexpr int TILE = Pages::LARGEST;
    const auto normal = packed_normal({frame.z.x, frame.z.y, frame.z.z});
    // Pages hold no larger pictures: those come in tiles.
    for (int y = 0; y < area.height; y += TILE)
        for (int x = 0; x < area.width; x += TILE) {
            const Area tile{x, y, std::min(TILE, static_cast<int>(area.width) - x),
                            std::min(TILE, static_cast<int>(area.height) - y)};
            Area part = tile;
            part.x += static_cast<int>(area.x);
            part.y += static_cast<int>(area.y);
            Pages::Spot spot = whole;
            if (whole.exists())
                spot.area = {whole.area.x + part.x, whole.area.y + part.y, part.width, part.height};
            else
                spot = source->smaller(part, halvings);
            if (!spot.exists())
                continue;
            constexpr auto SIDE = static_cast<float>(Pages::SIDE);
            Row row;
            row.tint = factors(sprite.tint);
            row.layers[0] = static_cast<float>(spot.page);
            row.part = {static_cast<float>(spot.area.x) / SIDE, static_cast<float>(spot.area.y) / SIDE,
                        static_cast<float>(spot.area.width) / SIDE, static_cast<float>(spot.area.height) / SIDE};
            const auto number = static_cast<uint32_t>(std::min(_rows.size(), MOST_ROWS - 1));
            _rows.push_back(row);
            const auto start = static_cast<uint32_t>(_corners.size());
            for (const Point at : {Point{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
                const double across =
                    sprite.mirrored ? area.width - tile.x - at.x * tile.width : tile.x + at.x * tile.width;
                const Triple place = corner + right * static_cast<float>(across) +
                                     down * static_cast<float>(tile.y + at.y * tile.height);
                Corner& c = _corners.emplace_back(Corner{place.x, place.y, place.z, normal});
                const auto u = static_cast<float>(at.x), v = static_cast<float>(at.y);
                c.u = like.kind.own ? u : row.part[0] + u * row.part[2];
                c.v = like.kind.own ? v : row.part[1] + v * row.part[3];
                c.row = number;
            }
            std::vector<uint32_t>& indices = _batch(like).indices;
            indices.insert(indices.end(), {start, start + 1, start + 2, start, start + 2, start + 3});
        }
}

void Scene::add(const Sheet& sheet, std::span<const Corner> corners) {
    if (corners.empty())
        return;
    static const Finish white({.lit = false});
    Batch like;
    like.kind = _known(white).kind;
    like.kind.shading.fogged = sheet.fogged;
    like.kind.cover = sheet.added ? Cover::added : Cover::blended;
    like.kind.lines = sheet.lines;
    like.kind.priority = sheet.priority;
    like.distance = (sheet.middle - _eye.place).length();
    Batch& batch = _batch(like);
    for (Corner corner : corners) {
        corner.row = static_cast<uint32_t>(_known(white).row);
        batch.indices.push_back(static_cast<uint32_t>(_corners.size()));
        _corners.push_back(corner);
    }
}

void Scene::add(const Finish& finish, std::span<const Quad> quads) {
    if (quads.empty())
        return;
    Batch like;
    like.kind = _known(finish).kind;
    Triple sum;
    for (const Quad& quad : quads)
        sum = sum + quad.middle;
    like.distance = (sum * (1 / static_cast<float>(quads.size())) - _eye.place).length();
    Batch& batch = _batch(like);
    const auto row = static_cast<uint32_t>(_known(finish).row);
    for (const Quad& quad : quads) {
        const auto start = static_cast<uint32_t>(_corners.size());
        const auto add = [&](Triple place, float u, float v) {
            _corners.push_back({place.x, place.y, place.z, {}, u, v, quad.colour, row});
        };
        add(quad.middle - quad.right + quad.up, 0, 0);
        add(quad.middle + quad.right + quad.up, 1, 0);
        add(quad.middle + quad.right - quad.up, 1, 1);
        add(quad.middle - quad.right - quad.up, 0, 1);
        batch.indices.insert(batch.indices.end(), {start, start + 1, start + 2, start, start + 2, start + 3});
    }
}

// Calls --------------------------------------------------------------------------------------------------------------

Batch& Scene::_batch(const Batch& like) {
    const bool veils = like.kind.veils();
    std::vector<Batch>& all = veils ? _veils : _solid;
    size_t& count = veils ? _veil_count : _solid_count;
    // What others shine through keeps its place in the order.
    for (size_t i = veils ? count : 0; i < count; i++)
        if (all[i].joins(like))
            return all[i];
    if (count == all.size())
        all.emplace_back();
    Batch& batch = all[count++];
    std::vector<uint32_t> indices = std::move(batch.indices);
    indices.clear();
    batch = like;
    batch.indices = std::move(indices);
    return batch;
}

void Scene::finish() {
    for (const Shown& shown : _shown)
        _pick(shown);
    std::sort(_near.begin(), _near.end(), [](const Near& a, const Near& b) { return a.distance < b.distance; });
    _put_up_screen();
    for (const Near& near : _near)
        _add_chunk(near);
    for (const Growth& growth : _growths)
        _pick(growth);
    for (const auto& [sprite, frame] : _sprites)
        _pick(*sprite, frame);
    std::sort(_solid.begin(), _solid.begin() + static_cast<std::ptrdiff_t>(_solid_count),
              [](const Batch& a, const Batch& b) {
                  return std::tuple(a.kind.shading.cut, a.distance) < std::tuple(b.kind.shading.cut, b.distance);
              });
    std::stable_sort(_veils.begin(), _veils.begin() + static_cast<std::ptrdiff_t>(_veil_count),
                     [](const Batch& a, const Batch& b) {
                         return std::tuple(a.kind.over_all, a.kind.priority, -a.distance) <
                                std::tuple(b.kind.over_all, b.kind.priority, -b.distance);
                     });
    if (!_reals.empty())
        _reals.resize(_corners.size());
}
