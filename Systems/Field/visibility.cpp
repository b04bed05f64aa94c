#include "Systems/Field/visibility.h"

#include <algorithm>

#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/vision_model.h"
#include "Data/Models/world_clock.h"
#include "Platform/Core/polygon.h"
#include "Systems/Field/ambient_camps.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/damage_effects.h"
#include "Systems/Settings/runtime_settings.h"

namespace {

constexpr size_t MOST_LIGHTS = 4;
constexpr std::array<size_t, 3> RAYS = {128, 192, 256};
// What isn't lit at least so much isn't seen.
constexpr double FAINTEST = 0.08;
// So near the character feels what he can't see.
constexpr double NEAR = 240;
// The lamp hangs at the chest: so far toward -y, for a figure of scale 1.
constexpr double LAMP_HEIGHT = 46;

double plain_beam(Point offset, double facing, double radius, double half_width) {
    const double distance = offset.length() / std::max(1.0, radius);
    const double separation = std::abs(wrapped(offset.angle() - facing)) / std::max(0.01, half_width);
    return (1 - smoothstep(0.16, 1, separation)) * (1 - smoothstep(0.52, 1, distance)) /
           (1 + 1.1 * distance * distance);
}

Point unit(double angle) {
    return {std::cos(angle), std::sin(angle)};
}

// Where along the ray from the origin the segment is met; infinite where it isn't.
double meeting(Point way, Point from, Point to) {
    const Point edge = to - from;
    const double turn = way.cross(edge);
    if (std::abs(turn) < 0.00001)
        return std::numeric_limits<double>::infinity();
    const double along = from.cross(edge) / turn, share = from.cross(way) / turn;
    return along >= 0 && share >= 0 && share <= 1 ? along : std::numeric_limits<double>::infinity();
}

}

void visibility::assemble() {
    set_updating(true);
    set_late(true);
    runtime_settings::hear(this, runtime_settings::About::graphics, &visibility::refresh_preferences);
    refresh_preferences();
}

void visibility::refresh_preferences() {
    const size_t rays = RAYS[static_cast<size_t>(runtime_settings::setting("graphics_quality").whole())];
    _directions.clear();
    for (size_t i = 0; i < rays; i++)
        _directions.push_back(unit(TAU * static_cast<double>(i) / static_cast<double>(rays)));
    for (Fan& fan : _fans)
        fan = {std::vector(rays, ray_range), {}};
}

void visibility::_know_walls() {
    const std::string place = _host.place();
    if (place == _place)
        return;
    _place = place;
    _edges.clear();
    for (Fan& fan : _fans)
        fan.known = false;
    const Value& room = geometry::room_data(_host.room, _host.map_id);
    const auto close = [this](const Polygon& shape) {
        for (size_t i = 0; i < shape.size(); i++)
            _edges.push_back({shape[i], shape[(i + 1) % shape.size()]});
    };
    const auto box = [&close](const Rect& rect) {
        close({rect.place(), {rect.right(), rect.y}, {rect.right(), rect.bottom()}, {rect.x, rect.bottom()}});
    };
    for (const Value& solid : room["solids"].items())
        box(to_rect(solid));
    if (!room.is_null())
        box(to_rect(room["bounds"]));
    for (const Value& barrier : room["collision_polygons"].items()) {
        Polygon shape;
        for (const Value& point : barrier.items())
            shape.push_back(to_point(point));
        close(shape);
    }
}

bool visibility::_underground() const {
    return geometry::room_data(_host.room, _host.map_id)["underground"].boolean();
}

double visibility::_night() const {
    return _host.room == "yard" || _host.map_id == "world" ? world_clock::darkness(_host.world_time) : 0;
}

Point visibility::_eye() const {
    return _host.point + _host.visual_offset;
}

double visibility::ray_limit(Point origin, double angle) {
    _know_walls();
    const Point way = unit(angle);
    double nearest = ray_range;
    for (const Edge& edge : _edges)
        nearest = std::min(nearest, meeting(way, edge.from - origin, edge.to - origin));
    return nearest;
}

void visibility::_sample(Fan& fan, Point origin) {
    const auto rays = static_cast<int64_t>(_directions.size());
    std::ranges::fill(fan.reach, ray_range);
    for (const Edge& edge : _edges) {
        const Point from = edge.from - origin, to = edge.to - origin;
        // Only the rays between the ends of the edge, seen from the origin, can meet it.
        const double start = from.angle(), turn = wrapped(to.angle() - start);
        const double per_angle = static_cast<double>(rays) / TAU;
        const auto first = static_cast<int64_t>(std::ceil(std::min(start, start + turn) * per_angle));
        const auto last = static_cast<int64_t>(std::floor(std::max(start, start + turn) * per_angle));
        for (int64_t ray = first; ray <= last; ray++) {
            const auto i = static_cast<size_t>(modulo(ray, rays));
            fan.reach[i] = std::min(fan.reach[i], meeting(_directions[i], from, to));
        }
    }
    fan.origin = origin;
    fan.known = true;
    fan.sampled_at = _clock;
}

bool visibility::_follow(Fan& fan, Point origin, double moved, double pause) {
    if (fan.known && (fan.origin.distance(origin) <= moved || _clock - fan.sampled_at < pause))
        return false;
    _sample(fan, origin);
    return true;
}

