/*
 * Hangs scenery in the sky over a room whose anomaly is of a known kind, and tells how far the day
 * below it is dimmed. One table joins each kind to the method that hangs it and to its gloom, so
 * build() and gloom() go by the same row. The wood is made of copies of the trees that already
 * stand and has to come after them. Fields, road and sea each gather their quads and models in one
 * batch and commit it as a single mesh. Places are worked out on the ground plane first and then
 * raised, with y pointing up.
 */
#include "Systems/Retro/Place/retro_aloft.h"

#include <algorithm>
#include <array>
#include <map>
#include <numbers>

#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_trees.h"

namespace {

constexpr double PI = std::numbers::pi;

// The skin is the path of a picture, apart from the model's name, so that one shape can wear
// several: the red and the cream car share a model.
void put(RetroMeshBatch& batch, std::string_view model, const std::string& skin, const Transform3& where) {
    batch.mesh(RetroAssets::cutout(skin), RetroAssets::model(model), where);
}

// Wears the picture beside it.
void put(RetroMeshBatch& batch, std::string_view model, const Transform3& where) {
    put(batch, model, RetroAssets::model_picture_path(model), where);
}

// Works on a copy of the parts, so the standing mesh stays as it was. What reached from 0 up now
// reaches from 0 down, with the foot still at the origin.
Mesh turned_over(const Mesh& standing) {
    std::vector<Mesh::Part> parts = standing.parts();
    for (Mesh::Part& part : parts)
        for (size_t i = 0; i < part.triangles.size(); i++) {
            // Mirroring one axis reverses the winding of a triangle. Exchanging its last two
            // corners, once the third has been mirrored, restores it.
            part.triangles[i].y *= -1;
            // Its front stays in front.
            if (i % 3 == 2)
                std::swap(part.triangles[i], part.triangles[i - 1]);
        }
    return Mesh(std::move(parts));
}

}

// Null for a room whose anomaly is none of these. The rows are static, so a pointer to one or to
// its gloom stays valid while the program runs.
const RetroAloft::Kind* RetroAloft::_kind_of(const Value& room) {
    static const Kind KINDS[] = {
        {"forest", &RetroAloft::_hang_wood, {0.5, 0.18, 0.52, {0.05f, 0.1f, 0.08f}, 0.7}},
        {"field", &RetroAloft::_hang_fields, {0.85, 0.8, 0.85, {0.62f, 0.5f, 0.3f}, 0.35}},
        {"road", &RetroAloft::_curl_road, {0.75, 0.5, 0.7, {0.24f, 0.2f, 0.26f}, 0.5}},
        {"shore", &RetroAloft::_hang_sea, {0.65, 0.3, 0.6, {0.12f, 0.24f, 0.28f}, 0.6}},
    };
    const auto* found = std::ranges::find(KINDS, room["anomaly"]["kind"].view(), &Kind::name);
    return found == std::end(KINDS) ? nullptr : found;
}

// Depends on the room alone, so it gives the same answer before and after build().
const RetroAloft::Gloom* RetroAloft::gloom() const {
    const Kind* kind = _kind_of(_place.room);
    return kind ? &kind->gloom : nullptr;
}

Task<> RetroAloft::build() {
    if (const Kind* kind = _kind_of(_place.room)) {
        (this->*kind->hang)();
        // The scenery is laid without a pause; this is the one point at which the task can wait.
        co_await _kit.slice();
    }
}

// Forest -------------------------------------------------------------------------------------------------------------

