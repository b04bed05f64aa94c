// Picks what is seen of meshes and of their copies.
#include <algorithm>
#include <cmath>

#include "Platform/Core/clock.h"
#include "Platform/Picture/source.h"
#include "Platform/Space/finish_state.h"
#include "Platform/Space/rehearsal.h"
#include "Platform/Space/renderer.h"
#include "Platform/Space/scene.h"

using namespace space_parts;

namespace {

// Meshes up to that many triangles, and no wider than that, are put together anew in every frame: that is cheaper than
// a call for each.
constexpr size_t SMALL = 400;
constexpr double NARROW = 20;
// Metres from which on everything takes its light at its corners.
constexpr float FAR = 60;

// How far a mesh reaches from its own place, whichever way it is turned.
float reach_of(const Mesh::State& mesh) {
    // On each axis the farther side of the box, seen from the mesh's origin and not from the box's
    // middle: a box from -1 to 3 and from 0 to 4, flat in z, reaches 5.
    return static_cast<float>(Point3{std::max(-mesh.box.least.x, mesh.box.most.x),
                                     std::max(-mesh.box.least.y, mesh.box.most.y),
                                     std::max(-mesh.box.least.z, mesh.box.most.z)}
                                  .length());
}

// Of several pictures of leaves that cross each other, the one seen from its edge would be a smear. Only leaves have no
// normal. The eye is seen from where they cross.
bool is_edge_of_leaves(const CutMesh& cut, const Piece& piece, Triple eye) {
    constexpr float LEAST = 0.18f;
    const uint32_t* numbers = &cut.indices[3 * piece.first];
    const Corner& first = cut.corners[numbers[0]];
    if (first.normal != std::array<int8_t, 4>())
        return false;
    const auto way_to = [&](uint32_t number) {
        const Corner& other = cut.corners[number];
        return Triple{other.x - first.x, other.y - first.y, other.z - first.z};
    };
    const Triple across = way_to(numbers[1]).cross(way_to(numbers[2]));
    const float open = across.dot(eye);
    // True when the way to the eye and the picture's plane are less than about 10 degrees apart,
    // as 0.18 is the sine of that. Squared on both sides, it needs no roots, and front and back
    // count alike.
    return open * open < LEAST * LEAST * across.dot(across) * eye.dot(eye);
}

}

void Scene::add(const Mesh& mesh, const Finish& in_one, const Transform3& to_world) {
    // Keeps a bare pointer and drops meshes without a state, so that `_pick` and `finish_sample`
    // can follow it without asking.
    if (mesh.state())
        _shown.push_back({mesh.state().get(), in_one, to_world});
}

void Scene::add(const Copies& copies, const Crowd& crowd, const Transform3& to_world) {
    if (copies.mesh.state())
        _growths.push_back({&copies, &crowd, Frame(to_world)});
}

