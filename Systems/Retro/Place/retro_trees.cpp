#include "Systems/Retro/Place/retro_trees.h"

#include "Platform/Core/format.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_shadows.h"

namespace {

// Least distance between trees. Whatever is lower than 2 m stands in nobody's way.
constexpr double APART = 3, TREE = 2;
constexpr double TRUNK = 0.5, TRUNK_HEIGHT = 4;
// Trees with a model have a body up to here; over the last few metres their flat picture takes over.
constexpr double NEAR = 55, MIXED = 8;
// Where there are so many plants of a kind, they end at a distance: trees in the fog, bushes and grass when they are a
// few pixels high. Each kind of grass has a distance of its own, so that it thins out until only the ground is left.
constexpr size_t MANY_TREES = 1000, MANY_BUSHES = 500, MANY_TUFTS = 4000;
constexpr double TREE_REACH = 160, BUSH_REACH = 80, GRASS_REACH = 22, FARTHER = 8;
constexpr double GRASS = 1;
constexpr std::string_view APPLE_TREE = "Data/Art/Retro/forage/apple_tree.png";

// Under the light of a grey day, as bright as figures, which are shown without light.
constexpr Colour AS_BY_DAY{1.35f, 1.35f, 1.35f};

uint64_t cell(int64_t x, int64_t y) {
    return static_cast<uint64_t>(x) << 32 | static_cast<uint32_t>(y);
}

int64_t cell_of(double metres) {
    return static_cast<int64_t>(std::floor(metres / APART));
}

// Most of a plant's picture is air, which takes as long to draw: of each card only strips remain, as wide as their
// leaves.
std::vector<Vertex3> trimmed(const std::vector<Vertex3>& cards, const Picture& picture, int strips) {
    // Pixels: smaller copies of the picture are wider.
    constexpr int SPARE = 2;
    const Image image = picture.image();
    const double width = image.width(), height = image.height();
    std::vector<Rect> leaves;
    for (int strip = 0; strip < strips; strip++) {
        const int top = image.height() * strip / strips, bottom = image.height() * (strip + 1) / strips;
        int left = image.width(), right = 0, first = bottom, last = top;
        for (int y = std::max(top - SPARE, 0); y < std::min(bottom + SPARE, image.height()); y++)
            for (int x = 0; x < image.width(); x++)
                if (image.at(x, y).a >= 64) {
                    left = std::min(left, x);
                    right = std::max(right, x + 1);
                    first = std::min(first, y);
                    last = std::max(last, y + 1);
                }
        if (left >= right)
            continue;
        const double x = std::max(left - SPARE, 0), y = std::max(first - SPARE, top);
        leaves.push_back({x / width, y / height, (std::min(right + SPARE, image.width()) - x) / width,
                          (std::min(last + SPARE, bottom) - y) / height});
    }
    std::vector<Vertex3> all;
    for (size_t i = 0; i + 6 <= cards.size(); i += 6) {
        // Where a place of the picture stands in the world.
        const Vertex3 &a = cards[i], &b = cards[i + 1], &c = cards[i + 2];
        const Point to_b = b.spot() - a.spot(), to_c = c.spot() - a.spot();
        const double turn = to_b.x * to_c.y - to_c.x * to_b.y;
        const Point3 across = ((b.place() - a.place()) * to_c.y - (c.place() - a.place()) * to_b.y) / turn,
                     down = ((c.place() - a.place()) * to_b.x - (b.place() - a.place()) * to_c.x) / turn;
        const auto corner = [&](Point spot) {
            const Point way = spot - a.spot();
            return Vertex3(a.place() + across * way.x + down * way.y, a.normal(), spot);
        };
        for (const Rect& leaf : leaves) {
            const Vertex3 first = corner(leaf.place()), last = corner({leaf.right(), leaf.bottom()});
            all.insert(all.end(),
                       {first, corner({leaf.right(), leaf.y}), last, first, last, corner({leaf.x, leaf.bottom()})});
        }
    }
    return all;
}

// Looks up a little, as what it stands on does.
Mesh flat(const Picture& picture, const Finish& finish, double height) {
    Mesh::Part part = shapes::quad({height * picture.size().x / picture.size().y, height}, {0.5, 1}).parts()[0];
    part.finish = finish;
    part.triangles = trimmed(part.triangles, picture, 1);
    for (Vertex3& corner : part.triangles) {
        corner.ny = 0.6f;
        corner.nz = 0.8f;
    }
    return Mesh({part});
}

// Several pictures that cross each other: were each lit by itself, one would see where they meet.
Mesh leafy(const Mesh& model, const Finish& finish) {
    constexpr int STRIPS = 8;
    std::vector<Mesh::Part> parts = model.parts();
    for (Mesh::Part& part : parts) {
        part.finish = finish;
        part.triangles = trimmed(part.triangles, finish.look().picture, STRIPS);
        for (Vertex3& corner : part.triangles)
            corner.nx = corner.ny = corner.nz = 0;
    }
    return Mesh(std::move(parts));
}

std::string bare_name(const std::string& path) {
    const size_t from = path.rfind('/') + 1;
    return path.substr(from, path.rfind('.') - from);
}

// 0 for any distance.
double reach_of(const std::string& path, double height, size_t count) {
    if (height >= TREE)
        return count >= MANY_TREES ? TREE_REACH : 0;
    if (height >= GRASS)
        return count >= MANY_BUSHES ? BUSH_REACH : 0;
    // Its kinds end in their number.
    return count >= MANY_TUFTS ? GRASS_REACH + FARTHER * (bare_name(path).back() - '0') : 0;
}

Colour scorched(const Colour& tint, bool burned) {
    return burned ? tint * Colour{0.3f, 0.27f, 0.25f} : tint;
}

}