double visibility::_reach(const Fan& fan, Point way) const {
    const double angle = way.angle() < 0 ? way.angle() + TAU : way.angle();
    const size_t rays = fan.reach.size();
    const size_t ray = static_cast<size_t>(angle / TAU * static_cast<double>(rays)) % rays;
    return std::min(fan.reach[ray], fan.reach[(ray + 1) % rays]);
}

double visibility::beam_strength(Point offset, double facing, double radius, double half_width, bool lamp) {
    const double strength = plain_beam(offset, facing, radius, half_width);
    if (!lamp)
        return strength;
    return strength + 0.12 * plain_beam(offset, facing, radius * 0.72, half_width * 1.55) * (1 - strength);
}

visibility::Mount visibility::flashlight_mount(const RemotePlayer& person) const {
    return {person.point - Point{0, LAMP_HEIGHT * _host.player_scale()}, person.aim};
}

visibility::Mount visibility::flashlight_mount() const {
    return {_eye() - Point{0, LAMP_HEIGHT * _host.player_scale()}, _host.aim_angle};
}

bool visibility::beam_unblocked(Point at, Point feet) {
    return ray_limit(feet, (at - feet).angle()) >= at.distance(feet) + 1;
}

bool visibility::can_see(Point point) {
    _know_walls();
    const bool underground = _underground(), goggles = vision_model::active(profile, "nvg");
    if (!underground && _night() <= 0.01 && !goggles)
        return true;
    const Point offset = point - _eye();
    if (_fans[EYE].known && offset.length() > _reach(_fans[EYE], offset) + 2)
        return false;
    if (!underground && offset.length() <= NEAR)
        return true;
    return _seen_by_devices(point) || _lit(point) || !underground;
}

bool visibility::_seen_by_devices(Point point) {
    const auto shines = [this](const char* kind, Point from, double facing) {
        const Value rules = vision_model::spec(profile, kind);
        return beam_strength(from, facing, rules["range_m"].real() / geometry::METERS_PER_PIXEL,
                             rules["cone_degrees"].real() * PI / 360,
                             kind == std::string_view("flashlight")) >= FAINTEST;
    };
    if (vision_model::active(profile, "nvg") && shines("nvg", point - _eye(), _visible_aim))
        return true;
    const Fan& lamp = _fans[OWN_LAMP];
    if (!vision_model::active(profile, "flashlight") || !lamp.clear)
        return false;
    const Mount mount = flashlight_mount();
    const Point from = point - mount.at;
    return (!lamp.known || from.length() <= _reach(lamp, from) + 1) && shines("flashlight", from, mount.facing);
}

bool visibility::_lit(Point point) const {
    return std::ranges::any_of(active_lights, [&](const Light& light) {
        const Point from = point - light.point;
        const double strength = light.cone >= PI - 0.01
                                    ? 1 - smoothstep(0.2 * light.radius, light.radius, from.length())
                                    : beam_strength(from, light.angle, light.radius, light.cone, true);
        return strength * light.energy >= FAINTEST && from.length() <= _reach(_fans[light.row], from) + 1;
    });
}

void visibility::refresh() {
    _know_walls();
    const bool lamp = vision_model::active(profile, "flashlight");
    if (!_underground() && _night() <= 0.001 && !lamp && !vision_model::active(profile, "nvg")) {
        active_lights.clear();
        return;
    }
    _follow(_fans[EYE], _eye(), 0.5, 1.0 / 30);
    if (lamp) {
        Fan& own = _fans[OWN_LAMP];
        const Point at = flashlight_mount().at;
        const bool jumped = own.known && own.origin.distance(at) > 4;
        _follow(own, at, 0.5, jumped ? 0 : 1.0 / 30);
        own.clear = beam_unblocked(at, _eye());
    }
    _gather_lights();
}

void visibility::_gather_lights() {
    active_lights.clear();
    const auto next_row = [this] { return active_lights.size() + 1; };
    for (const RemotePlayer& person : _host.remote_players) {
        const Value& lamp = person.vision["flashlight"];
        if (active_lights.size() >= MOST_LIGHTS)
            return;
        if (person.health <= 0 || lamp.empty() || person.point.distance(_eye()) > ray_range)
            continue;
        const Mount mount = flashlight_mount(person);
        Fan& fan = _fans[next_row()];
        if (_follow(fan, mount.at, 1, 1.0 / 20))
            fan.clear = beam_unblocked(mount.at, person.point);
        active_lights.push_back({mount.at, lamp["range_m"].real() / geometry::meters_per_pixel(), mount.facing,
                                 lamp["cone_degrees"].real() * PI / 360, fan.clear ? 1.0 : 0.0, next_row()});
    }
    const auto shine = [&](Point point, double radius, double energy) {
        if (active_lights.size() >= MOST_LIGHTS)
            return;
        _follow(_fans[next_row()], point, 1, 0);
        active_lights.push_back({point, radius, 0, PI, energy, next_row()});
    };
    for (const damage_effects::Flash& flash : _host.damage_fx->lights)
        shine(flash.point, flash.radius, 1 - flash.age / flash.life);
    for (const ambient_camps::Fire& fire : _host.ambient->lights(_host))
        shine(fire.point, fire.radius, fire.energy);
}

void visibility::update(double seconds) {
    if (!_host.visible_in_tree())
        return;
    _clock += seconds;
    _visible_aim += wrapped(_host.aim_angle - _visible_aim) * approach(18, seconds);
    refresh();
}