// Finds its finishes and has it cut for them.
Scene::Standing Scene::_stand(const Mesh::State& mesh, const Finish& in_one, bool loading) {
    Standing standing;
    standing.first_kind = _kinds.size();
    std::vector<int> groups;
    for (const Mesh::Part& part : mesh.parts) {
        const Kind& kind = _known(in_one ? in_one : part.finish).kind;
        // Taken anew in each round, as `push_back` may move the kinds. The search starts at this
        // mesh's own first kind, since groups are counted from there: kinds A, B, A give groups 0,
        // 1, 0 and add two kinds.
        const auto start = _kinds.begin() + static_cast<std::ptrdiff_t>(standing.first_kind);
        const auto known = std::find(start, _kinds.end(), kind);
        groups.push_back(static_cast<int>(known - start));
        if (known == _kinds.end())
            _kinds.push_back(kind);
    }
    std::unique_ptr<ReadyMesh>& ready = in_one ? mesh.ready_in_one : mesh.ready;
    const bool is_large = mesh.triangles > SMALL || std::max(mesh.box.size().x, mesh.box.size().z) > NARROW;
    // Cut again just when the grouping has changed. New finishes that fall into the same groups
    // keep the old cut, as chunks know no more than the number of their group and kinds are looked
    // up in every frame.
    if (!ready || ready->groups != groups) {
        ready = std::make_unique<ReadyMesh>();
        ready->groups = groups;
        if (is_large && loading) {
            ready->cutting = std::make_shared<CuttingBeside>();
            ready->cutting->groups = groups;
            for (const Mesh::Part& part : mesh.parts)
                ready->cutting->parts.push_back({{}, part.triangles});
            Labour::begin(ready->cutting);
        } else {
            ready->cut = cut(mesh.parts, groups, is_large);
            if (is_large)
                ready->to_card();
        }
    }
    if (const std::shared_ptr<CuttingBeside> cutting = ready->cutting) {
        // Until this reads true, the result belongs to the other thread. Acquire makes what that
        // thread wrote before releasing the flag visible here.
        const bool done = cutting->done.load(std::memory_order_acquire);
        // The standing goes back without a mesh, which `finish_sample` takes as a sign to wait. A
        // frame that has to draw can't wait: below, it cuts the mesh itself and lets the other
        // result go.
        if (!done && loading)
            return standing;
        ready->cutting = nullptr;
        ready->cut = done ? std::move(cutting->result) : cut(mesh.parts, groups, true);
        ready->to_card();
    }
    standing.mesh = ready.get();
    // With one row for the whole mesh `row_step` stays 0, which cancels whatever part a corner
    // names.
    if (in_one || mesh.parts.size() == 1) {
        standing.first_row = _known(in_one ? in_one : mesh.parts[0].finish).row;
        return standing;
    }
    // The corners know their part: its row is found by counting on.
    standing.first_row = static_cast<int>(_rows.size());
    standing.row_step = 1;
    // Parts whose rows are 7 and 3 get copies side by side, say at 10 and 11, so that part 1 is
    // found at 10 + 1. `first_row` is taken before `_known` is asked again, which relies on the
    // first loop having met these finishes already.
    std::vector<Row> rows;
    for (const Mesh::Part& part : mesh.parts)
        rows.push_back(_rows[static_cast<size_t>(_known(part.finish).row)]);
    _rows.insert(_rows.end(), rows.begin(), rows.end());
    return standing;
}

void Scene::_pick(const Shown& shown) {
    const Finish& first = shown.in_one ? shown.in_one : shown.mesh->parts[0].finish;
    const Facing facing = first.look().facing;
    Frame frame(shown.to_world);
    if (facing != Facing::fixed)
        frame = _eye.faced(frame, facing);
    // Comes before `_stand`, so that a mesh out of view is neither cut nor given rows.
    if (!_eye.sees(Block(shown.mesh->box).moved(frame)))
        return;
    Standing standing = _stand(*shown.mesh, shown.in_one);
    standing.frame = static_cast<int>(_frames.size());
    standing.scale = frame.scale();
    // From the place as it was given, not as it was turned to the eye. For a mesh that turns,
    // `_choose` measures by the chunk's distance and takes all sides, so it doesn't rely on this.
    standing.eye = Triple(shown.to_world.undone()(Point3{_eye.place.x, _eye.place.y, _eye.place.z}));
    standing.turns = facing != Facing::fixed;
    _frames.push_back(frame);
    _standing.push_back(standing);
    for (const Chunk& chunk : standing.mesh->cut.chunks) {
        const Block block = chunk.block.moved(frame);
        if (_kind(standing, chunk).drawn && _eye.sees(block))
            _near.push_back({block.distance(_eye.place), static_cast<uint32_t>(_standing.size() - 1), &chunk, block});
    }
}

