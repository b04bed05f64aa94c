#include "Systems/Field/damage_effects.h"

#include "Data/Models/character_rig.h"
#include "Data/Models/combat_presentation.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/points.h"
#include "Data/Models/strike_model.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/field_sounds.h"
#include "Systems/Field/ordnance_view.h"

namespace {

constexpr size_t MOST_SHOTS = 16, MOST_ENEMY_SHOTS = 12, MOST_LIGHTS = 4;
constexpr double SHOT_LIFE = 0.24, ENEMY_SHOT_LIFE = 0.2;
// How far off an enemy's body a shot that struck it may end.
constexpr double NEAR_HIT = 14;
constexpr double HEARD_MELEE = 1100;

template <class One>
void keep(std::vector<One>& list, One one, size_t most) {
    list.push_back(std::move(one));
    if (list.size() > most)
        list.erase(list.begin());
}

template <class One>
void grow_old(std::vector<One>& list, double seconds, double life) {
    for (One& one : list)
        one.age += seconds;
    std::erase_if(list, [life](const One& one) { return one.age >= life; });
}

}

void damage_effects::assemble() {
    set_updating(true);
    ordnance = add<ordnance_view>(_host);
}

void damage_effects::enemy_shot(Point source, Point target, const Colour& color, bool energy) {
    keep(enemy_shots, {source, target, (target - source).angle(), color, energy}, MOST_ENEMY_SHOTS);
    enemy_fired.emit(source + Point{0, RAISED}, target + Point{0, RAISED});
}

void damage_effects::light(Point at, const Colour& color, double radius, double duration) {
    keep(lights, {at, color, radius, duration}, MOST_LIGHTS);
}

bool damage_effects::_misses(Point end) const {
    for (const auto& [id, row] : _host.enemy_rows) {
        if (row.body["health"].real(1) <= 0)
            continue;
        const Point aim = to_point(row.body["aim_point"], to_point(row.body["point"]));
        if (aim.distance(end) <= row.body["hit_radius"].real(25) + NEAR_HIT)
            return false;
    }
    return true;
}

void damage_effects::_keep(Shot shot) {
    shot.color = Colour::from_hex(shot.presentation["color"].view());
    keep(remote_shots, std::move(shot), MOST_SHOTS);
}

void damage_effects::confirmed_trace(const Value& trace) {
    const std::string_view item = trace["weapon_id"].view();
    Value weapon = field_loadout::weapon_definition(item);
    weapon.set("item_id", item);
    Shot shot;
    shot.family = weapon["family"].text();
    shot.ground = shot.source = to_point(trace["origin"]);
    shot.end = to_point(trace["end"]);
    shot.angle = trace["angle"].real();
    shot.range = weapon["range"].real();
    shot.seq = trace["id"].whole();
    shot.presentation = combat_presentation::spec(weapon);
    shot.own = true;
    shot.missed = !strike_model::is_blow(shot.family) && shot.family != "grenade" && _misses(shot.end);
    const Point source = shot.source, end = shot.end;
    const double range = shot.range;
    const bool missed = shot.missed;
    _keep(std::move(shot));
    if (missed)
        shot_stopped.emit(source, end, range, true);
}

void damage_effects::remote_shot(Point ground, double angle, const Value& weapon, int64_t sequence,
                                 const Value& trace) {
    Shot shot;
    shot.family = weapon["family"].text("melee");
    if (shot.family == "grenade")
        return;
    const bool blow = strike_model::is_blow(shot.family);
    const std::string_view item = weapon["item_id"].view();
    shot.ground = ground;
    shot.angle = angle;
    if (trace.empty()) {
        shot.source = ground + character_rig::muzzle_offset(angle, shot.family, item) * _host.player_scale();
        shot.end = _host.trace_shot(ground, shot.source, angle, weapon);
    } else {
        shot.source = to_point(trace["origin"]);
        shot.end = to_point(trace["end"]);
        shot.angle = trace["angle"].real();
    }
    shot.range = weapon["range"].real(60);
    shot.seq = sequence;
    shot.presentation = combat_presentation::spec(weapon);
    if (!blow && !trace.empty() && _misses(shot.end))
        shot_stopped.emit(shot.source, shot.end, shot.range, false);
    _keep(std::move(shot));
    const Point offset = ground - _host.point;
    if (!blow) {
        light(ground, remote_shots.back().color, 180, 0.1);
        field_sounds::shot(_host, weapon, offset);
    } else if (offset.length() <= HEARD_MELEE) {
        field_sounds::play("melee_0", -20);
    }
}

void damage_effects::update(double seconds) {
    if (!_host.visible_in_tree())
        return;
    if (const std::string place = _host.place(); place != _place) {
        _place = place;
        lights.clear();
    }
    for (Flash& flash : lights)
        flash.age += seconds;
    std::erase_if(lights, [](const Flash& flash) { return flash.age >= flash.life; });
    grow_old(remote_shots, seconds, SHOT_LIFE);
    grow_old(enemy_shots, seconds, ENEMY_SHOT_LIFE);
}