// Over each tree one or two more grow down, of the same kind, one of them over the glades. Their roots are lost in the
// sky.
void RetroAloft::_hang_wood() {
    // Trees lower than TALL get no counterpart. ROOTS is the height from which the others hang,
    // LARGER their size against the tree below, ASIDE their distance from it.
    constexpr double TALL = 4, ROOTS = 25, LARGER = 1.45, ASIDE = 4.5;
    const Rect inner = _place.rect(_place.room["bounds"]);
    int turn = 0;
    std::map<std::string, std::vector<Transform3>, std::less<>> hanging;
    for (const RetroTrees::Tree& tree : _kit.trees->all()) {
        if (tree.height < TALL)
            continue;
        // A direction that follows from where the tree stands, so it needs no random draws. A tree
        // at (10, 4) gives 53 + 11.6 = 64.6, which leaves about 1.77 radians.
        const double way = std::fmod(tree.at.x * 5.3 + tree.at.y * 2.9, 2 * PI);
        // The counter moves only for tall trees within the bounds, since the left side is tested
        // first. Of those the first, third, fifth and so on get two; trees outside get one.
        const int count = inner.holds(tree.at) && turn++ % 2 == 0 ? 2 : 1;
        for (int i = 0; i < count; i++) {
            // The first hangs 4.5 m from the tree, the second 9 m away and 2.1 radians further
            // round, so the two do not fall together.
            const Point at = tree.at + Point{ASIDE * (1 + i), 0}.turned(way + i * 2.1);
            // Scaled first and raised afterwards, so the foot lies at ROOTS whatever the size.
            // Grouping by path lets one mesh serve all trees of a kind.
            hanging[std::string(tree.path)].push_back(Transform3::shift(raised(at, ROOTS)) *
                                                      Transform3::scale(tree.height * LARGER));
        }
    }
    for (auto& [path, places] : hanging) {
        const Picture picture = RetroAssets::texture(path);
        if (!picture)
            continue;
        Finish finish({.picture = picture,
                       .tint = _place.palette.sprite * Colour{0.9f, 1.05f, 0.95f},
                       .cover = Cover::cut,
                       .facing = Facing::upright,
                       .shader = "retro_hanging"});
        // The shader is told the same height at which the copies were placed; the two have to
        // change together.
        finish.set("roots", ROOTS);
        auto* copies = _place.add<Copies>(turned_over(RetroTrees::standing(path, {})).with(finish));
        copies->set(std::move(places));
    }
}

// Field --------------------------------------------------------------------------------------------------------------

// A piece of meadow, torn out with its earth.
void RetroAloft::_clod(RetroMeshBatch& batch, const Transform3& top, double radius, Random& random) {
    // The number of corners also sets how many random numbers a clod uses, so changing it alters
    // the clods that follow.
    constexpr int CORNERS = 9;
    // How far out and how deep each ring lies, in shares of the radius.
    constexpr std::array<Point, 4> RINGS = {Point{1, 0}, {0.92, 0.18}, {0.55, 0.6}, {0.12, 1.15}};
    const Finish grass = RetroAssets::surface("sets/ground_field_main", {1.1f, 1.1f, 1.1f}),
                 sod = RetroAssets::surface("sets/ground_field_main", {0.5f, 0.46f, 0.36f}),
                 earth = RetroAssets::surface("ground_dirt", {1.15f, 0.95f, 0.8f});
    std::array<std::array<Point3, CORNERS>, RINGS.size()> rings;
    for (size_t ring = 0; ring < RINGS.size(); ring++)
        for (int i = 0; i < CORNERS; i++) {
            // Each corner is stretched by up to 15 percent on its own, which makes the outline
            // ragged. With a radius of 5 the last ring is about 0.6 wide and 5.75 deep.
            const double turn = 2 * PI * i / CORNERS, wide = radius * RINGS[ring].x * random.real(0.85, 1.15);
            // The upper ring keeps a depth of 0, so that the meadow is flat and what it bears
            // stands on it.
            const double deep = ring == 0 ? 0 : radius * RINGS[ring].y * random.real(0.85, 1.15);
            rings[ring][i] = top({wide * std::cos(turn), -deep, wide * std::sin(turn)});
        }
    for (int i = 0; i < CORNERS; i++) {
        const int next = (i + 1) % CORNERS;
        // The centre is given twice, which makes the quad a triangle; together they form a fan
        // that closes the top.
        batch.quad3(grass, {top.origin, top.origin, rings[0][next], rings[0][i]}, {2.5, 2.5});
        for (size_t ring = 0; ring + 1 < RINGS.size(); ring++)
            batch.quad3(ring == 0 ? sod : earth,
                        {rings[ring][next], rings[ring][i], rings[ring + 1][i], rings[ring + 1][next]}, {2, 2});
    }
}