void Scene::_put_up_screen() {
    // Metres, and triangles: beyond that little is gained.
    constexpr float FARTHEST = 80;
    constexpr uint32_t MOST = 2000;
    uint32_t count = 0;
    _screen.begin(_eye);
    // Needs `_near` sorted from near to far, because it stops at the first that is too far. The
    // count is tested before a chunk, so the last one may go beyond 2000.
    for (const Near& near : _near) {
        if (near.distance > FARTHEST || count > MOST)
            break;
        const Standing& standing = _standing[near.standing];
        const Kind& kind = _kind(standing, *near.chunk);
        // A wall may hide things just where it is whole and stands as the mesh has it. What turns
        // is left out because `standing.eye` doesn't know of the turn.
        if (kind.cover != Cover::whole || kind.own || kind.over_all || standing.turns)
            continue;
        const Frame& frame = _frames[static_cast<size_t>(standing.frame)];
        for (uint32_t i = 0; i < near.chunk->walls; i++) {
            const auto& [a, b, c] = standing.mesh->cut.walls[near.chunk->first_wall + i];
            // Walls are clockwise seen from the front: with a at 0, b up and c to the right, the
            // product points to the viewer, and an eye before it gives more than 0. Those seen
            // from behind are left out unless both sides are drawn.
            if (kind.both_sides || (c - a).cross(b - a).dot(standing.eye - a) > 0)
                _screen.add({frame(a), frame(b), frame(c)});
        }
        count += near.chunk->walls;
    }
    _screen.finish();
}

void Scene::_add(const Near& near) {
    const Standing& standing = _standing[near.standing];
    const Kind& kind = _kind(standing, *near.chunk);
    const Sight sight = kind.over_all ? Sight::open : _screen.look(near.block);
    if (sight == Sight::hidden)
        return;
    // Pieces are held against the screen one by one just for large meshes that are partly hidden.
    _choose(standing, *near.chunk, near.distance, sight == Sight::partly && standing.mesh->layout);
    if (_chosen.empty())
        return;
    Batch like;
    like.kind = kind;
    like.kind.shading.by_corner = near.chunk->small || near.distance > FAR || (kind.fine && _in_soft_light(near.block));
    like.lamps = _lamps_at(near.block, like.kind);
    like.distance = kind.veils() ? (near.block.middle - _eye.place).length() : near.distance;
    // `mesh`, `frame` and `first_row` keep their defaults, so small meshes of the same kind and
    // lamps can join in one batch wherever they stand: their corners are put into the world first.
    if (!standing.mesh->layout)
        return _put(standing, *near.chunk, _frames[static_cast<size_t>(standing.frame)], nullptr, _batch(like));
    like.mesh = standing.mesh;
    like.frame = standing.frame;
    like.first_row = standing.first_row;
    like.row_step = standing.row_step;
    std::vector<uint32_t>& indices = _batch(like).indices;
    // Ranges count triangles: 10 to 12 copies the indices 30 to 35. These count corners from the
    // start of the mesh, so they go over unchanged.
    const uint32_t* all = standing.mesh->cut.indices.data();
    for (const auto& [first, last] : _chosen)
        indices.insert(indices.end(), all + 3 * first, all + 3 * last);
}

