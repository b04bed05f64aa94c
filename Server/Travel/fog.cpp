#include "Server/Travel/fog.h"

#include <functional>
#include <set>

#include "Data/Models/points.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/world_clock.h"
#include "Data/Models/world_geometry.h"

namespace {

// The cells of an area whose middles are `seen`, and the regions whose centres are.
void clear(Value& profile, const Rect& area, const std::function<bool(Point)>& seen) {
    const Value before = profile["travel"];
    std::set<int64_t> cells;
    for (const Value& cell : before["explored"].items())
        cells.insert(cell.whole());
    const size_t known = cells.size();
    world_geometry::add_fog_cells(cells, area, seen);
    if (cells.size() != known)
        profile.set({"travel", "explored"}, Value::list(std::vector<Value>(cells.begin(), cells.end())));
    for (const Value& region : travel_model::map_definition("world")["regions"].items())
        if (!region["retired"].boolean() && seen(to_point(region["center"])) &&
            !before["discovered_regions"].contains(region["id"]))
            profile.add({"travel", "discovered_regions"}, region["id"]);
}

}

void fog::clear_around(Value& profile, double now) {
    const Point here = to_point(profile["travel"]["world_position"]);
    const double reach =
        travel_model::definitions()["reveal_radius"].real(0.03) * world_clock::visibility(profile, now);
    clear(profile, Rect(here, {}).grown(reach), [&](Point point) { return point.distance(here) <= reach; });
}

void fog::clear_area(Value& profile, const Value& polygon) {
    if (polygon.empty())
        return;
    Rect area(to_point(polygon[0]), {});
    for (const Value& corner : polygon.items())
        area = area.with({to_point(corner), {}});
    const Value region = Value::record({{"polygon", polygon}});
    clear(profile, area, [&](Point point) { return world_geometry::contains_region(point, region); });
}

void fog::clear_sector(Value& profile, const Value& sector) {
    const Rect area(to_point(sector["origin"]), {1, 1});
    clear(profile, area, [&](Point point) { return area.holds(point); });
}
