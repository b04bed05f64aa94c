#include "Systems/Field/canvas.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/attack_kinds.h"
#include "Data/Models/boss_motion.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/character_rig.h"
#include "Data/Models/death_marker.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/strike_model.h"
#include "Data/Models/world_clock.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/hash.h"
#include "Systems/Field/ambient_camps.h"
#include "Systems/Field/damage_effects.h"
#include "Systems/Field/field_sounds.h"
#include "Systems/Field/visibility.h"

namespace {

// One stride in the units of the figure's rig, walking and running, and such units in a field unit.
constexpr double STRIDE_RIG = 104, RUN_STRIDE_RIG = 150;
constexpr double RIG_PER_PIXEL = 256 / (50 * 2.9);
// Whoever goes further in one frame was put there.
constexpr double LONGEST_STEP = 200;
// Further off than this an enemy or pet isn't walked to its place, but put there.
constexpr double ENEMY_JUMP = 400, PET_JUMP = 450;
constexpr Point RAISED{0, -damage_effects::RAISED};

bool has_sprite(std::string_view enemy_id) {
    const Value& sprites = geometry::scenes()["enemy_sprites"];
    return !sprites[enemy_id].empty() || !sprites[ecology_model::kind(enemy_id)].empty();
}

}

canvas::canvas() {
    set_name("CordonCanvas");
    set_pointer(Pointer::ignores);
}

void canvas::assemble() {
    set_updating(true);
    damage_fx = add<damage_effects>(*this);
    ambient = add<ambient_camps>();
    night_overlay = add<visibility>(*this);
    prepare_room();
}

const Value& canvas::profile() const {
    static const Value NONE;
    return night_overlay ? night_overlay->profile : NONE;
}

void canvas::prepare_room() {
    const std::string key = place();
    if (key == _room_key || !ambient)
        return;
    _room_key = key;
    ambient->configure(*this);
}

void canvas::set_deaths(const Value& profile) {
    const Value markers = death_marker::collect(profile);
    death_markers.assign(markers.items().begin(), markers.items().end());
}

// Enemies -------------------------------------------------------------------------------------------------------------

void canvas::prepare_enemy() {
    if (const std::string key = place(); key != _rows_key) {
        _rows_key = key;
        enemy_rows.clear();
    }
    const Value& field = encounter["field"];
    std::vector<Value> bodies;
    if (field.has("bodies"))
        for (const Entry& body : field["bodies"].entries())
            bodies.push_back(body.value);
    else if (field.has("enemy_id"))
        bodies.push_back(field);
    else
        bodies.assign(population.items().begin(), population.items().end());
    for (const Value& fallen : field["fallen"].items())
        if (!field["bodies"].has(fallen["enemy_id"].view()))
            bodies.push_back(fallen);

    std::map<std::string, EnemyRow, std::less<>> kept;
    for (const Value& body : bodies) {
        if (body["dormant"].boolean() && !body["preparing"].boolean() && !body["shown"].boolean())
            continue;
        if (body.has("dead_at") && !still_lies(body))
            continue;
        const std::string id = body["enemy_id"].text();
        auto row = enemy_rows.extract(id);
        if (row.empty() && !kept.contains(id)) {
            if (!has_sprite(id))
                continue;
            EnemyRow& fresh = kept[id];
            fresh.point = fresh.target = to_point(body["point"]);
            fresh.attack_seq = body["attack_seq"].whole();
            fresh.sampled_at = Clock::now() - 0.2;
        } else if (!row.empty()) {
            kept.insert(std::move(row));
        }
        const bool lived = body_health(kept[id].body) > 0 && !kept[id].body.is_null();
        kept[id].body = body;
        if (lived && body_health(body) <= 0)
            field_sounds::fall(adventure_model::rules()["enemies"][ecology_model::kind(id)],
                               to_point(body["point"]) - point);
        _sample(kept[id], id);
    }
    enemy_rows = std::move(kept);
}

void canvas::_sample(EnemyRow& row, const std::string& id) {
    const Value& body = row.body;
    const Point told = to_point(body["point"]);
    const double now = Clock::now();
    if (told != row.target) {
        row.move_from = row.point;
        row.move_at = now;
        row.move_span = std::clamp(now - row.sampled_at, 0.08, 0.35);
    }
    row.sampled_at = now;
    row.target = told;
    if (row.point.distance(told) > ENEMY_JUMP) {
        row.point = told;
        row.move_span = 0;
    }
    if (const int64_t attack = body["attack_seq"].whole(); attack > row.attack_seq) {
        row.attack_seq = attack;
        row.attack_age = 0;
        _announce_attack(row, id);
    }
    _announce_windup(row);
    row.visible = body_health(body) > 0 && (encounter["phase"].view() == "field" || body.has("mode"));
}

void canvas::_announce_attack(const EnemyRow& row, std::string_view id) {
    const Value& body = row.body;
    const attack_kind& kind = attack_kinds::of(body["attack_kind"].view());
    if (!kind.blow.empty())
        field_sounds::at(kind.blow, row.target - point, -16);
    if (!kind.shoots || !body.has("attack_origin") || !damage_fx)
        return;
    const bool energy = kind.id == "energy";
    const Point source = to_point(body["attack_origin"]) + RAISED;
    damage_fx->light(source, kind.light, 100, 0.09);
    if (body.has("attack_target"))
        damage_fx->enemy_shot(source, to_point(body["attack_target"]) + RAISED, kind.light, energy);
    if (!kind.blow.empty())
        return;
    const Value weapon = energy ? Value::record({{"family", "automatic"}, {"energy", true}})
                                : Value::record({{"item_id", enemy_voice(body["enemy_id"].view(), id)}});
    field_sounds::shot(*this, weapon, source - point);
}

