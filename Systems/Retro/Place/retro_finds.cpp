/*
 * Builds the mesh of one searchable thing on a rectangle of ground and makes that ground solid.
 * add picks a builder by kind from a table of member functions, and a short-lived Find carries the
 * batch, the ground and the look for that one call. Most builders work in a frame of their own,
 * first along the ground's longer side, then across, with the middle at zero, and _at turns this
 * into the place's coordinates. The number that a builder returns becomes the height of the solid,
 * so shape and blocking are set together.
 */
#include "Systems/Retro/Place/retro_finds.h"

#include <map>

#include "Data/Models/piece_kinds.h"
#include "Platform/Core/number.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_fences.h"
#include "Systems/Retro/Place/retro_vehicles.h"

namespace {

// One thing on its ground: along its longer side, across, and up.
class Find {
public:
    // Square ground counts as lying along x. Ground of 2 by 1 and of 1 by 2 both give a length of
    // 2 and a width of 1; only _lies differs.
    Find(RetroKit& kit, RetroMeshBatch& batch, const Rect& ground, std::string_view look)
        : _kit(kit),
          _batch(batch),
          _ground(ground),
          _look(look),
          _lies(ground.width >= ground.height),
          _length(std::max(ground.width, ground.height)),
          _width(std::min(ground.width, ground.height)) {}

    // Each returns how high it blocks.
    double chest() {
        const Finish wood = _kit.fences->material("planks"), iron = _dark();
        // The body ends at 0.48 and the lid begins at 0.5, which leaves a dark line between them.
        // The lid stands out by 0.03 on each side.
        _box(0, 0, _length, _width, 0, 0.48, wood);
        _box(0, 0, _length + 0.06, _width + 0.06, 0.5, 0.62, wood);
        // The bands are 0.01 farther out than the lid on each side and 0.02 higher, so that their
        // faces don't fall into the same plane as the wood.
        for (const double at : {-0.32, 0.32})
            _box(at * _length, 0, 0.07, _width + 0.08, 0, 0.64, iron);
        _box(0, 0, 0.12, _width + 0.1, 0.4, 0.56, iron);
        return 0.62;
    }

    double locker() {
        constexpr double HIGH = 1.85;
        const Finish sheet = _steel({0.62f, 0.72f, 0.66f}), dark = _dark();
        _box(0, 0, _length, _width, 0.08, HIGH, sheet);
        _box(0, 0, _length - 0.06, _width - 0.06, 0, 0.08, dark);
        // Doors on both sides, one of them ajar.
        const int doors = std::max(1, static_cast<int>(std::round(_length / 0.5)));
        // Seams between doors only, so one door has none. A length of 1.5 gives three doors with
        // seams at -0.25 and 0.25.
        for (int i = 1; i < doors; i++)
            _box((static_cast<double>(i) / doors - 0.5) * _length, 0, 0.02, _width + 0.01, 0.16, HIGH - 0.08, dark);
        // For the same three doors the middles are -0.5, 0 and 0.5. Each box runs through the
        // whole width and stands out a little, so one box makes a handle or a slit on both sides.
        for (int i = 0; i < doors; i++) {
            const double middle = ((i + 0.5) / doors - 0.5) * _length;
            _box(middle + 0.12, 0, 0.03, _width + 0.05, 0.95, 1.1, dark);
            for (const double low : {1.5, 1.58, 1.66})
                _box(middle, 0, 0.22, _width + 0.012, low, low + 0.025, dark);
        }
        // The open door starts at a corner and reaches 0.42 beyond the ground. Only the ground
        // itself is made solid, so this door doesn't block.
        const double edge = _length / 2, hinge = _width / 2;
        _panel({edge, hinge}, {edge + 0.12, hinge + 0.42}, 0.12, HIGH - 0.04, sheet);
        return HIGH;
    }