// Which triangles of a chunk are worth drawing.
void Scene::_choose(const Standing& standing, const Chunk& chunk, float distance, bool looks_behind) {
    _chosen.clear();
    const auto choose = [this](uint32_t first, uint32_t last) {
        if (first == last)
            return;
        if (!_chosen.empty() && _chosen.back().second == first)
            _chosen.back().second = last;
        else
            _chosen.emplace_back(first, last);
    };
    const Kind& kind = _kind(standing, chunk);
    // Through holes and glass the inner sides are seen too.
    const bool all_sides = standing.turns || kind.cover != Cover::whole || kind.own;
    // As thick as half a pixel, in the mesh's own metres. Cut pictures have more air than leaves.
    const float thin = _eye.least_seen() * (kind.shading.cut ? 1.5f : 1);
    // At 40 metres, with a scale of 2 and `thin` at 0.001, that is 0.02. It is meant for the
    // nearest spot of the chunk, so what is thinner is too thin anywhere in it.
    const float least_of_all = distance / standing.scale * thin;
    const Piece* piece = &standing.mesh->cut.pieces[chunk.first_piece];
    // The pieces of a chunk have to be sorted from thick to thin: the first that is too thin ends
    // the loop, and the rest isn't looked at.
    for (const Piece* end = piece + chunk.pieces; piece < end && piece->thickness >= least_of_all; piece++) {
        const Block& block = piece->block;
        const float least = standing.turns ? least_of_all : block.distance(standing.eye) * thin;
        if (piece->thickness < least ||
            (standing.crosses && is_edge_of_leaves(standing.mesh->cut, *piece, standing.eye)))
            continue;
        // Reads `standing.frame`, which copies don't set: they pass false for `looks_behind`.
        if (looks_behind && _screen.hides(block.moved(_frames[static_cast<size_t>(standing.frame)])))
            continue;
        choose(piece->first, piece->first + piece->ends[0]);
        if (piece->ends[0] == piece->ends[6])
            continue;
        const Triple way = standing.eye - block.middle;
        // More than 0 where the eye is beyond the block's opposite face. With the middle at 0 and
        // a half of 1, an eye at x 3 gives 4 and -2: triangles that look along +x may be seen,
        // those along -x can't. From 0.5 both may be.
        const std::array<float, 6> toward = {way.x + block.half.x, block.half.x - way.x, way.y + block.half.y,
                                             block.half.y - way.y, way.z + block.half.z, block.half.z - way.z};
        // `sides` holds the share of each side in steps of 1/255: a piece 0.5 thick with 51 on a
        // side counts as 0.1 thick there.
        for (size_t side = 0; side < 6; side++)
            if ((all_sides || toward[side] > 0) &&
                piece->thickness * static_cast<float>(piece->sides[side]) >= least * 255)
                choose(piece->first + piece->ends[side], piece->first + piece->ends[side + 1]);
    }
}

// What was chosen of a small mesh, with its corners where they stand in the world.
void Scene::_put(const Standing& standing, const Chunk& chunk, const Frame& frame, const Copies::Reals* reals,
                 Batch& batch) {
    // Works on what the last `_choose` left in `_chosen`, so that has to be called just before,
    // for the same chunk.
    const CutMesh& cut = standing.mesh->cut;
    const auto start = static_cast<uint32_t>(_corners.size());
    _corners.resize(start + chunk.corners);
    const Corner* from = &cut.corners[chunk.first_corner];
    Corner* to = &_corners[start];
    const bool has_normals = batch.kind.shading.lit || batch.kind.shading.own;
    Triple across, up, toward;
    if (has_normals) {
        // Dividing by the squared length turns a scale of 2 into a half. That keeps normals
        // upright on their surfaces when the scales differ and the axes are square to each other:
        // with x stretched twice, (1, 1) becomes (0.5, 1) before its length is set.
        across = frame.x * (1 / frame.x.dot(frame.x));
        up = frame.y * (1 / frame.y.dot(frame.y));
        toward = frame.z * (1 / frame.z.dot(frame.z));
    }
    for (uint32_t i = 0; i < chunk.corners; i++) {
        const Triple place = frame({from[i].x, from[i].y, from[i].z});
        to[i] = from[i];
        to[i].x = place.x;
        to[i].y = place.y;
        to[i].z = place.z;
        to[i].row = static_cast<uint32_t>(standing.first_row) + from[i].row * static_cast<uint32_t>(standing.row_step);
        if (has_normals) {
            const std::array<int8_t, 4>& n = from[i].normal;
            const Triple normal = across * n[0] + up * n[1] + toward * n[2];
            // Back to a length of 127, which fits a signed byte. The floor keeps the zero normals
            // of leaves from a division by zero: they stay zero.
            const float size = 127 / std::max(normal.length(), 1e-9f);
            to[i].normal = {static_cast<int8_t>(normal.x * size), static_cast<int8_t>(normal.y * size),
                            static_cast<int8_t>(normal.z * size), 0};
        }
    }
    if (reals) {
        // Earlier corners that brought none are filled up with empty ones, so that both lists run
        // side by side: with 100 corners before and 8 new ones, it grows first to 100, then to
        // 108.
        _reals.resize(start);
        _reals.resize(_corners.size(), *reals);
    }
    // From the mesh's numbering to the frame's: with the chunk's first corner at 200 and `start`
    // at 1000, 203 becomes 1003.
    for (const auto& [first, last] : _chosen)
        for (uint32_t i = 3 * first; i < 3 * last; i++)
            batch.indices.push_back(cut.indices[i] - chunk.first_corner + start);
}

