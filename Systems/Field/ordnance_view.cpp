#include "Systems/Field/ordnance_view.h"

#include <algorithm>

#include "Data/Models/combat_presentation.h"
#include "Data/Models/points.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/damage_effects.h"
#include "Systems/Field/field_sounds.h"
#include "Systems/Field/visibility.h"

namespace {

constexpr size_t MOST_SEEN = 128, MOST_PATHS = 32;
// What went off longer ago leaves nothing to see.
constexpr double LATEST = 1.2;
// Up to this age a blast still strikes the ground and the ears.
constexpr double FRESH = 0.5;
// An announced blow of a shape without a centre.
constexpr double BLOW_RADIUS = 60;

}

void ordnance_view::assemble() {
    set_updating(true);
}

void ordnance_view::_enter_place() {
    if (const std::string place = _host.place(); place != _paths_of) {
        _paths_of = place;
        _paths.clear();
    }
}

const ordnance_view::Path* ordnance_view::_known_path(std::string_view key, const std::array<double, 5>& shape) const {
    const auto found =
        std::ranges::find_if(_paths, [&](const Path& path) { return path.key == key && path.shape == shape; });
    return found == _paths.end() ? nullptr : &*found;
}

const ordnance_view::Path& ordnance_view::_keep(Path path) {
    if (_paths.size() >= MOST_PATHS)
        _paths.pop_front();
    _paths.push_back(std::move(path));
    return _paths.back();
}

const Polygon& ordnance_view::cone_path(std::string_view key, Point center, double radius, double angle, double arc,
                                        int steps) {
    _enter_place();
    const std::array shape = {center.x, center.y, radius, angle, arc};
    if (const Path* known = _known_path(key, shape))
        return known->outlines.front();
    Polygon outline;
    if (arc < PI)
        outline.push_back(center);
    for (int i = 0; i <= steps; i++) {
        const double way = angle - arc + 2 * arc * i / steps;
        const double reach = std::min(radius, _host.night_overlay->ray_limit(center, way));
        outline.push_back(center + Point{std::cos(way), std::sin(way)} * reach);
    }
    if (arc >= PI && outline.size() > 1 && outline.back().distance(outline.front()) <= 0.01)
        outline.pop_back();
    return _keep({std::string(key), shape, {std::move(outline)}}).outlines.front();
}

const std::vector<Polygon>& ordnance_view::beam_path(const Value& row) {
    _enter_place();
    const std::string key = "beam:" + row["id"].text();
    const Point origin = to_point(row["origin"]), end = to_point(row["point"]);
    const std::array shape = {origin.x, origin.y, end.x, end.y, row["radius"].real()};
    if (const Path* known = _known_path(key, shape))
        return known->outlines;
    const Point way = (end - origin).direction();
    const Point side = Point{-way.y, way.x} * row["radius"].real();
    Polygon reachable;
    for (int i = 0; i < 96; i++) {
        const double angle = TAU * i / 96;
        const double reach = std::max(0.0, _host.night_overlay->ray_limit(origin, angle) - 1);
        reachable.push_back(origin + Point{std::cos(angle), std::sin(angle)} * reach);
    }
    const Polygon band = {origin + side, end + side, end - side, origin - side};
    return _keep({key, shape, polygon::intersection(band, reachable).outlines}).outlines;
}

void ordnance_view::explode(const Value& row, double age) {
    const Value look =
        combat_presentation::spec(Value::record({{"item_id", row["weapon_id"].view()}, {"family", "grenade"}}));
    explode_at(to_point(row["point"]), row["radius"].real(), Colour::from_hex(look["color"].view()),
               look["energy"].boolean(), age, look["chemical"].boolean() ? "toxic" : "");
}

void ordnance_view::explode_at(Point point, double radius, const Colour& color, bool energy, double age,
                               std::string_view sound) {
    const Point offset = point - _host.point;
    _host.damage_fx->light(point, color, radius * 1.65, 0.35);
    if (!energy && age < FRESH) {
        _host.damage_fx->scorch(point, radius);
        const double reach = radius * 2.5;
        if (offset.length() < reach)
            _host.blast_near.emit(std::clamp(1 - offset.length() / reach, 0.0, 1.0));
    }
    explosions[_cursor] = {point, age, radius * 1.8, energy};
    _cursor = (_cursor + 1) % explosions.size();
    field_sounds::explosion(_host, !sound.empty() ? sound : energy ? "energy" : "explosion", offset);
}

void ordnance_view::_list_rows() {
    rows.clear();
    const auto list = [this](const Value& thrown) {
        for (const Value& row : thrown.items()) {
            if (row["room"].view() != _host.room || row["map_id"].view() != _host.map_id)
                continue;
            const auto same_id = [&row](const Value& known) { return known["id"] == row["id"]; };
            if (const auto known = std::ranges::find_if(rows, same_id); known != rows.end())
                *known = row;
            else
                rows.push_back(row);
        }
    };
    list(_host.projectiles);
    for (const RemotePlayer& person : _host.remote_players)
        list(person.projectiles);
}

bool ordnance_view::_first_seen(std::string id) {
    if (std::ranges::find(_seen, id) != _seen.end())
        return false;
    _seen.push_back(std::move(id));
    return true;
}

void ordnance_view::_detonate() {
    for (const Value& row : rows) {
        const double age = _host.world_time - row["detonate_at"].real();
        if (age >= 0 && _first_seen(row["id"].text()) && age < LATEST)
            explode(row, age);
    }
    for (const Value& event : _host.encounter["field"]["attack_events"].items()) {
        const double age = _host.world_time - event["at"].real();
        if (age < 0 || !_first_seen("enemy:" + event["id"].text()) || age >= LATEST)
            continue;
        const std::string_view shape = event["shape"].view();
        const double radius = event["radius"].real();
        explode_at(to_point(event["point"]),
                   shape == "line" || shape == "cone" ? std::min(BLOW_RADIUS, radius) : radius,
                   Colour::from_hex(event["color"].view(), rgb(0xffaf56)), event["energy"].boolean(), age,
                   event["sound"].view());
    }
    if (_seen.size() > MOST_SEEN)
        _seen.pop_front();
}

void ordnance_view::update(double seconds) {
    if (!_host.visible_in_tree())
        return;
    _enter_place();
    _list_rows();
    hazards = _host.encounter["field"]["hazards"];
    _detonate();
    for (Explosion& explosion : explosions)
        explosion.age += seconds;
}