void RetroAloft::_hang_fields() {
    struct Field {
        // In shares of the room; metres above it.
        Point at;
        // A size above 1 is the height wanted for the model in metres; 1 leaves the model as large
        // as it is.
        double height, radius;
        std::string_view bears;
        double size;
    };
    constexpr Field FIELDS[] = {{{0.5, 0.34}, 8.5, 5, "tree_1", 8},      {{0.22, 0.3}, 6, 3.6, "hay_cart", 1},
                                {{0.8, 0.36}, 7, 4.2, "tractor", 1},     {{0.34, 0.62}, 10.5, 3, "apple_tree", 5},
                                {{0.68, 0.66}, 12, 3.4, "tree_2", 7},    {{0.1, 0.62}, 9, 4, "power_pole", 1},
                                {{0.92, 0.7}, 6.5, 3, "apple_tree", 5},  {{0.36, 0.12}, 13, 5.5, "tree_0", 9},
                                {{0.66, 0.1}, 10, 4.6, "power_pole", 1}, {{0.5, 0.86}, 15, 2.6, "", 1}};
    RetroMeshBatch batch;
    Random random = RetroKit::draws(_place.room_id + "/fields");
    const Size size = _place.m(_place.room["size"]).ground();
    for (const Field& field : FIELDS) {
        // In a room of 60 by 40 m the share (0.5, 0.34) gives (30, 13.6), moved by up to 3 m
        // across and 2 m along.
        const Point at{field.at.x * size.x + random.real(-3, 3), field.at.y * size.y + random.real(-2, 2)};
        // They lean toward whoever comes in: he sees what grows on them.
        const Transform3 top = Transform3::shift(raised(at, field.height + random.real(-1, 1))) *
                               Transform3::turn({random.real(0.3, 0.5), 0, random.real(-0.2, 0.2)});
        _clod(batch, top, field.radius, random);
        // A model that cannot be found comes back empty, and its clod then hangs bare. The test
        // also comes before the division by the model's height.
        const Mesh model = RetroAssets::model(field.bears);
        if (model.empty())
            continue;
        // A tree 4 m high with a size of 8 is scaled by 2.
        const double scale = field.size > 1 ? field.size / model.box().most.y : 1;
        // Scaled and turned about its own foot before the clod's transform applies, so it leans
        // with the ground it stands on.
        put(batch, field.bears, top * Transform3::turn(random.real(0, 2 * PI)) * Transform3::scale(scale));
    }
    _kit.mesh(batch.commit("aloft"));
}

// Road ---------------------------------------------------------------------------------------------------------------

// It goes north, rises, and comes back over one's head with all that stood on it.
void RetroAloft::_curl_road() {
    constexpr double RADIUS = 11, HALF = 4.2, STEP = 2, FLAT = 30;
    const Size size = _place.m(_place.room["size"]).ground();
    // The curl is half a circle, about 34.56 m of road.
    const double middle = size.x / 2, begins = size.y * 0.3, curl = PI * RADIUS;
    // Where a metre of it lies, its surface up: metres to the right, along and above it.
    const auto place = [&](double along) {
        // The angle stops at half a turn, and the metres beyond it run straight back. At 0 m the
        // road lies 0.06 high, at 17.28 m it stands upright 11 m further north, and at 34.56 m it
        // is 22.06 high and upside down. From there it sinks 6 cm with each metre.
        const double turn = std::clamp(along / RADIUS, 0.0, PI), on = std::max(0.0, along - curl);
        return Transform3::shift({middle + 1.5 * std::sin(along / 17), 0.06 + RADIUS * (1 - std::cos(turn)) - on * 0.06,
                                  begins - RADIUS * std::sin(turn) + on}) *
               Transform3::turn({turn, 0, 0});
    };
    const Finish asphalt = RetroAssets::surface("asphalt", {0.9f, 0.88f, 0.9f}),
                 earth = RetroAssets::surface("sets/ground_road_main", {0.6f, 0.55f, 0.5f}),
                 paint = RetroAssets::color({0.72f, 0.7f, 0.62f});
    RetroMeshBatch batch;
    for (double along = 0; along < curl + FLAT; along += STEP) {
        // The far edge of one piece is the near edge of the next, so the bend shows no gaps.
        const Transform3 here = place(along), next = place(along + STEP);
        const auto strip = [&](const Finish& finish, double half, double above, bool up, Size tile) {
            const Point3 a = next({-half, above, 0}), b = next({half, above, 0}), c = here({half, above, 0}),
                         d = here({-half, above, 0});
            // The second order of corners winds the other way, so that the face looks out of the
            // underside.
            batch.quad3(finish, up ? RetroMeshBatch::Corners{a, b, c, d} : RetroMeshBatch::Corners{b, a, d, c}, tile);
        };
        strip(asphalt, HALF, 0, true, {3, 3});
        strip(earth, HALF, -0.35, false, {3, 3});
        // Two pieces of three are painted: dashes of 4 m with gaps of 2 m. The paint lies 2 cm
        // above the asphalt, so the two do not flicker through each other.
        if (static_cast<int>(along / STEP) % 3 != 2)
            strip(paint, 0.08, 0.02, true, {1, 1});
        // Closes the 0.35 m between asphalt and earth along both edges, each wound to face
        // outwards.
        for (const double side : {-1.0, 1.0}) {
            const Point3 a = here({side * HALF, 0, 0}), b = next({side * HALF, 0, 0}),
                         c = next({side * HALF, -0.35, 0}), d = here({side * HALF, -0.35, 0});
            batch.quad3(earth, side > 0 ? RetroMeshBatch::Corners{a, b, c, d} : RetroMeshBatch::Corners{b, a, d, c},
                        {1, 1});
        }
    }
    // Lamps stand at 8, 20, 32, 44 and 56 m; the last two are past the curl and hang head down.
    for (double along = 8; along < curl + FLAT; along += 12)
        put(batch, "lamp_post", place(along) * Transform3::shift({HALF - 0.4, 0, 0}) * Transform3::turn(PI));
    struct Ride {
        std::string_view model, paint;
        double along, aside, turn;
    };
    // The first car is still on the bend, at 14 / 11 = 1.27 radians; the others lie beyond 34.56
    // m, overhead.
    constexpr Ride RIDES[] = {{"car_side", "car_red", 14, -1.6, 1.5},
                              {"trolleybus_side", "trolleybus_side", 38, 1.5, 1.62},
                              {"car_side", "car_cream", 50, -1.7, 1.4},
                              {"car_wreck", "car_wreck", 57, 1.2, 2.2}};
    for (const Ride& ride : RIDES)
        put(batch, ride.model, RetroAssets::sprite_path(ride.paint),
            place(ride.along) * Transform3::shift({ride.aside, 0, 0}) * Transform3::turn(ride.turn));
    _kit.mesh(batch.commit("aloft"));
}

