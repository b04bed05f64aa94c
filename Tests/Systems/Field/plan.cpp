#include "Tests/Systems/Field/plan.h"

#include <cstdlib>

#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Platform/Canvas/canvas.h"
#include "Platform/Core/format.h"
#include "Platform/Files/user_files.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/damage_effects.h"
#include "Systems/Field/view.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr Colour COLOURS[] = {rgb(0xe39a3c), rgb(0xe9c64a), rgb(0xe25a3f), rgb(0xc552a8), rgb(0x6fbf73)};
constexpr Colour GROUND = rgb(0x3b3f36), WALL = rgb(0x6b655a), PLAYER = rgb(0x9ecbf2);
constexpr int WIDTH = 900, HEIGHT = 700;

void draw_way(Canvas& canvas, const std::vector<Point>& way, const Colour& colour, double unit) {
    canvas.ring(way.front(), 8 * unit, colour, 2 * unit);
    canvas.lines(way, colour, 2 * unit);
    // A mark for every two seconds.
    for (size_t i = 120; i < way.size(); i += 120) {
        canvas.disc(way[i], 3 * unit, colour);
        FieldTheme::draw_text(canvas, FieldTheme::BODY_FONT, way[i] + Point{4, 4} * unit, worded("%d", i / 60),
                              Align::left, 0, static_cast<int>(13 * unit), colour);
    }
}

}

void plan::note(const view& page) {
    const ::canvas& scene = *page.canvas;
    if (scene.room != _room || scene.map_id != _map) {
        *this = {};
        _room = scene.room;
        _map = scene.map_id;
    }
    _way.push_back(scene.point);
    for (const auto& [id, row] : scene.enemy_rows) {
        if (!row.visible)
            continue;
        _enemies[id].push_back(row.point);
        const double windup = row.body["windup_started"].real();
        if (windup > _windups[id]) {
            _windups[id] = windup;
            _zones.push_back({row.point, to_point(row.body["attack_target"]), row.body["attack_radius"].real(42)});
        }
        if (_enemies[id].size() > 1 && scene.body_health(row.body) <= 0)
            _deaths.push_back(row.point);
    }
    for (const damage_effects::Shot& shot : scene.damage_fx->remote_shots)
        if (shot.own && shot.seq > _last_shot) {
            _last_shot = shot.seq;
            _shots.push_back({shot.source, shot.end, true});
        }
    for (const damage_effects::EnemyShot& shot : scene.damage_fx->enemy_shots)
        if (shot.age < 1.0 / 60)
            _shots.push_back({shot.source + Point{0, 26}, shot.end + Point{0, 26}, false});
    const double health = page.profile["health"].real();
    if (health < _health)
        _hits.push_back(scene.point);
    _health = health;
}

void plan::save(const std::string& name) const {
    const char* folder = std::getenv("PICTURES");
    if (!folder || _way.empty())
        return;
    Rect seen{_way.front(), {}};
    for (const Point& point : _way)
        seen = seen.with({point, {}});
    seen = seen.grown(260);
    const double zoom = std::min(WIDTH / seen.width, HEIGHT / seen.height), unit = 1 / zoom;
    Target target(WIDTH, HEIGHT);
    Canvas canvas;
    if (!canvas.begin(target, GROUND))
        return;
    canvas.scale(zoom, zoom);
    canvas.shift(-seen.place());
    for (const Value& solid : geometry::room_data(_room, _map)["solids"].items())
        canvas.rect(to_rect(solid), WALL);
    for (const Zone& zone : _zones) {
        canvas.disc(zone.target, zone.radius, rgb(0xd2552c, 0.25f));
        canvas.line(zone.at, zone.target, rgb(0xd2552c, 0.5f), unit);
    }
    for (const Line& shot : _shots)
        canvas.line(shot.from, shot.to, (shot.own ? PLAYER : COLOURS[0]).with_alpha(0.35f), unit);
    size_t i = 0;
    for (const auto& [id, way] : _enemies) {
        const Colour& colour = COLOURS[i++ % std::size(COLOURS)];
        draw_way(canvas, way, colour, unit);
        FieldTheme::draw_text(canvas, FieldTheme::BODY_FONT, way.front() + Point{10, 4} * unit, id, Align::left, 0,
                              static_cast<int>(14 * unit), colour);
    }
    draw_way(canvas, _way, PLAYER, unit);
    for (const Point& hit : _hits)
        canvas.ring(hit, 6 * unit, rgb(0xff3b30), 3 * unit);
    for (const Point& death : _deaths) {
        canvas.line(death - Point{6, 6} * unit, death + Point{6, 6} * unit, rgb(0xffffff), 2 * unit);
        canvas.line(death - Point{6, -6} * unit, death + Point{6, -6} * unit, rgb(0xffffff), 2 * unit);
    }
    canvas.finish();
    user_files::write(worded("%s/%s.png", folder, name), target.image().png());
}
