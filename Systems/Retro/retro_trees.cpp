// retro_trees.cpp
#include "Systems/Retro/retro_trees.h"

#include <map>

#include "Platform/Core/format.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Systems/Retro/retro_assets.h"

namespace {

// Least distance between trees. Whatever is lower than 2 m stands in nobody's way.
constexpr double APART = 3, TREE = 2;
// The solid part of a tree placed by a list: a post 0.5 m square and 4 m high, however tall the
// picture.
constexpr double TRUNK = 0.5, TRUNK_HEIGHT = 4;
// Trees with a model have a body up to here.
constexpr double NEAR = 55, NEAR_SQUARE = 64;
// So many copies of one picture are cut into squares that end at a distance.
constexpr size_t MANY = 4000;
constexpr double SQUARE = 96, REACH = 130;
constexpr std::string_view APPLE_TREE = "Data/Art/Retro/forage/apple_tree.png";

// Under the light of a grey day, as bright as figures, which are shown without light.
constexpr Colour AS_BY_DAY{1.35f, 1.35f, 1.35f};

// y is cut to 32 bits before the join; otherwise the sign bits of a negative y would overwrite x.
// So (1, -1) becomes 0x00000001FFFFFFFF.
uint64_t cell(int64_t x, int64_t y) {
    return static_cast<uint64_t>(x) << 32 | static_cast<uint32_t>(y);
}

// Rounds down rather than toward zero, so -0.5 m falls into cell -1 and the cells beside zero are
// no wider than others.
int64_t cell_of(double metres) {
    return static_cast<int64_t>(std::floor(metres / APART));
}

// Looks up a little, as what it stands on does.
Mesh flat(const Picture& picture, const Finish& finish, double height) {
    // The width follows the picture: one of 64 by 128 pixels at height 1 is 0.5 wide.
    Mesh::Part part = shapes::quad({height * picture.size().x / picture.size().y, height}, {0.5, 1}).parts()[0];
    part.finish = finish;
    for (Vertex3& corner : part.triangles) {
        // 0.6 and 0.8 make a normal of length 1, so the light isn't scaled by the tilt.
        corner.ny = 0.6f;
        corner.nz = 0.8f;
    }
    return Mesh({part});
}

// Without a slash `rfind` gives npos, and adding 1 wraps it to 0, so the whole name is kept.
std::string bare_name(const std::string& path) {
    const size_t from = path.rfind('/') + 1;
    return path.substr(from, path.rfind('.') - from);
}

Colour scorched(const Colour& tint, bool burned, const Colour& factor) {
    return burned ? tint * factor : tint;
}

}

void RetroTrees::add(std::string_view path, Point at, double height) {
    auto kind = std::ranges::find(_kinds, path, &Kind::path);
    if (kind == _kinds.end())
        kind = _kinds.insert(kind, Kind{.path = std::string(path)});
    // The scale carries the height in metres, as the flat mesh is 1 high; `_plant_bodies` reads it
    // back from the matrix.
    kind->waiting.push_back(Transform3::shift(raised(at)) * Transform3::scale(height));
    // Entered before any planting, so `room` knows of a tree the moment it is added.
    if (height >= TREE)
        _cells[cell(cell_of(at.x), cell_of(at.y))].push_back(at);
}

// Cells are as wide as the least distance, so the nine around the point hold every tree that could
// be too near. A tree exactly 3 m off is allowed.
bool RetroTrees::room(Point at) const {
    for (int64_t x = cell_of(at.x) - 1; x <= cell_of(at.x) + 1; x++)
        for (int64_t y = cell_of(at.y) - 1; y <= cell_of(at.y) + 1; y++)
            if (const auto near = _cells.find(cell(x, y)); near != _cells.end())
                for (const Point& tree : near->second)
                    if (tree.distance(at) < APART)
                        return false;
    return true;
}

std::vector<Point> RetroTrees::_free_spots(const Rect& ground, int count, Random& random) const {
    // One tree for 6 square metres, from 2 to 7: ground of 5 by 6 m gets 5.
    const int wanted = count < 0 ? std::clamp(static_cast<int>(ground.width * ground.height / 6), 2, 7) : count;
    std::vector<Point> spots;
    for (int attempt = 0; attempt < wanted * 20 && static_cast<int>(spots.size()) < wanted; attempt++) {
        const double x = random.real(ground.x, ground.right());
        const Point spot{x, random.real(ground.y, ground.bottom())};
        // Spots found here aren't in the cells yet, so they are compared with each other as well.
        if (room(spot) && std::ranges::none_of(spots, [&](Point other) { return other.distance(spot) < APART; }))
            spots.push_back(spot);
    }
    // Callers get at least one spot, the centre, even if it is crowded or the count was 0.
    if (spots.empty())
        spots.push_back(ground.center());
    return spots;
}

void RetroTrees::grove(const Rect& ground, const Grove& grove) {
    // Map and corner of the ground make the seed, so a grove grows the same way each time the
    // place is built.
    Random random(text_hash(_place.map_id) + static_cast<uint32_t>(cut(ground.x * 7 + ground.y)));
    std::vector<Point> spots;
    // An odd number left over at the end is ignored.
    for (size_t i = 0; i + 1 < grove.trees.size(); i += 2)
        spots.push_back(Point{grove.trees[i].real(), grove.trees[i + 1].real()} * _place.mpp);
    const bool chosen = !grove.trees.empty();
    if (!chosen)
        spots = _free_spots(ground, grove.count, random);
    for (const Point spot : spots) {
        std::string path = RetroAssets::sprite_path(format("tree_%d", random.next() % 4));
        if (grove.apple)
            path = APPLE_TREE;
        if (!RetroAssets::texture(path))
            return;
        double height = grove.height < 0 ? random.real(8, 13) : grove.height;
        if (grove.apple)
            height = random.real(5.5, 7.5);
        add(path, spot, height);
        // Drawn spots get no trunk of their own; RetroSettlement makes the whole ground of such a
        // grove solid.
        if (!chosen)
            continue;
        _place.surface = "";
        _place.solid(Rect{spot, {}}.grown(TRUNK / 2), TRUNK_HEIGHT);
    }
}