// Shore --------------------------------------------------------------------------------------------------------------

// Its boats lie at anchor over one's head.
void RetroAloft::_hang_sea() {
    constexpr double LEVEL = 17, BEYOND = 140, TILE = 3.5;
    const Size size = _place.m(_place.room["size"]).ground();
    RetroMeshBatch batch;
    Finish water({.tint = {0.75f, 0.95f, 1}, .shader = "retro_water"});
    water.set("water_texture", RetroAssets::texture(RetroAssets::texture_path("sets/ground_river_variant")));
    // The water reaches 140 m past the room on each side, which keeps its edge far from whoever
    // stands below.
    batch.flat(water, Rect({}, size).grown(BEYOND), LEVEL, TILE, false);
    const Finish iron = RetroAssets::color({0.16f, 0.17f, 0.18f});
    Random random = RetroKit::draws(_place.room_id + "/boats");
    constexpr Point BOATS[] = {{0.3, 0.32}, {0.52, 0.44}, {0.74, 0.3}, {0.2, 0.62},
                               {0.66, 0.7}, {0.9, 0.6},   {0.46, 0.14}};
    for (const Point share : BOATS) {
        const Point at{share.x * size.x + random.real(-3, 3), share.y * size.y + random.real(-2, 2)};
        // Half a turn about the z axis puts the boat upside down, so it floats on the underside of
        // the water.
        put(batch, "boat",
            Transform3::shift(raised(at, LEVEL + 0.1)) * Transform3::turn({0, random.real(0, 2 * PI), PI}) *
                Transform3::scale(1.5));
        const Point foot = at + Point{random.real(-2, 2), random.real(-2, 2)};
        constexpr double LINK = 0.5, LOWEST = 2.3, ANCHOR = 1.3;
        // The chain begins where the anchor ends, at 2.3 + 1.3 = 3.6 m, and its last link starts
        // at 15.6 m.
        for (double high = LOWEST + ANCHOR; high < LEVEL - 1; high += LINK) {
            // Every other link is turned.
            const bool across = static_cast<int>(high / LINK) % 2 != 0;
            // The lowest link is right over the anchor; higher ones shift towards the boat, so the
            // chain slants.
            const Point mid = foot + (at - foot) * ((high - LOWEST - ANCHOR) / LEVEL),
                        wide = across ? Point{0.08, 0.045} : Point{0.045, 0.08};
            batch.box({mid - wide, wide * 2}, high, high + LINK, RetroMeshBatch::sides(iron, {1, 1}));
        }
        put(batch, "anchor", Transform3::shift(raised(foot, LOWEST)) * Transform3::turn(random.real(0, 2 * PI)));
    }
    _kit.mesh(batch.commit("aloft"));
}
