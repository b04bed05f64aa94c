#include "Systems/Retro/Preview/retro_player.h"

#include "Platform/Core/format.h"
#include "Platform/Scene/tree.h"
#include "Platform/Scene/tween.h"
#include "Platform/Space/sprite.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Preview/retro_fighter.h"
#include "Systems/Retro/Preview/retro_grenade.h"
#include "Systems/Retro/Preview/retro_voice.h"

namespace {

constexpr double TICK = 1.0 / 60;
constexpr double STEEPEST = 55 * M_PI / 180;
constexpr double RANGE = 80;
constexpr unsigned ALL = Solids::WORLD | Solids::FIGURES;

double toward(double from, double to, double most) {
    return from + std::clamp(to - from, -most, most);
}

}

void RetroPlayer::assemble() {
    join_group(GROUP);
    camera = add<Camera>(Point3{0, EYE, 0});
    _muzzle = camera->add<PointLight>(Point3{0.25, -0.2, -0.8});
    _muzzle->colour = {1, 0.75f, 0.4f};
    _muzzle->range = 9;
    _muzzle->energy = 0;
    _voice = camera->add<retro_voice>(Point3{0, -0.2, -0.4});
    set_stepping(true);
}

void RetroPlayer::enter_place(RetroPlace* its_place) {
    _place = its_place;
}

const Solids* RetroPlayer::_solids() const {
    return _place.get() ? &_place->solids : nullptr;
}

void RetroPlayer::stand_at(Point3 at, double its_yaw) {
    place = at;
    yaw = its_yaw;
    pitch = 0;
    _velocity = {};
}

void RetroPlayer::look(Point pixels, bool by_touch) {
    const double sensitivity = by_touch ? TOUCH_SENSITIVITY : MOUSE_SENSITIVITY;
    yaw -= pixels.x * sensitivity;
    pitch = std::clamp(pitch - pixels.y * sensitivity, -STEEPEST, STEEPEST);
}

void RetroPlayer::look_at(Point3 at) {
    const Point3 way = at - (place + Point3{0, EYE, 0});
    yaw = turn_to_look(way.ground());
    pitch = std::atan2(way.y, way.ground().length());
}

void RetroPlayer::step() {
    _walk();
    _sway();
    _use_weapon();
}

void RetroPlayer::_walk() {
    Point way = controls_enabled ? keys.way + touch.way : Point{};
    way = way / std::max(1.0, way.length());
    const bool runs = keys.run || touch.way.length() > 0.92;
    // Seen from above, a yaw turns the other way than the plane's angles.
    const Point wanted = way.turned(-yaw) * (runs ? RUN : WALK);
    const Point change = wanted - _velocity;
    _velocity += change * std::min(1.0, 40 * TICK / std::max(1e-9, change.length()));
    const Point at = place.ground();
    const Solids* solids = _solids();
    const Point next = solids ? solids->slide(at, _velocity * TICK, {.radius = 0.32, .to = 1.75, .layers = ALL})
                              : at + _velocity * TICK;
    _velocity = (next - at) / TICK;
    place = raised(next);
    speed_ratio = _velocity.length() / RUN;
}

void RetroPlayer::_sway() {
    _bob += TICK * (7 + 6 * speed_ratio) * std::min(1.0, 3 * speed_ratio);
    _recoil = std::max(0.0, _recoil - 0.25 * TICK);
    _shake = std::max(0.0, _shake - TICK);
    const auto shaken = [this] { return _random.real(-1, 1) * _shake * 0.08; };
    const double up = EYE + std::sin(2 * _bob) * 0.035 * std::min(1.0, 2 * speed_ratio);
    camera->place = {shaken(), up, shaken()};
    turn = {0, yaw, 0};
    camera->turn = {pitch + _recoil, 0, 0};
    _muzzle->energy = toward(_muzzle->energy, 0, 40 * TICK);
}

void RetroPlayer::_use_weapon() {
    _until_shot -= TICK;
    if (reloading > 0) {
        reloading -= TICK;
        if (reloading <= 0) {
            reloading = 0;
            const int64_t more = std::min(MAG_SIZE - mag, reserve);
            mag += more;
            reserve -= more;
            stats_changed.emit();
        }
        return;
    }
    if (!controls_enabled || _until_shot > 0 || !(keys.fire || touch.fire))
        return;
    if (mag > 0) {
        _shoot();
    } else {
        _until_shot = 0.35;
        _voice->say("click.ogg");
        reload();
    }
}

