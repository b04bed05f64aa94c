#include "Systems/Retro/Preview/retro_fighter.h"

#include "Data/Models/attack_kinds.h"
#include "Data/Models/game_data.h"
#include "Platform/Scene/tree.h"
#include "Systems/Retro/Preview/retro_player.h"
#include "Systems/Retro/Preview/retro_voice.h"

namespace {

constexpr double ALARM_RADIUS = 12;
constexpr double WALK_FPS = 7;
// Seconds that a wound holds it up, and that a blow takes until it hits and until it ends.
constexpr double PAIN = 0.22, BLOW = 0.35, BLOW_ENDS = 0.6;

bool fights_from_afar(std::string_view enemy) {
    return attack_kinds::of_enemy(enemy).shoots ||
           game_data::parsed("enemy_behaviors.json")["bosses"][enemy]["range"].real() > 300;
}

// Halfway between two angles for a share of 0.5.
Point turned_toward(Point from, Point to, double share) {
    return from.turned(std::atan2(from.cross(to), from.dot(to)) * share).direction();
}

}

void RetroFighter::assemble() {
    RetroActor::assemble();
    _ranged = fights_from_afar(actor_id);
    hp = sprite_key.starts_with("boss/") ? 220 : 60;
    _until_turn = _random.real(0.5, 3);
    _voice = add<retro_voice>(Point3{0, height / 2, 0});
}

void RetroFighter::hurt(int64_t damage, Point3 from) {
    if (state == State::DEAD)
        return;
    hp -= damage;
    if (hp <= 0) {
        _voice->say("animal_death.ogg", 0.9);
        die();
        return;
    }
    if (state == State::IDLE)
        _alarm_others(ALARM_RADIUS);
    take_state(State::HURT);
    if (const Point way = (from - place).ground().direction(); way.length() > 0)
        facing = way;
}

void RetroFighter::alert() {
    if (state != State::IDLE)
        return;
    take_state(State::CHASE);
    _alarm_others(ALARM_RADIUS);
}

// At the end of the frame, so that an alarm runs through a pack from one to the next.
void RetroFighter::_alarm_others(double radius) {
    defer([this, radius] {
        tree().for_group<RetroFighter>("retro_enemies", [&](RetroFighter& other) {
            if (&other != this && other.place.distance(place) < radius)
                other.alert();
        });
    });
}

bool RetroFighter::_sees(const RetroPlayer& player) const {
    const Solids* all = solids();
    return !all || all->sees(place + Point3{0, height * 0.7, 0}, player.place + Point3{0, 1.4, 0});
}

void RetroFighter::_move(Point way, double speed, double seconds) {
    const Point at = place.ground(), step = way * (speed * seconds);
    const Solids* all = solids();
    if (!all || solid() == Solids::NONE) {
        walk_to(at + step, seconds);
        return;
    }
    walk_to(all->slide(at, step,
                       {.radius = all->body(solid()).radius,
                        .to = height,
                        .layers = Solids::WORLD | Solids::FIGURES,
                        .except = solid()}),
            seconds);
}

void RetroFighter::_strike(RetroPlayer* player) {
    _until_strike = _ranged ? 1.6 : 1.1;
    _voice->say(_ranged ? "weapon102_automatic_far_0.ogg" : "dog_bite_0.ogg");
    if (player && (!_ranged || _sees(*player)))
        player->take_damage(_random.whole(4, 9));
}

void RetroFighter::live(double seconds) {
    _until_strike -= seconds;
    auto* player = tree().first<RetroPlayer>(RetroPlayer::GROUP);
    if (player && !player->visible_in_tree())
        player = nullptr;
    const Point way = player ? (player->place - place).ground() : Point{1e6, 0};
    _move(facing, _choose_pace(player, way, seconds), seconds);
    stride(seconds * WALK_FPS * std::clamp(velocity().length() / 3, 0.0, 1.5));
}

// Metres a second, the way that it then looks.
double RetroFighter::_choose_pace(RetroPlayer* player, Point way, double seconds) {
    switch (state) {
        case State::IDLE:
            return _wander(player, way, seconds);
        case State::CHASE:
            facing = turned_toward(facing, way, std::min(1.0, seconds * 8));
            if (way.length() > (_ranged ? 9 : height * 0.55 + 1))
                return 3.4;
            if (_until_strike <= 0)
                take_state(State::ATTACK);
            return 0;
        case State::ATTACK:
            facing = way.direction();
            if (in_state() > BLOW && _until_strike <= 0)
                _strike(player);
            if (in_state() > BLOW_ENDS)
                take_state(State::CHASE);
            return 0;
        case State::HURT:
            if (in_state() > PAIN)
                take_state(State::CHASE);
            return 0;
        case State::DEAD:
            return 0;
    }
    return 0;
}

double RetroFighter::_wander(const RetroPlayer* player, Point way, double seconds) {
    _until_turn -= seconds;
    if (_until_turn <= 0) {
        _until_turn = _random.real(2, 4.5);
        facing = Point{1, 0}.turned(_random.real(0, 2 * M_PI));
    }
    _until_look -= seconds;
    if (_until_look <= 0) {
        _until_look = 0.3;
        if (way.length() < 4 || (way.length() < 20 && _sees(*player)))
            alert();
    }
    return std::fmod(_until_turn, 2) > 1 ? 0.9 : 0;
}
