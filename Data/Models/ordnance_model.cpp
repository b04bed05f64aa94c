#include "Data/Models/ordnance_model.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "Data/Models/checks.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Platform/Core/number.h"

namespace {

constexpr double BODY = 4;
constexpr int MOST_BOUNCES = 3;
// The throw, its bounces and where it ends.
constexpr size_t MOST_PATH = MOST_BOUNCES + 2;

const Value& throwing() {
    return field_loadout::rules()["throwing"];
}

Value path_entry(Point point, double time) {
    return Value::list({point.x, point.y, time});
}

bool valid_projectile(const Value& projectile) {
    for (const char* key : {"started", "land_at", "detonate_at", "radius"})
        if (!projectile[key].is_number(0, std::numeric_limits<double>::max()))
            return false;
    const Value& path = projectile["path"];
    return projectile["id"].is_text() && projectile["weapon_id"].is_text() &&
           field_loadout::rules()["grenades"].has(projectile["weapon_id"].view()) &&
           projectile["started"].real() < projectile["land_at"].real() &&
           projectile["land_at"].real() < projectile["detonate_at"].real() && path.is_list() && path.size() >= 2 &&
           path.size() <= MOST_PATH;
}

// `field` is the field record of the travel or of an encounter.
bool valid_projectiles(const Value& field) {
    const Value projectiles = checks::given(field, "projectiles", Value::list());
    if (!projectiles.is_list() || static_cast<int64_t>(projectiles.size()) > throwing()["max_active"].whole())
        return false;
    for (const Value& projectile : projectiles.items())
        if (!valid_projectile(projectile))
            return false;
    return true;
}

}

Value ordnance_model::trajectory(Point origin, double angle, double power, std::string_view room,
                                 std::string_view map_id) {
    const Value& rules = throwing();
    const double distance = mix(rules["minimum_range"].real(), rules["maximum_range"].real(), power);
    const double duration = mix(rules["flight_min"].real(), rules["flight_max"].real(), power);
    const double bounce = rules["bounce"].real();
    const int64_t count = std::max<int64_t>(1, cut(std::ceil(distance / std::max(1.0, rules["sweep_step"].real()))));
    const geometry::Walls& walls = geometry::walls(room, map_id);
    const auto fits = [&](Point point) { return geometry::clear(point, walls, geometry::Body::walker, BODY); };

    Point point = origin;
    Point velocity = Point{std::cos(angle), std::sin(angle)} * distance;
    Value path = Value::list({path_entry(origin, 0)});
    int bounces = 0;
    for (int64_t i = 0; i < count && bounces < MOST_BOUNCES; i++) {
        const Point step = velocity / static_cast<double>(count);
        if (fits(point + step)) {
            point += step;
            continue;
        }
        path.add(path_entry(point, duration * static_cast<double>(i) / static_cast<double>(count)));
        bounces++;
        velocity.x *= fits({point.x + step.x, point.y}) ? bounce : -bounce;
        velocity.y *= fits({point.x, point.y + step.y}) ? bounce : -bounce;
    }
    path.add(path_entry(point, duration));
    return Value::record({{"point", to_value(point)}, {"path", path}, {"duration", duration}});
}

Point ordnance_model::at(const Value& path, double time) {
    for (size_t i = 1; i < path.size(); i++) {
        const double start = path[i - 1][2].real();
        const double end = path[i][2].real();
        if (end < time)
            continue;
        const double share = std::clamp((time - start) / std::max(0.0001, end - start), 0.0, 1.0);
        const Point from = to_point(path[i - 1]);
        return from + (to_point(path[i]) - from) * share;
    }
    return path.empty() ? Point{} : to_point(path[path.size() - 1]);
}

bool ordnance_model::valid(const Value& profile) {
    return valid_projectiles(profile["travel"]["cordon"]) &&
           valid_projectiles(profile["adventure"]["encounter"]["field"]);
}
