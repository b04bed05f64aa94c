#include "Systems/Retro/View/retro_creatures.h"

#include "Data/Models/attack_kinds.h"
#include "Data/Models/boss_motion.h"
#include "Data/Models/creature_rig.h"
#include "Data/Models/death_marker.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Platform/Sound/placed_player.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/visibility.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/Place/retro_scatter.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/Retro/View/retro_quest_marks.h"

namespace {

// Metres above the ground, and metres a second, of flying ones.
constexpr double HOVER = 3.2, STRIKE = 1.1, SINKS = 2.2, FALLS = 6;
constexpr double CROSS_HEIGHT = 2;
// Field units: attacks that end farther away from the player are meant for others.
constexpr double OWN_TARGET = 160;
// Beside and behind him: half the angle that the widest picture shows.
constexpr double OUT_OF_SIGHT = 0.9;

// On the ground, from one of the eight directions.
Point heading(int64_t direction) {
    return geometry::direction(static_cast<int>(modulo(direction, 8)));
}

}

void retro_creatures::forget_place() {
    _enemies.clear();
    _crosses.clear();
    _bags.clear();
    _pet = nullptr;
}

void retro_creatures::update(double seconds) {
    const ::canvas& state = *_field.canvas;
    for (const auto& [id, row] : state.enemy_rows)
        if (Enemy* enemy = _known(id, row)) {
            if (creature_rig::flies(id))
                _fly(*enemy, row, id, seconds);
            _drive(*enemy, row);
            _note_threat(*enemy, row);
        }
    std::erase_if(_enemies, [&](const auto& one) {
        const bool gone = !state.enemy_rows.contains(one.first);
        if (gone)
            one.second.actor->free_later();
        return gone;
    });
    _update_core();
    _update_pet();
    _update_crosses();
}

const RetroActor* retro_creatures::enemy(std::string_view id) const {
    if (const auto known = _enemies.find(id); known != _enemies.end())
        return known->second.actor;
    for (const auto& [body, enemy] : _enemies)
        if (enemy.actor->actor_id == id)
            return enemy.actor;
    return nullptr;
}

// Enemies ------------------------------------------------------------------------------------------------------------

// Null as long as nobody has drawn that kind.
retro_creatures::Enemy* retro_creatures::_known(const std::string& id, const EnemyRow& row) {
    const auto known = _enemies.find(id);
    if (known != _enemies.end())
        return &known->second;
    RetroActor* actor = _field.place()->population->make_enemy(ecology_model::kind(row.body["enemy_id"].text(id)));
    if (!actor)
        return nullptr;
    actor->puppet = true;
    const double health = _field.canvas->body_health(row.body);
    return &_enemies
                .emplace(id, Enemy{.actor = actor,
                                   .health = health,
                                   .attack_seq = row.attack_seq,
                                   .height = health > 0 ? HOVER : 0})
                .first->second;
}

void retro_creatures::_drive(Enemy& enemy, const EnemyRow& row) {
    const Value &body = row.body, &motion = body["motion"];
    const double now = _field.canvas->world_time, health = _field.canvas->body_health(body);
    const bool alive = health > 0;
    if (!creature_rig::flies(body["enemy_id"].view()))
        enemy.actor->visual_lift =
            alive ? boss_motion::lift(motion, now) * _field.place()->mpp - _crouch(body) * enemy.actor->height : 0;
    enemy.actor->visual_roll = alive ? boss_motion::tumble(motion, now, body["footprint_radius"].real(40)) : 0;
    enemy.actor->drive({.at = row.point * _field.place()->mpp,
                        .heading = heading(row.spin_facing >= 0 ? row.spin_facing : body["direction"].whole()),
                        .moving = body["moving"].boolean(),
                        .attacking = row.attack_age < 0.3,
                        .pained = health < std::exchange(enemy.health, health),
                        .dead = !alive});
    _field.place()->quest_marks->mark_enemy(*enemy.actor, body, alive);
}

// Beasts duck before they leap, deeper and deeper: the share of their height.
double retro_creatures::_crouch(const Value& body) const {
    constexpr double DEEPEST = 0.2, FALLING = 0.35;
    const double now = _field.canvas->world_time, started = body["windup_started"].real();
    const Value& motion = body["motion"];
    const double leaps_at = motion.is_record() ? motion["start"].real() : body["windup_end"].real();
    if (!attack_kinds::of(body["attack_kind"].view()).crouches || started <= 0 || now >= leaps_at)
        return 0;
    return DEEPEST * std::clamp((now - started) / FALLING, 0.0, 1.0);
}