void canvas::_announce_windup(EnemyRow& row) {
    const double started = row.body["windup_started"].real();
    if (started <= row.warning_started)
        return;
    row.warning_started = started;
    if (world_time < row.body["windup_end"].real())
        field_sounds::at(attack_kinds::of(row.body["attack_kind"].view()).warning, row.target - point, -18);
}

void canvas::_move_enemy(EnemyRow& row, double seconds) {
    const Point before = row.point;
    const Value& motion = row.body["motion"];
    row.attack_age = std::min(1.0, row.attack_age + seconds);
    if (boss_motion::active(motion, world_time)) {
        row.point = row.target = boss_motion::point(motion, world_time);
        row.move_span = 0;
        if (const int turned = boss_motion::facing(motion, world_time); turned >= 0)
            row.spin_facing = turned;
        else if (motion["kind"].view() != "spin" && row.point.distance(before) > 0.5)
            row.spin_facing = geometry::facing(row.point - before);
        return;
    }
    row.spin_facing = -1;
    if (row.move_span > 0) {
        const double share = std::clamp((Clock::now() - row.move_at) / row.move_span, 0.0, 1.0);
        row.point = row.move_from + (row.target - row.move_from) * share;
        return;
    }
    row.point += (row.target - row.point) * approach(18, seconds);
    if (row.point.distance(row.target) <= 0.05)
        row.point = row.target;
}

double canvas::body_health(const Value& body) const {
    return body["health"].real(encounter["enemy_health"].real());
}

bool canvas::still_lies(const Value& body) const {
    // Where the record doesn't say how long.
    constexpr double SECONDS = 120;
    return world_time < body["corpse_until"].real(body["dead_at"].real() + SECONDS);
}

std::string_view canvas::enemy_voice(std::string_view enemy_id, std::string_view body_key) {
    static constexpr std::array<std::string_view, 4> VOICES = {"ak47_custom", "aks74u", "ppsh", "sks"};
    if (ecology_model::human(enemy_id))
        return VOICES[text_hash(body_key) % VOICES.size()];
    const std::string_view own = ecology_model::data()["enemies"][ecology_model::kind(enemy_id)]["fires"].view();
    return own.empty() ? "rpk" : own;
}

// The character ------------------------------------------------------------------------------------------------------

void canvas::fire() {
    shot_age = 0;
    const std::string_view otherwise = weapon["capacity"].real() == 0 ? "melee" : "automatic";
    const std::string_view family = weapon["family"].is_text() ? weapon["family"].view() : otherwise;
    if (strike_model::is_blow(family))
        field_sounds::play("melee_0", -17);
    else
        field_sounds::shot(*this, weapon);
}

Point canvas::trace_shot(Point ground, Point source, double angle, const Value& spec) const {
    return strike_model::end(ground, source, angle, spec, room, map_id, encounter);
}

double canvas::actor_scale() const {
    const bool open = room == "yard" || map_id == "world";
    return geometry::room_data(room, map_id)["actor_scale"].real(open ? character_rig::YARD_SCALE : 1.65);
}

double canvas::player_scale() const {
    return character_rig::scale_for(actor_scale());
}

void canvas::_step() {
    const double walked = gait_distance - _stepped_distance;
    _stepped_distance = gait_distance;
    if (!walking || walked <= 0 || walked > LONGEST_STEP)
        return;
    const double before = std::floor(2 * stride);
    stride += walked / geometry::room_speed(room, map_id) * RIG_PER_PIXEL / player_scale() /
              (running ? RUN_STRIDE_RIG : STRIDE_RIG);
    if (std::floor(2 * stride) <= before)
        return;
    _step_number = (_step_number + 1) % 5;
    const Value& data = geometry::room_data(room, map_id);
    const std::string surface = data["surface"].text(room == "interior" ? "wood" : "concrete");
    field_sounds::play("step_" + surface + "_" + std::to_string(_step_number), -22,
                       data["underground"].boolean() ? "UndergroundSFX" : "SFX");
}

// All others ----------------------------------------------------------------------------------------------------------

void canvas::forget_person(uint64_t model) {
    std::erase_if(remote_players, [model](const RemotePlayer& one) { return one.model == model; });
}

std::vector<Rect> canvas::status_reserved_rects() const {
    const auto* screen = dynamic_cast<const reserves_status*>(parent());
    return screen ? screen->boss_status_reservations() : std::vector<Rect>();
}

bool canvas::lair_beaten(std::string_view flag) const {
    for (const Value& camp : geometry::room_data(room, map_id)["camps"].items())
        if (!camp["lair"].empty() && camp["lair"]["flag"].view() == flag)
            return campaign_model::lair_beaten(campaign, camp["lair"]);
    return false;
}

void canvas::_move_pet(double seconds) {
    if (pet.empty())
        return;
    const Point goal = to_point(pet["point"]);
    if (pet_point == Point{} || pet_point.distance(goal) > PET_JUMP)
        pet_point = goal;
    if (pet_point.distance(goal) > 0.1)
        pet_point += (goal - pet_point) * approach(14, seconds);
}

void canvas::update(double seconds) {
    if (!visible_in_tree())
        return;
    const double correction = visual_offset.length();
    visual_offset = correction > 0.05 ? visual_offset * std::exp(-(correction < 8 ? 22 : 7.5) * seconds) : Point{};
    world_time = std::max(world_time + seconds, world_clock::current(clock_owner));
    ambient->advance(*this);
    std::erase_if(death_markers, [this](const Value& marker) { return marker["until"].real() <= world_time; });
    _move_pet(seconds);
    if (shot_age < 0.3)
        shot_age = std::min(0.3, shot_age + seconds);
    for (auto& [id, row] : enemy_rows)
        _move_enemy(row, seconds);
    _step();
}