    double bin() {
        const double radius = 0.4 * _width;
        const Finish stone = _kit.facade("brick_village", "floor", RetroAssets::surface("plaster"));
        // Open at the top, with the dark disc at 0.5 as its inside. On a width of 1 the radius is
        // 0.4 and the rim's 0.448, which still lies within the ground.
        _upright({.bottom = 0.7 * radius, .top = radius, .height = 0.66, .sides = 8, .upper_end = false}, 0, stone);
        _upright({.bottom = 0.9 * radius, .top = 0.9 * radius, .height = 0.02, .sides = 8}, 0.5, _dark());
        _upright({.bottom = 1.12 * radius, .top = 1.12 * radius, .height = 0.06, .sides = 8, .upper_end = false}, 0.62,
                 stone);
        _box(0.05, 0.02, 0.2, 0.14, 0.5, 0.7, RetroAssets::color({0.6f, 0.55f, 0.42f}));
        return 0.7;
    }

    double bag() {
        // The model gets the ground as it is, without this class's frame. The height returned is
        // fixed and not measured on the model.
        const Finish skin = RetroAssets::cutout(RetroAssets::model_picture_path("stash_backpack"));
        _kit.vehicles->model(_batch, "stash_backpack", skin, _ground, 1.6);
        return 0.5;
    }

    // Steepest in the middle, with lumps at its foot.
    double heap() {
        // Every look but "grain" gives coal, an empty one too.
        const bool coal = _look != "grain";
        const Finish stuff = coal ? RetroAssets::surface("ground_dirt", {0.34f, 0.34f, 0.37f})
                                  : RetroAssets::surface("ground_dirt", {1.25f, 1.05f, 0.6f});
        // A width of 2 gives a height of 0.9; from about 2.44 on it stays at 1.1.
        const double high = std::min(0.45 * _width, 1.1);
        // The cylinder is 1 wide at its foot and 1 high, so the scale is its final size. _at swaps
        // only positions, therefore the scale has to swap length and width itself. Half the height
        // lifts its foot to the ground.
        const auto cone = [&](double along, double across, double size, double height) {
            const Mesh shape = shapes::cylinder({.bottom = 0.5, .top = 0.08, .height = 1, .sides = 9});
            const Point at = _at(along, across);
            _batch.mesh(stuff, shape,
                        Transform3::shift(raised(at, height / 2)) *
                            Transform3::scale(_lies ? Point3{size * _length, height, size * _width}
                                                    : Point3{size * _width, height, size * _length}));
        };
        // The smaller cones reach to -0.495 and 0.5 of the length, so the heap doesn't leave its
        // ground. Change their offsets and sizes together.
        cone(0, 0, 0.92, high);
        cone(-0.22 * _length, 0.1 * _width, 0.55, 0.8 * high);
        cone(0.26 * _length, -0.12 * _width, 0.48, 0.62 * high);
        // Steps of 2.4 radians, about 137 degrees, scatter the seven lumps around the foot instead
        // of lining them up. Grain has none.
        for (int i = 0; coal && i < 7; i++) {
            const double angle = i * 2.4;
            _box(0.47 * _length * std::cos(angle), 0.47 * _width * std::sin(angle), 0.16, 0.13, 0, 0.1, stuff);
        }
        return high;
    }

    // Off a harvester, with some grain left in it.
    double hopper() {
        constexpr double LEGS = 0.4, HIGH = 1.35;
        const Finish sheet = _steel({0.95f, 0.42f, 0.3f});
        const double radius = 0.5 * _width;
        for (const double along : {-0.34, 0.34})
            for (const double across : {-0.34, 0.34})
                _box(along * _length, across * _width, 0.07, 0.07, 0, HIGH - 0.3, _dark());
        _upright({.bottom = 0.3 * radius, .top = radius, .height = HIGH - LEGS, .sides = 8, .upper_end = false}, LEGS,
                 sheet);
        _upright({.bottom = 1.05 * radius, .top = 1.05 * radius, .height = 0.08, .sides = 8, .upper_end = false},
                 HIGH - 0.06, sheet);
        // The grain's foot is at 1.21. There the funnel has 0.3 + 0.7 * 0.81 / 0.95 of its radius,
        // about 0.9, so the mound meets the wall without a gap.
        _upright({.bottom = 0.9 * radius, .top = 0.2 * radius, .height = 0.16, .sides = 8}, HIGH - 0.14,
                 RetroAssets::surface("ground_dirt", {1.25f, 1.05f, 0.6f}));
        return HIGH;
    }