// May be called again after more `add` calls: kinds with nothing waiting are passed over.
void RetroTrees::flush() {
    for (Kind& kind : _kinds)
        if (!kind.waiting.empty())
            _plant(kind);
}

Mesh RetroTrees::standing(std::string_view path, const Colour& tint, double height) {
    const Picture picture = RetroAssets::texture(path);
    if (!picture)
        return {};
    Finish finish = RetroAssets::billboard(path, tint * AS_BY_DAY);
    FinishLook look = finish.look();
    look.lit = true;
    finish.set_look(std::move(look));
    return flat(picture, finish, height);
}

void RetroTrees::_plant(Kind& kind) {
    // Emptied first, so a later flush doesn't plant these trees twice.
    Places fresh = std::exchange(kind.waiting, {});
    const Picture picture = RetroAssets::texture(kind.path);
    if (!picture)
        return;
    const std::string name = bare_name(kind.path);
    const Mesh model = RetroAssets::model(name);
    // Made once for a kind. With a model the flat picture serves the distance; without one it is
    // the whole tree.
    if (!kind.flat) {
        const Colour tint = scorched(_place.palette.sprite, _place.burned_place, {0.3f, 0.27f, 0.25f});
        kind.flat = _place.add<Copies>(model.empty() ? standing(kind.path, tint)
                                                     : flat(picture, _tree_finish(picture, true), 1));
    }
    // These go straight into squares and not into `flat`, so later flushes don't carry them along.
    if (model.empty() && fresh.size() >= MANY) {
        _in_squares(kind.flat->mesh, fresh, SQUARE, REACH);
        return;
    }
    // `set` takes the full list, so the earlier trees are put in again with the new ones.
    Places all = kind.flat->places();
    all.insert(all.end(), fresh.begin(), fresh.end());
    kind.flat->set(std::move(all));
    if (!model.empty())
        _plant_bodies(kind, model, name);
}

void RetroTrees::_plant_bodies(Kind& kind, const Mesh& model, const std::string& name) {
    const Picture picture = RetroAssets::texture(RetroAssets::model_picture_path(name));
    const double height = model.box().most.y;
    if (!picture || height <= 0)
        return;
    // The squares are rebuilt from all places in `flat`; if the old ones stayed, earlier trees
    // would stand twice.
    for (Copies* square : std::exchange(kind.bodies, {}))
        square->free_later();
    Places places;
    for (const Transform3& tree : kind.flat->places()) {
        const Point3 at = tree.origin;
        // The turn comes from the position: varied between neighbours, yet the same at each
        // rebuild. At x 10, z 20 it is 136.5, less 21 full turns, about 4.55. The scale turns the
        // model's own height into the tree's: 11 m over a model of 5.5 gives 2.
        places.push_back(Transform3::shift(at) * Transform3::turn(std::fmod(at.x * 7.31 + at.z * 3.17, TAU)) *
                         Transform3::scale(tree.y.y / height));
    }
    // 0.71 of a side is just over half a square's diagonal, the farthest a tree can stand from the
    // middle. With 6 m to spare the reach is 106.44, so a square doesn't end while one of its
    // trees is within NEAR.
    kind.bodies =
        _in_squares(model.with(_tree_finish(picture, false)), places, NEAR_SQUARE, NEAR + NEAR_SQUARE * 0.71 + 6);
}

std::vector<Copies*> RetroTrees::_in_squares(const Mesh& mesh, const Places& places, double side, double reach) {
    std::map<std::pair<double, double>, Places> squares;
    for (Transform3 place : places) {
        const double x = std::floor(place.origin.x / side), z = std::floor(place.origin.z / side);
        // Places become relative to the middle of their square, which `copies->place` adds back.
        // With a side of 64, x = -10 lies in square -1 around -32, and so at 22.
        place.origin = place.origin - Point3{(x + 0.5) * side, 0, (z + 0.5) * side};
        squares[{x, z}].push_back(place);
    }
    std::vector<Copies*> all;
    for (auto& [square, its] : squares) {
        auto* copies = _place.add<Copies>(mesh);
        copies->place = {(square.first + 0.5) * side, 0, (square.second + 0.5) * side};
        copies->reach = reach;
        copies->set(std::move(its));
        all.push_back(copies);
    }
    return all;
}

// Models and far pictures share tint, shader and NEAR, so a change here keeps both alike where one
// gives way to the other.
Finish RetroTrees::_tree_finish(const Picture& picture, bool far) {
    const Colour tint = scorched(_place.palette.sprite, _place.burned_place, {0.3f, 0.26f, 0.24f});
    Finish finish({.picture = picture,
                   .tint = tint * AS_BY_DAY,
                   .cover = Cover::cut,
                   .facing = far ? Facing::upright : Facing::fixed,
                   .shader = "retro_tree"});
    finish.set("near", NEAR);
    finish.set("far_picture", far ? 1 : 0);
    return finish;
}
