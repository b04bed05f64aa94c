// retro_terrain.cpp
#include "Systems/Retro/retro_terrain.h"

void RetroTerrain::build(RetroMeshBatch&) {}

// A single polygon has to hold the point with the whole margin; two that overlap don't add up.
bool RetroTerrain::contains(const std::vector<Polygon>& polygons, Point at, double margin) {
    for (const Polygon& shape : polygons) {
        if (!polygon::holds(shape, at))
            continue;
        bool inside = true;
        // The modulo closes the outline, from the last corner to the first.
        for (size_t i = 0; inside && i < shape.size(); i++)
            inside = polygon::distance(at, shape[i], shape[(i + 1) % shape.size()]) >= margin;
        if (inside)
            return true;
    }
    return false;
}