    // One looks down into the dark between its rims.
    double pit() {
        constexpr double RIM = 0.16, HIGH = 0.14;
        const Finish stone = _kit.facade("brick_village", "floor", RetroAssets::surface("plaster"));
        // Each pass lays one long and one short rim. They are moved in by half a rim, so that
        // their outer faces lie on the ground's edge.
        for (const double side : {-1.0, 1.0}) {
            _box(0, side * (_width - RIM) / 2, _length, RIM, 0, HIGH, stone);
            _box(side * (_length - RIM) / 2, 0, RIM, _width, 0, HIGH, stone);
        }
        // Shrunk by the rim's width, so the ground must be more than 0.32 wide both ways for any
        // dark to remain.
        _batch.flat(RetroAssets::color({0.03f, 0.03f, 0.035f}), _ground.grown(-RIM), 0.02, 1);
        const Finish planks = _kit.fences->material("planks");
        for (const double at : {-0.36, -0.27, 0.1})
            _box(at * _length, 0, 0.22, _width, HIGH, HIGH + 0.05, planks);
        // The ends of its ladder.
        for (const double across : {-0.18, 0.18})
            _box(0.4 * _length, across, 0.05, 0.05, 0, 0.75, _dark());
        _box(0.4 * _length, 0, 0.04, 0.36, 0.5, 0.54, _dark());
        // Above the planks, which end at 0.19, but below the ladder's ends at 0.75.
        return 0.3;
    }

    // It has come down on one edge; its railing leans over it.
    double balcony() {
        constexpr double EDGE = 0.75, THICK = 0.16;
        const Finish slab = _kit.facade("brick_village", "floor", RetroAssets::surface("plaster")), iron = _dark();
        const double l = _length / 2, w = _width / 2;
        const auto at = [this](double along, double across, double up) { return raised(_at(along, across), up); };
        // Draws the face in both windings, so that it is seen from either side.
        const auto side = [&](Point3 a, Point3 b, Point3 c, Point3 d) {
            _batch.quad3(slab, {a, b, c, d}, {2, 2});
            _batch.quad3(slab, {b, a, d, c}, {2, 2});
        };
        // The edge at -w is up, 0.75 at one end and 0.55 at the other; the edge at w nearly
        // touches the ground.
        const Point3 a = at(-l, -w, EDGE), b = at(l, -w, EDGE - 0.2), c = at(l, w, 0.04), d = at(-l, w, 0.04),
                     down{0, THICK, 0};
        side(a, b, c, d);
        side(a - down, b - down, b, a);
        // A repeated corner makes a triangle of the quad: the slab's thickness runs out where it
        // meets the ground.
        side(d, a, a - down, d);
        side(b, c, c, b - down);
        // Nine bars from end to end. Their heights go round 0.85, 0.81 and 0.77, so the railing
        // looks battered. The division must stay a floating one, or bars would fall together.
        for (int i = 0; i <= 8; i++) {
            const double along = (i / 4.0 - 1) * (l - 0.05);
            _panel({along, w - 0.1}, {along + 0.05, w - 0.1}, 0, 0.85 - 0.04 * (i % 3), iron);
        }
        _box(0, w - 0.1, _length - 0.1, 0.05, 0.8, 0.86, iron);
        for (const double along : {-0.7, 0.1, 0.6})
            _box(along * l, 0.55 * w, 0.35, 0.28, 0, 0.2, slab);
        return 0.85;
    }