// Loading ------------------------------------------------------------------------------------------------------------

namespace {

// Those of a shader of its own; false when that took its time.
bool bring_pictures(const Finish& finish, double until) {
    for (const Picture& picture : finish.values().pictures()) {
        // Each picture has a short span of its own even past `until`, so that known ones are
        // passed and a late step still gets one slow picture done.
        const double begun = Clock::now();
        if (picture.source())
            picture.source()->texture(true);
        if (Clock::now() > std::max(until, begun + 0.002))
            return false;
    }
    return true;
}

}

// Each call goes through the same order from the start and passes quickly what earlier ones left
// ready. `_standing` has to be empty at first, as its size measures the progress. Meshes count up
// to 0.5, copies up to 0.6, rehearsal up to 0.9.
bool Scene::finish_sample(double until) {
    _waits = false;
    const auto is_late = [&](double share, double from, double to) {
        _sampled = from + (to - from) * share;
        return Clock::now() > until;
    };
    const auto share = [](size_t done, size_t all) { return static_cast<double>(done) / static_cast<double>(all); };
    for (const Shown& shown : _shown) {
        // New pictures take long, known ones nothing: a step ends with one of them.
        for (const Mesh::Part& part : shown.mesh->parts) {
            const double begun = Clock::now();
            const Finish& finish = shown.in_one ? shown.in_one : part.finish;
            _known(finish);
            if (Clock::now() > std::max(until, begun + 0.002) || !bring_pictures(finish, until))
                return true;
        }
        _standing.push_back(_stand(*shown.mesh, shown.in_one, true));
        // Goes on after a mesh that is still being cut, so that the others are begun too. The
        // return after the loop keeps `_sample` from meeting a standing without a mesh.
        _waits |= !_standing.back().mesh;
        if (is_late(share(_standing.size(), _shown.size()), 0, 0.5))
            return true;
    }
    if (_waits)
        return true;
    for (const Growth& growth : _growths) {
        _standing.push_back(_stand(*growth.copies->mesh.state(), {}));
        if (is_late(share(_standing.size() - _shown.size(), _growths.size()), 0.5, 0.6))
            return true;
    }
    // What was never drawn is rehearsed first, all of it together; then it comes one by one.
    const auto is_rehearsing = [&] {
        const double done = rehearsal::share_done();
        _sampled = 0.6 + 0.3 * done;
        return _waits = done < 1;
    };
    if (is_rehearsing()) {
        _bring_sprites(until);
        return true;
    }
    if (_environment->sky && !bring_pictures(_environment->sky, until))
        return true;
    Finish::State* const sky = _environment->sky ? _environment->sky.state() : nullptr;
    // `insert` tells whether it is the first time. One call has the sky rehearsed, a later one
    // takes a step to draw it, and those after that pass both.
    if (sky && sky->rehearsed.insert(Shading()).second) {
        rehearsal::Trial trial;
        trial.eye = _eye;
        trial.around.sky = rehearsal::stand_in(_environment->sky);
        trial.around.lively_sky = _environment->lively_sky;
        rehearsal::add(std::move(trial));
    } else if (sky && sky->sampled.insert(Shading()).second) {
        // It takes a step of its own, without a speck.
        return _has_trial = true;
    }
    for (size_t i = 0; i < _standing.size(); i++)
        if (_sample(_standing[i], i >= _shown.size()))
            return true;
    // The rehearsal is asked last, since `_sample` may have added to it and still returned false.
    return _sample_flat() || _bring_sprites(until) || is_rehearsing();
}