// A drone dives as it closes in, and is heard from afar.
void retro_creatures::_fly(Enemy& enemy, const EnemyRow& row, std::string_view id, double seconds) {
    const ::canvas& state = *_field.canvas;
    const bool alive = state.body_health(row.body) > 0;
    const bool attacks = row.body["awareness"].view() == "aggressive" || row.body["mode"].view() == "chase";
    const double away = row.point.distance(state.point) * _field.place()->mpp;
    double wanted = HOVER;
    if (!alive)
        wanted = 0;
    else if (row.body["windup_end"].real() > state.world_time)
        wanted = STRIKE * 0.8;
    else if (attacks)
        wanted = mix(STRIKE, HOVER, std::clamp((away - 2) / 12, 0.0, 1.0));
    enemy.height = toward(enemy.height, wanted, (alive ? SINKS : FALLS) * seconds);
    const double own = text_hash(id) % 100;
    enemy.actor->visual_lift = enemy.height + (alive ? 0.04 * std::sin(state.world_time * 7.3 + own) : 0);
    if (!enemy.buzz) {
        const Sound sound = Sound::load(RetroAssets::sound("drone_buzz.ogg"));
        enemy.buzz = enemy.actor->add<PlacedPlayer>(sound, "SFX");
        enemy.buzz->unit = 4;
        enemy.buzz->range = 40;
        enemy.buzz->set_loops(true);
    }
    enemy.buzz->place.y = enemy.height;
    if (!alive)
        return enemy.buzz->stop();
    enemy.buzz->set_level(attacks ? -6 : -16);
    enemy.buzz->set_pitch(attacks ? 1.25 : 1);
    if (!enemy.buzz->playing())
        enemy.buzz->play();
}

void retro_creatures::_note_threat(Enemy& enemy, const EnemyRow& row) {
    const bool strikes = row.attack_seq > std::exchange(enemy.attack_seq, row.attack_seq);
    const double started = row.body["windup_started"].real();
    const bool aims = started > std::exchange(enemy.windup_started, started) &&
                      _field.canvas->world_time < row.body["windup_end"].real();
    if ((!strikes && !aims) || enemy.health <= 0)
        return;
    const Point player = _field.canvas->point, way = row.point - player;
    // He sees for himself what somebody does who is before him.
    const bool unseen = std::abs(wrapped(way.angle() - _field.forward2d().angle())) > OUT_OF_SIGHT;
    const Value& target = row.body["attack_target"];
    if ((strikes || unseen) && to_point(target, player).distance(player) <= OWN_TARGET)
        _field.add_threat(row.point);
}

// The laboratory shows its heart itself, alive or broken.
void retro_creatures::_update_core() {
    const ::canvas& state = *_field.canvas;
    const bool waits = state.profile().at({"travel", "cordon", "boss_timer", "respawn_at"}).real() > state.world_time;
    const bool beaten = std::ranges::any_of(state.enemy_rows, [&](const auto& one) {
        return ecology_model::kind(one.first) == "uley_core" && state.body_health(one.second.body) <= 0;
    });
    const bool dead = beaten || waits;
    _field.show_core(!dead, dead && _core_seen_alive);
    _core_seen_alive = !dead;
}

// The pet ------------------------------------------------------------------------------------------------------------

void retro_creatures::_update_pet() {
    const ::canvas& state = *_field.canvas;
    // At home it has a place of its own.
    if (_field.shelter_active())
        return;
    const std::string id = state.pet["id"].text();
    if (id != _pet_id || (!id.empty() && !_pet)) {
        if (_pet)
            _pet->free_later();
        _pet = id.empty() ? nullptr : _field.place()->population->make_pet(id);
        _pet_id = id;
        _pet_attack = 0;
    }
    if (!_pet || state.pet_point == Point())
        return;
    const Point target = state.pet_point * _field.place()->mpp;
    const double attack = state.pet["attack_at"].real();
    const bool strikes = attack > _pet_attack && attack > state.world_time;
    _pet_attack = std::max(_pet_attack, attack);
    _pet->drive({.at = target,
                 .heading = heading(state.pet["direction"].whole()),
                 .moving = state.pet["moving"].boolean() || target.distance(_pet->place.ground()) > 0.02,
                 .attacking = strikes});
}

// What lies and stands there ------------------------------------------------------------------------------------------

void retro_creatures::_update_crosses() {
    const ::canvas& state = *_field.canvas;
    std::map<std::string, Sprite*, std::less<>> shown;
    for (const Value& marker : state.death_markers) {
        if (!death_marker::visible_at(marker, state.world_time, state.map_id, state.room))
            continue;
        const std::string id = marker["id"].text();
        const auto known = _crosses.find(id);
        Sprite* cross = known == _crosses.end() ? nullptr : known->second;
        if (!cross) {
            cross = _field.place()->add<Sprite>(RetroAssets::sprite("player_death_cross"));
            cross->set_height(CROSS_HEIGHT);
            cross->middle = death_marker::FOOT;
        }
        cross->place = raised(to_point(marker["point"]) * _field.place()->mpp);
        shown[id] = cross;
    }
    for (const auto& [id, cross] : _crosses)
        if (!shown.contains(id))
            cross->free_later();
    _crosses = std::move(shown);
}

void retro_creatures::show_bags(const Value& bags) {
    std::map<std::string, Model*, std::less<>> shown;
    const Mesh bag = RetroAssets::model("paper_bag");
    for (const Value& row : bags.items()) {
        const std::string id = row["id"].text();
        if (id.empty() || row["point"].size() != 2 || bag.empty())
            continue;
        const auto known = _bags.find(id);
        Model* model = known == _bags.end() ? nullptr : known->second;
        if (!model) {
            const std::string picture = RetroAssets::model_picture_path("paper_bag");
            model = _field.place()->add<Model>(bag.with(_field.place()->scatter->prop_material(picture)));
            model->set_name("GroundBag_" + id.substr(0, 8));
            model->turn.y = text_hash(id) % 628 / 100.0;
        }
        model->place = raised(to_point(row["point"]) * _field.place()->mpp);
        shown[id] = model;
    }
    for (const auto& [id, model] : _bags)
        if (!shown.contains(id))
            model->free_later();
    _bags = std::move(shown);
}
