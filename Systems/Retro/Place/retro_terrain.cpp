#include "Systems/Retro/Place/retro_terrain.h"

#include "Platform/Core/meanwhile.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_bounds.h"
#include "Systems/Retro/Place/retro_fences.h"

namespace {

constexpr double FENCE = 1.5, SHORE = 0.12, LOW_BANK = 0.6, BANK = 1.2;
constexpr double EARTH_TILE = 1.4;

Point nearest(const Polygon& shape, Point at) {
    Point best = shape[0];
    for (size_t i = 0; i < shape.size(); i++) {
        const Point own = polygon::nearest(at, shape[i], shape[(i + 1) % shape.size()]);
        if (own.distance(at) < best.distance(at))
            best = own;
    }
    return best;
}

}

void RetroTerrain::build(RetroMeshBatch& batch) {
    const std::string own = "sets/ground_" + _kit.biome + "_bank";
    const Finish earth = RetroAssets::surface(
        Picture::exists(RetroAssets::texture_path(own)) ? own : "sets/ground_field_bank", {0.84f, 0.86f, 0.8f});
    const bool rural = RetroKit::rural(_place.room["environment"].text("village"));
    const Finish fence = _kit.fences->material(rural ? "planks" : "concrete");
    const bool low = _kit.biome == "forest" || _kit.biome == "swamp" || _place.room_id == "camp";
    for (const bool fenced : {false, true})
        for (const Value& points : _place.room[fenced ? "fences" : "blocked_polygons"].items()) {
            Polygon shape;
            for (const Value& point : points.items())
                shape.push_back(_place.m(point).ground());
            if (shape.size() < 3)
                continue;
            const bool water =
                !fenced && std::ranges::find(_place.water_polygons, shape) != _place.water_polygons.end();
            const double height = fenced ? FENCE : water ? SHORE : low ? LOW_BANK : BANK;
            _place.solids.add_prism(shape, 0, height, fenced ? "wood" : "");
            if (fenced) {
                for (const Polygon& outline : _kit.bounds->opened(shape))
                    _add_fence(batch, fence, outline, height);
            } else if (!water) {
                _add_bank(batch, earth, shape, height);
                _kit.terrain_polygons.push_back(shape);
            }
        }
}

void RetroTerrain::_add_fence(RetroMeshBatch& batch, const Finish& fence, const Polygon& outline, double height) {
    batch.polygon(fence, outline, height, 2);
    for (size_t i = 0; i < outline.size(); i++)
        batch.wall(fence, outline[i], outline[(i + 1) % outline.size()], 0, height, {2, 2});
}

void RetroTerrain::_add_bank(RetroMeshBatch& batch, const Finish& earth, const Polygon& outline, double height) {
    const std::vector<Polygon> inner = polygon::offset(outline, -0.65 * height);
    const Polygon& top = inner.size() == 1 ? inner[0] : outline;
    batch.polygon(earth, top, height, EARTH_TILE);
    const bool clockwise = polygon::area(outline) > 0;
    const Meanwhile dirty(batch.shade, RetroMeshBatch::ON_GROUND);
    for (size_t i = 0; i < outline.size(); i++) {
        Point a = outline[i], b = outline[(i + 1) % outline.size()];
        // Seen from outside, its right end comes first.
        if (!clockwise)
            std::swap(a, b);
        batch.quad3(earth, {raised(nearest(top, b), height), raised(nearest(top, a), height), raised(a), raised(b)},
                    {EARTH_TILE, EARTH_TILE});
    }
}

bool RetroTerrain::contains(const std::vector<Polygon>& polygons, Point at, double margin) {
    for (const Polygon& shape : polygons) {
        if (!polygon::holds(shape, at))
            continue;
        bool inside = true;
        for (size_t i = 0; inside && i < shape.size(); i++)
            inside = polygon::distance(at, shape[i], shape[(i + 1) % shape.size()]) >= margin;
        if (inside)
            return true;
    }
    return false;
}