void RetroPlayer::_shoot() {
    _until_shot = 0.1;
    mag--;
    _voice->say(worded("weapon102_automatic_%d.ogg", _random.whole(0, 2)));
    _recoil = std::min(0.08, _recoil + 0.012);
    _muzzle->energy = 2.6;
    const double spread = 0.008 + 0.025 * speed_ratio;
    const Transform3 eye = camera->to_world();
    const double right = _random.real(-spread, spread), up = _random.real(-spread, spread);
    const Point3 way = (-eye.z + eye.x * right + eye.y * up).direction();
    const Solids* solids = _solids();
    const auto hit = solids ? solids->ray(eye.origin, eye.origin + way * RANGE, ALL) : std::nullopt;
    if (hit) {
        RetroFighter* target = nullptr;
        tree().for_group<RetroFighter>("retro_enemies", [&](RetroFighter& enemy) {
            if (enemy.solid() == hit->body)
                target = &enemy;
        });
        if (target) {
            target->hurt(_random.whole(11, 16), place);
            hit_confirmed.emit();
        } else {
            _puff(hit->place + hit->normal * 0.03);
        }
    }
    fired.emit();
    stats_changed.emit();
    if (mag == 0)
        reload();
}

void RetroPlayer::_puff(Point3 at) {
    auto* puff = _place->add<Sprite>(RetroAssets::sprite("puff"), at);
    puff->tween()
        .slide(0.016, 0.03, 0.25, [puff](double pixel) { puff->pixel = pixel; })
        .with()
        .slide(at.y, at.y + 0.3, 0.35, [puff](double y) { puff->place.y = y; })
        .call([puff] { puff->free_later(); });
}

void RetroPlayer::reload() {
    if (reloading > 0 || mag >= MAG_SIZE || reserve <= 0 || health <= 0)
        return;
    reloading = RELOAD_TIME;
    _voice->say("reload69_rifle.ogg");
    stats_changed.emit();
}

void RetroPlayer::use_medkit() {
    if (medkits <= 0 || health >= 100 || health <= 0)
        return;
    medkits--;
    health = std::min<int64_t>(100, health + 40);
    _voice->say("use_bandage.ogg");
    stats_changed.emit();
}

void RetroPlayer::throw_grenade() {
    if (grenades <= 0 || !controls_enabled || !_place.get())
        return;
    grenades--;
    const Transform3 eye = camera->to_world();
    const Point3 forward = -eye.z;
    auto* grenade = _place->add<RetroGrenade>(eye.origin + forward * 0.6 - Point3{0, 0.2, 0},
                                              forward * 10 + Point3{0, 3, 0} + raised(_velocity) * 0.5);
    grenade->exploded.connect(this, &RetroPlayer::feel_blast);
    stats_changed.emit();
}

void RetroPlayer::feel_blast(Point3 at) {
    const double distance = at.distance(place);
    _shake = std::max(_shake, std::clamp(1 - distance / 30, 0.0, 0.6));
    if (distance < 4)
        take_damage(static_cast<int64_t>(30 * (1 - distance / 4)));
}

void RetroPlayer::take_damage(int64_t amount) {
    if (health <= 0)
        return;
    const int64_t absorbed = std::min<int64_t>(armor, std::llround(static_cast<double>(amount) * 0.5));
    armor -= absorbed;
    health = std::max<int64_t>(0, health - (amount - absorbed));
    _shake = 0.15;
    _voice->say(worded("human_hurt_%d.ogg", _random.whole(0, 1)));
    damaged.emit(amount);
    stats_changed.emit();
    if (health > 0)
        return;
    controls_enabled = false;
    died.emit();
}

void RetroPlayer::revive() {
    health = 100;
    armor = 50;
    mag = MAG_SIZE;
    reserve = std::max<int64_t>(reserve, 90);
    medkits = std::max<int64_t>(medkits, 1);
    grenades = std::max<int64_t>(grenades, 1);
    reloading = 0;
    controls_enabled = true;
    stats_changed.emit();
}