    // Keel up.
    double boat() {
        const Finish wood =
            _look == "salt" ? RetroAssets::surface("plaster", {1.1f, 1.1f, 1.06f}) : _kit.fences->material("planks");
        // The hull's height follows its width: 2 across gives 0.7.
        const double l = _length / 2, w = _width / 2, keel = 0.3 * _width + 0.1;
        // Five ribs: where each stands in half lengths, its share of the half width, and its share
        // of the keel's height. The last, 0.05 wide, makes the pointed end. All three lists must
        // keep the same length.
        const double from[] = {-1, -0.6, 0, 0.6, 1}, wide[] = {0.55, 0.95, 1, 0.8, 0.05},
                     high[] = {0.8, 1, 1, 0.9, 0.5};
        for (int i = 0; i < 4; i++)
            for (const double side : {-1.0, 1.0}) {
                const auto point = [&](int n, double share, double up) {
                    return raised(_at(from[n] * l, side * share * wide[n] * w), up * keel * high[n]);
                };
                const auto strake = [&](double low, double low_up, double top, double top_up) {
                    const Point3 a = point(i, top, top_up), b = point(i + 1, top, top_up),
                                 c = point(i + 1, low, low_up), d = point(i, low, low_up);
                    _batch.quad3(wood, {a, b, c, d}, {1.4, 0.7});
                    _batch.quad3(wood, {b, a, d, c}, {1.4, 0.7});
                };
                // Two planks on each side between neighbouring ribs: from the rim on the ground to
                // 0.72 of the height, then to the middle line, where both sides meet.
                strake(1, 0, 0.75, 0.72);
                strake(0.75, 0.72, 0, 1);
            }
        // Covers the seam along the middle, from -0.95 to 0.75 of the half length.
        _box(-0.1 * l, 0, 1.7 * l, 0.06, keel - 0.06, keel + 0.04, _dark());
        return keel;
    }

private:
    static Finish _dark() { return RetroAssets::color({0.15f, 0.15f, 0.15f}); }
    static Finish _steel(const Colour& tint) {
        return RetroAssets::surface("sets/kiosk_garage_wall2", tint, {0.3f, 0.32f, 0.3f});
    }

    // On ground that lies along y the two coordinates are swapped: around the centre (10, 5), 0.5
    // along and 0.2 across is (10.2, 5.5). This mirrors the frame instead of turning it, so a
    // face's winding flips between the two cases. Faces built from these points are therefore
    // drawn from both sides.
    Point _at(double along, double across) const {
        return _ground.center() + (_lies ? Point{along, across} : Point{across, along});
    }
    // Length and width are around the middle, but low and high are heights above the ground, not a
    // size.
    void _box(double along, double across, double length, double width, double low, double high, const Finish& finish) {
        const Size size = _lies ? Size{length, width} : Size{width, length};
        RetroMeshBatch::Sides sides = RetroMeshBatch::sides(finish, {1, 1});
        sides.top = {finish, {1, 1}};
        _batch.box({_at(along, across) - size / 2, size}, low, high, sides);
    }
    // Seen from both sides.
    void _panel(Point from, Point to, double low, double high, const Finish& finish) {
        const Point a = _at(from.x, from.y), b = _at(to.x, to.y);
        _batch.wall(finish, a, b, low, high, {1, 1});
        _batch.wall(finish, b, a, low, high, {1, 1});
    }
    // Stands on the ground's centre with its foot at low. Being round, it needs no swap of its
    // axes.
    void _upright(const shapes::Cylinder& shape, double low, const Finish& finish) {
        _batch.mesh(finish, shapes::cylinder(shape),
                    Transform3::shift(raised(_ground.center(), low + shape.height / 2)));
    }

    RetroKit& _kit;
    RetroMeshBatch& _batch;
    const Rect _ground;
    // Only a view: the caller's text must live as long as the Find, which add keeps for one call.
    const std::string_view _look;
    const bool _lies;
    const double _length, _width;
};

// A new builder is reached only through an entry here, under the name that callers give as the
// kind.
const std::map<std::string_view, double (Find::*)()> FINDS = {
    {"chest", &Find::chest},     {"locker", &Find::locker}, {"bin", &Find::bin},
    {"bag", &Find::bag},         {"heap", &Find::heap},     {"pit", &Find::pit},
    {"balcony", &Find::balcony}, {"boat", &Find::boat},     {"hopper", &Find::hopper}};

}

void retro_finds::add(RetroKit& kit, RetroMeshBatch& batch, const Rect& ground, std::string_view kind,
                      std::string_view look) {
    // An unknown kind leaves neither a mesh nor a solid.
    const auto found = FINDS.find(kind);
    if (found == FINDS.end())
        return;
    Find find(kit, batch, ground, look);
    // The builder runs while the arguments are worked out, so the mesh is in the batch before the
    // ground becomes solid.
    kit.solid(ground, (find.*found->second)(), piece_kinds::of(kind).made_of);
}