bool Scene::_sample(const Standing& standing, bool are_copies) {
    // Of a large mesh most chunks are alike.
    std::vector<bool> seen;
    for (const Chunk& chunk : standing.mesh->cut.chunks) {
        Kind kind = _kind(standing, chunk);
        const size_t number = 2 * static_cast<size_t>(chunk.group) + chunk.small;
        seen.resize(std::max(seen.size(), number + 1));
        if (!kind.drawn || seen[number])
            continue;
        seen[number] = true;
        Shading& shading = kind.shading;
        // Large chunks come both ways, as `_add` lights them at their corners from afar. For
        // copies and small chunks both rounds are the same.
        for (const bool by_corner : {are_copies || chunk.small, true})
            for (const int lamps : {0, 1, 2, 4, MOST_LAMPS})
                for (const bool cones : {false, true}) {
                    shading.by_corner = by_corner;
                    shading.lamps = shading.lit ? room_for(lamps, by_corner) : 0;
                    // A torch may come at any time.
                    shading.cones = cones && shading.lamps > 0;
                    if (_sample(kind))
                        return true;
                }
    }
    return false;
}

// Hands over a speck of that look unless it was drawn before or has to be rehearsed.
bool Scene::_sample(const Kind& kind) {
    const Finish* own = kind.own ? own_shader(kind.own) : nullptr;
    // A shader of its own has to be handed over once for each shading, even if it is ready; for
    // the others being ready is enough.
    if ((!own || own->state()->sampled.contains(kind.shading)) &&
        is_ready(kind, own ? own->look().shader : std::string()))
        return false;
    if (!own || own->state()->rehearsed.insert(kind.shading).second) {
        rehearsal::Trial trial;
        trial.eye = _eye;
        trial.kind = kind;
        if (own)
            trial.finish = rehearsal::stand_in(*own);
        rehearsal::add(std::move(trial));
    }
    // Says false so that the caller goes on and gathers the other looks for the same rehearsal. A
    // later call hands over the speck.
    if (rehearsal::share_done() < 1)
        return false;
    if (own)
        own->state()->sampled.insert(kind.shading);
    add_speck(kind);
    return true;
}

void Scene::add_speck(const Kind& kind) {
    Batch speck{.kind = kind};
    const Shading& shading = kind.shading;
    if (shading.lamps > 0) {
        _lamps.assign(1, {});
        // Its lamp numbers are all 0, which is the one lamp put in above. The speck takes list 0,
        // so this has to be the first list of the frame.
        _lamp_lists.push_back({.count = shading.lamps, .cones = shading.cones});
        speck.lamps = 0;
    }
    _corners.resize(1);
    // A shader that reads what copies bring is compiled for that.
    _reals.resize(1);
    // Three times the same corner: the triangle has no area and covers nothing, but the call is
    // made.
    _batch(speck).indices = {0, 0, 0};
    _has_trial = true;
}

// Copies -------------------------------------------------------------------------------------------------------------

void Scene::_pick(const Growth& growth) {
    const auto& [copies, crowd, outer] = growth;
    const Mesh::State& mesh = *copies->mesh.state();
    const float reach = reach_of(mesh);
    // Of the hundreds that a large land has, few grow here.
    if (!_may_see(growth, crowd->whole, reach))
        return;
    Standing standing = _stand(mesh, {});
    float thickness = 0;
    // Relies on the same order as `_choose`: the first piece of a chunk is its thickest.
    for (const Chunk& chunk : standing.mesh->cut.chunks)
        thickness = std::max(thickness, standing.mesh->cut.pieces[chunk.first_piece].thickness);
    _find_near(growth, reach, thickness);
    // Copies are small: their sides aren't looked at one by one.
    standing.turns = true;
    const Facing facing = mesh.parts[0].finish.look().facing;
    Batch like;
    for (const auto& [depth, i] : _grown) {
        standing.scale = crowd->members[i].scale * outer.scale();
        const float size = standing.scale * reach;
        const Block block{outer(crowd->members[i].place), {size, size, size}};
        if (depth > 5 && _screen.hides(block))
            continue;
        const uint32_t number = crowd->members[i].number;
        // Their places fill much memory: most plants need no more than is at hand.
        const float scale = standing.scale;
        // Where copies face the eye and the crowd is even, scale and place are enough, and
        // `places()` isn't read.
        const bool known = facing != Facing::fixed && crowd->even;
        Frame frame = known ? Frame({scale, 0, 0}, {0, scale, 0}, {0, 0, scale}, block.middle)
                            : outer * Frame(copies->places()[number]);
        if (facing != Facing::fixed)
            frame = _eye.faced(frame, facing);
        if (facing == Facing::fixed) {
            const Triple way = _eye.place - frame.origin;
            // Height is left out, so leaves are judged by the way round them and not by how far
            // the eye is above. The scale stays in, as just the direction is used.
            standing.eye = {frame.x.dot(way), 0, frame.z.dot(way)};
            standing.crosses = true;
        }
        for (const Chunk& chunk : standing.mesh->cut.chunks) {
            _choose(standing, chunk, std::max(depth - size, 0.0f), false);
            if (_chosen.empty() || !_kind(standing, chunk).drawn)
                continue;
            like.kind = _kind(standing, chunk);
            like.kind.shading.by_corner = true;
            like.lamps = _lamps_at(block, like.kind);
            like.distance = depth;
            _put(standing, chunk, frame, copies->reals().empty() ? nullptr : &copies->reals()[number], _batch(like));
        }
    }
}