void RetroTrees::add(std::string_view path, Point at, double height) {
    auto kind = std::ranges::find(_kinds, path, &Kind::path);
    if (kind == _kinds.end())
        kind = _kinds.insert(kind, Kind{.path = std::string(path)});
    kind->waiting.push_back(Transform3::shift(raised(at)) * Transform3::scale(height));
    if (height < TREE)
        return;
    _kit.shadows->add_blot(at, height);
    _cells[cell(cell_of(at.x), cell_of(at.y))].push_back(at);
}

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
    const int wanted = count < 0 ? std::clamp(static_cast<int>(ground.width * ground.height / 6), 2, 7) : count;
    std::vector<Point> spots;
    for (int attempt = 0; attempt < wanted * 20 && static_cast<int>(spots.size()) < wanted; attempt++) {
        const double x = random.real(ground.x, ground.right());
        const Point spot{x, random.real(ground.y, ground.bottom())};
        if (room(spot) && std::ranges::none_of(spots, [&](Point other) { return other.distance(spot) < APART; }))
            spots.push_back(spot);
    }
    if (spots.empty())
        spots.push_back(ground.center());
    return spots;
}

void RetroTrees::grove(const Rect& ground, const Grove& grove) {
    Random random(text_hash(_place.map_id) + static_cast<uint32_t>(cut(ground.x * 7 + ground.y)));
    std::vector<Point> spots;
    for (size_t i = 0; i + 1 < grove.trees.size(); i += 2)
        spots.push_back(Point{grove.trees[i].real(), grove.trees[i + 1].real()} * _place.mpp);
    const bool chosen = !grove.trees.empty();
    if (!chosen)
        spots = _free_spots(ground, grove.count, random);
    for (const Point spot : spots) {
        std::string path = RetroAssets::sprite_path(worded("tree_%d", random.next() % 4));
        if (grove.apple)
            path = APPLE_TREE;
        if (!RetroAssets::texture(path))
            return;
        double height = grove.height < 0 ? random.real(8, 13) : grove.height;
        if (grove.apple)
            height = random.real(5.5, 7.5);
        add(path, spot, height);
        if (!chosen)
            continue;
        _kit.solid(Rect{spot, {}}.grown(TRUNK / 2), TRUNK_HEIGHT, "");
    }
}

