// retro_scatter.cpp
#include "Systems/Retro/retro_scatter.h"

#include "Platform/Core/format.h"
#include "Systems/Retro/retro_assets.h"
#include "Systems/Retro/retro_ground.h"
#include "Systems/Retro/retro_terrain.h"
#include "Systems/Retro/retro_trees.h"

namespace {

struct Growth {
    std::string_view picture;
    uint32_t kinds;
    double height;
    // Square metres for each.
    double ground;
    bool is_tree;
};
// A row's pictures run from `picture_0` to one below `kinds`, so trees are drawn from tree_0 to
// tree_3. Both rows share one random sequence: changing the first also moves what the second
// places.
constexpr Growth GROWTHS[] = {{"tree", 4, 11, 45, true}, {"grass", 6, 0.55, 7, false}};
// Trees stand around the room too, that far out.
constexpr double AROUND = 25;

bool holds(const std::vector<Rect>& lanes, Point at) {
    return std::ranges::any_of(lanes, [at](const Rect& lane) { return lane.holds(at); });
}

}

Task<> RetroScatter::scatter() {
    if (!_place.ground->has_mask())
        co_return;
    // Seeded by the map's id and drawn in a fixed order, so an added or removed draw shifts all
    // growth after it.
    Random random = RetroKit::draws(_place.map_id);
    const Rect inner = _place.rect(_place.room["bounds"]), outer = inner.grown(AROUND);
    // Inside the room nothing grows within 4 m of the spawn or of an object with a point, so
    // neither gets hidden.
    std::vector<Point> kept = {_place.m(_place.room["spawn"]).ground()};
    for (const Value& object : _place.room["objects"].items())
        if (object["point"].size() >= 2)
            kept.push_back(_place.m(object["point"]).ground());
    const auto is_free = [&](Point at, const Growth& growth) {
        const bool inside = inner.holds(at);
        // Within the room trees grow on raised ground only, where nobody walks.
        if (growth.is_tree ? inside && !RetroTerrain::contains(_kit.terrain_polygons, at, 1) : !inside)
            return false;
        // These refusals hold on both sides of the room's edge, while roads, solids and kept
        // points are looked at just within it.
        if (_place.ground->in_water(at) || _place.ground->planned_ground(at) || holds(_kit.gate_lanes, at))
            return false;
        if (inside && (_place.ground->road_at(at) > 0.25 || _place.ground->near_solid(at, 1.5) ||
                       std::ranges::any_of(kept, [at](Point point) { return point.distance(at) < 4; })))
            return false;
        // Grass skips the spacing test and may stand right beside a tree.
        return !growth.is_tree || _kit.trees->room(at);
    };
    for (const Growth& growth : GROWTHS) {
        // The count comes from the room alone, though spots are drawn over the wider `outer`: a
        // room of 30 by 30 m wants 900 / 45 = 20 trees, spread over 80 by 80 m.
        const int wanted = static_cast<int>(inner.width * inner.height / growth.ground);
        // Twelve tries for each wanted plant bound the loop; a crowded place ends with fewer.
        for (int attempt = 0, placed = 0; attempt < wanted * 12 && placed < wanted; attempt++) {
            // Counts tries, not plants, so a long run of refused spots yields as well.
            if (attempt % 32 == 0)
                co_await _kit.slice();
            const double x = random.real(outer.x, outer.right());
            const Point at{x, random.real(outer.y, outer.bottom())};
            if (!is_free(at, growth))
                continue;
            const std::string key = format("%s_%d", growth.picture, random.next() % growth.kinds);
            // Grass ends up at 0.69 m at most, too low for RetroTrees to enter it among the trees
            // that need room.
            _kit.trees->add(RetroAssets::sprite_path(key), at, growth.height * random.real(0.85, 1.25));
            placed++;
        }
    }
}

void RetroScatter::add_bushes() {}

void RetroScatter::rubble(const Rect&, double) {}

void RetroScatter::add_forage() {}

void RetroScatter::add_anomaly_exit() {}

Finish RetroScatter::prop_material(std::string_view path, const Colour& paint) {
    // A reference into the map, so filling it below stores the finish; an empty one marks a key
    // seen for the first time.
    Finish& known = _prop_materials[std::string(path) + ":" + paint.hex()];
    if (!known) {
        // The look is changed on a copy, which leaves the cut-out from RetroAssets as it was.
        known = RetroAssets::cutout(path, {0.3f, 0.2f, 0.15f}, _place.palette.sprite * paint).copy();
        FinishLook look = known.look();
        look.lit = false;
        known.set_look(std::move(look));
        _kit.track(known);
    }
    return known;
}

void RetroScatter::update_forage(const Value&) {}

void RetroScatter::dim_heaps(const Colour&) {}