bool Scene::_may_see(const Growth& growth, const Crowd::Square& square, float reach) const {
    const auto farthest = static_cast<float>(growth.copies->farthest);
    // The limit is measured to the places alone, the view with the size of the largest copy added.
    // A limit of 0 or less means none.
    const Block places = square.block.moved(growth.frame);
    return (farthest <= 0 || places.distance(_eye.place) < farthest) &&
           _eye.sees(places.grown(square.largest * reach * growth.frame.scale()));
}

// Which copies are in the picture and large enough to be seen, from near to far. Most of thousands end here.
void Scene::_find_near(const Growth& growth, float reach, float thickness) {
    const auto& [copies, crowd, outer] = growth;
    _grown.clear();
    // `aside` is how much a copy's size counts sideways against the slanted edge of the view: with
    // `across` at 1 and a depth of 10, a copy of size 1 is in while its middle is less than 10 +
    // 1.41 to the side.
    const float scale = outer.scale(), across = _eye.across, aside = std::sqrt(1 + across * across);
    const float thin = _eye.least_seen();
    // The camera's ways as the copies see them.
    const auto seen = [&outer](Triple way) { return Triple{outer.x.dot(way), outer.y.dot(way), outer.z.dot(way)}; };
    const Triple forward = seen(_eye.forward), right = seen(_eye.right), start = outer.origin - _eye.place;
    // The part of each sum that is the same for all members. With it, one dot product gives a
    // member's depth or side without moving it into the world.
    const float first_depth = start.dot(_eye.forward), first_side = start.dot(_eye.right);
    const auto from = static_cast<float>(copies->nearest), to = static_cast<float>(copies->farthest);
    const auto is_between = [&](const Crowd::Member& member) {
        // The distance is worked out just when there is a limit. `nearest` is in and `farthest`
        // out, so two sets that meet at 30 metres share no copy there.
        const float away = from > 0 || to > 0 ? (outer(member.place) - _eye.place).length() : 0;
        return away >= from && (to <= 0 || away < to);
    };
    for (const Crowd::Square& square : crowd->squares) {
        const Block block = square.block.grown(square.largest * reach).moved(outer);
        if (square.largest * scale * thickness < block.distance(_eye.place) * thin || !_may_see(growth, square, reach))
            continue;
        for (uint32_t i = square.first; i < square.first + square.count; i++) {
            const Crowd::Member& member = crowd->members[i];
            const float enlarged = member.scale * scale, size = enlarged * reach;
            const float depth = member.place.dot(forward) + first_depth;
            // A copy 0.05 thick and of size 1, with `thin` at 0.001, is kept up to a depth of 51.
            // Its size is also allowed for at the near and side edges, so one whose middle is just
            // outside still counts.
            if (depth > _eye.near - size && depth < _eye.far && enlarged * thickness > (depth - size) * thin &&
                std::abs(member.place.dot(right) + first_side) < depth * across + size * aside &&
                member.number < copies->shown && is_between(member))
                _grown.emplace_back(depth, i);
        }
    }
    std::sort(_grown.begin(), _grown.end());
}