void RetroTrees::thicket(const Rect& ground, const Grove& trees) {
    constexpr double INSIDE = 0.5, STEP = 1.1;
    grove(ground, trees);
    _kit.solid(ground, 3, "");
    Random random = RetroKit::draws(_place.map_id + RetroKit::key(ground.place()));
    const std::string paths[] = {RetroAssets::sprite_path(worded("bush_%d", random.whole(0, 7))),
                                 RetroAssets::sprite_path(worded("bush_%d", random.whole(0, 7)))};
    for (const Side side : SIDES) {
        const WallFace edge = retro_facade::face_of(ground.grown(-INSIDE), side);
        const Point way = (edge.right - edge.left).direction();
        for (double at = 0; at < edge.length(); at += STEP)
            add(paths[random.next() % 2], edge.left + way * at + edge.out * random.real(-0.5, 0.2),
                random.real(1.1, 1.7));
    }
}

Task<> RetroTrees::flush() {
    for (Kind& kind : _kinds) {
        co_await _kit.slice();
        if (!kind.waiting.empty())
            _plant(kind);
    }
}

std::vector<RetroTrees::Tree> RetroTrees::all() const {
    std::vector<Tree> trees;
    for (const Kind& kind : _kinds) {
        std::vector<Transform3> places = kind.waiting;
        if (kind.flat)
            places.insert(places.end(), kind.flat->places().begin(), kind.flat->places().end());
        for (const Transform3& place : places)
            trees.push_back({.path = kind.path, .at = place.origin.ground(), .height = place.y.y});
    }
    return trees;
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

void RetroTrees::_begin(Kind& kind, const Picture& picture) {
    const Colour tint = scorched(_place.palette.sprite, _kit.burned_place);
    const std::string name = bare_name(kind.path);
    const Mesh model = RetroAssets::model(name);
    const Picture skin = model.empty() ? Picture() : RetroAssets::texture(RetroAssets::model_picture_path(name));
    if (!skin) {
        kind.flat = _place.add<Copies>(standing(kind.path, tint));
        return;
    }
    Finish finish({.picture = picture,
                   .tint = tint * AS_BY_DAY,
                   .cover = Cover::cut,
                   .facing = Facing::upright,
                   .shader = "retro_tree"});
    finish.set("near", NEAR);
    finish.set("mixed", MIXED);
    kind.flat = _place.add<Copies>(flat(picture, finish, 1));
    kind.flat->nearest = NEAR - MIXED;
    kind.body =
        _place.add<Copies>(leafy(model, Finish({.picture = skin, .tint = tint * AS_BY_DAY, .cover = Cover::cut})));
    kind.body->farthest = NEAR;
}

void RetroTrees::_plant(Kind& kind) {
    const Picture picture = RetroAssets::texture(kind.path);
    std::vector<Transform3> fresh = std::exchange(kind.waiting, {});
    if (!picture)
        return;
    if (!kind.flat)
        _begin(kind, picture);
    std::vector<Transform3> all = kind.flat->places();
    all.insert(all.end(), fresh.begin(), fresh.end());
    kind.flat->farthest = reach_of(kind.path, all.front().y.y, all.size());
    kind.flat->set(all);
    if (!kind.body)
        return;
    for (Transform3& tree : all) {
        const Point3 at = tree.origin;
        // No two show the same side.
        tree = Transform3::shift(at) * Transform3::turn(std::fmod(at.x * 7.31 + at.z * 3.17, TAU)) *
               Transform3::scale(tree.y.y / kind.body->mesh.box().most.y);
    }
    kind.body->set(std::move(all));
}
