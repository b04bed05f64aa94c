/*
 * Draws the grenades, blasts, shots and warnings of the fight into the retro view, anew at each
 * update, from the shared state and the field's damage effects. Positions come in field units and
 * are placed in metres; the _show methods put sprites, lines and zones into the batch between
 * begin_frame and end_frame. Lights and ghosts outlive a frame: lights are a pool handed out from
 * the start each time, and ghosts are freed once no hazard has touched them in an update. The
 * windups also leave in _threat how near the most pressing blow on the player is.
 */
#include "Systems/Retro/View/retro_ordnance.h"

#include "Data/Models/attack_kinds.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/ordnance_model.h"
#include "Data/Models/points.h"
#include "Data/Models/strike_model.h"
#include "Platform/Core/number.h"
#include "Platform/Space/space_view.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/ordnance_view.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Retro/Figures/pvp_fx.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Hands/retro_weapon_poses.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/View/retro_field.h"

namespace {

// Field units, in which the rest of the fight is told too.
constexpr double ARC = 65, SHOT_RADIUS = 42;
// Metres.
constexpr double SHOT_HEIGHT = 1.1, GROUND = 0.03;
// The share of its flight during which a grenade leaves the hand's place for its arc.
constexpr double FROM_HAND = 0.3;
// Seconds: how long a blast is seen, how long it gives light, and how long a muzzle does.
constexpr double BLAST = 1.2, FLARE = 0.5, MUZZLE_FLASH = 0.06;
constexpr Colour WARNING{1, 0.28f, 0.1f, 0.8f}, FUSE{1, 0.2f, 0.08f, 0.7f};

Colour colour_of(const Value& row, std::string_view otherwise = "ffaf56") {
    return Colour::from_hex(row["color"].text(otherwise));
}

}

void retro_ordnance::assemble() {
    retro_effect_batch::assemble();
    set_updating(true);
}

ordnance_view& retro_ordnance::_ordnance() const {
    // Follows both pointers unchecked; update tests them before it calls what relies on this.
    return *_state.damage_fx->ordnance;
}

void retro_ordnance::start_local_throw(const Value& preview, Point3 hand, std::string_view weapon_id) {
    // A preview without a path leaves an earlier throw as it is; one with a path replaces it.
    if (!preview["path"].empty())
        _throw = Throw{preview["path"], preview["duration"].real(), _state.world_time, hand, std::string(weapon_id)};
}

// Earlier ones win when pictures or lights run out.
void retro_ordnance::update(double) {
    if (!_state.damage_fx || !_state.damage_fx->ordnance)
        return;
    begin_frame();
    // Counts the lights handed out in this frame, so the pool starts again from its first.
    _lit = 0;
    // _show_ghost sets the mark again for each decoy that is still there.
    for (auto& [id, ghost] : _ghosts)
        ghost.seen = false;
    _show_own_throw();
    _show_projectiles();
    _show_blasts();
    _show_preview();
    _show_shots();
    _show_hazards();
    _show_windups();
    _show_events();
    // The actor is released in the same step in which its entry goes, so no pointer to it stays in
    // the map.
    std::erase_if(_ghosts, [](const auto& one) {
        if (!one.second.seen)
            one.second.actor->free_later();
        return !one.second.seen;
    });
    // Lights left over from a busier frame go dark but stay for later use.
    for (size_t i = _lit; i < _lights.size(); i++)
        _lights[i]->energy = 0;
    end_frame();
}

double retro_ordnance::_height(double progress) const {
    // Half a sine wave: 0.14 metres at both ends and ARC field units more at half the flight.
    return 0.14 + std::sin(progress * PI) * ARC * mpp;
}

void retro_ordnance::_light(Point3 at, const Colour& colour, double energy, double reach) {
    // Faint lights take no place from the pool, so one that is going out makes room for the next.
    if (_lit == MOST_LIGHTS || energy <= 0.05)
        return;
    // The pool grows only when those already made are all in use, up to MOST_LIGHTS.
    if (_lit == _lights.size()) {
        _lights.push_back(add<PointLight>());
        _lights.back()->fading = 1.6;
    }
    PointLight* light = _lights[_lit++];
    light->place = at;
    light->colour = colour;
    light->energy = energy;
    light->range = std::max(1.0, reach);
}

// A disc, as far as it can be reached from its middle.
void retro_ordnance::_zone(std::string_view key, Point middle, double radius, const Colour& colour) {
    // PI to either side of the heading closes the cone to a full circle.
    polygon(_ordnance().cone_path(key, middle, radius, 0, PI, 48), colour);
}

// Grenades -----------------------------------------------------------------------------------------------------------

void retro_ordnance::_show_own_throw() {
    if (!_throw)
        return;
    const double time = _state.world_time - _throw->started;
    // Lets go of the throw at the end of its flight, or after 6 seconds if the flight is longer;
    // from then on _show_projectiles may draw the player's grenades again.
    if (time >= _throw->duration || time > 6) {
        _throw.reset();
        return;
    }
    // Until the throwing pose lets go, the grenade isn't drawn in the air. Its time runs from the
    // start of the throw, so it appears a little way along its path.
    if (time >= retro_weapon_poses::THROW_TIME * retro_weapon_poses::THROW_RELEASE)
        _show_projectile(_throw->weapon_id, ordnance_model::at(_throw->path, time), time / _throw->duration, true);
}

void retro_ordnance::_show_projectile(std::string_view weapon, Point point, double progress, bool from_hand) {
    Point3 place = at(point, _height(progress));
    // Blends from the hand to the arc: at a progress of 0.15 it is halfway between them, and from
    // 0.3 on it follows the arc alone.
    if (from_hand && _throw && progress < FROM_HAND)
        place = _throw->hand + (place - _throw->hand) * smoothstep(0, FROM_HAND, progress);
    sprite(item_icon::texture_for(item_catalog::peek(weapon)), place, 0.32);
}

void retro_ordnance::_show_projectiles() {
    const double now = _state.world_time;
    for (const Value& row : _ordnance().rows) {
        if (row["detonate_at"].real() <= now)
            continue;
        // The player's own rows carry no enemy and are listed in the state's projectiles by the
        // same id.
        const bool own = !row.has("enemy_id") && std::ranges::any_of(_state.projectiles.items(), [&](const Value& one) {
            return one["id"] == row["id"];
        });
        const double started = row["started"].real(), lands = row["land_at"].real();
        // It is drawn from the hand already.
        if (own && _throw && now < lands)
            continue;
        // The floor of 0.01 avoids a division by zero; the clamp holds a landed grenade at the low
        // end of its arc until it goes off.
        const double progress = std::clamp((now - started) / std::max(0.01, lands - started), 0.0, 1.0);
        _show_projectile(row["weapon_id"].text(), ordnance_model::at(row["path"], now - started), progress, own);
        // From landing to detonation the ground shows how far the blast will reach.
        if (now >= lands)
            _zone(row["id"].text(), to_point(row["point"]), row["radius"].real(), FUSE);
    }
}

void retro_ordnance::_show_preview() {
    const Value& preview = _state.throw_preview;
    if (preview["path"].empty())
        return;
    constexpr Colour PALE = rgb(0xedcd88);
    constexpr int PARTS = 24;
    // Uses the same path and height as the flight, so the line shows the arc that the grenade will
    // take.
    const auto spot = [&](int i) {
        const double share = static_cast<double>(i) / PARTS;
        return at(ordnance_model::at(preview["path"], share * preview["duration"].real()), _height(share));
    };
    // 24 pieces need 25 spots; the last call asks for spot 24, the end of the path.
    for (int i = 0; i < PARTS; i++)
        line(spot(i), spot(i + 1), PALE);
    ring(to_point(preview["point"]), 15, PALE);
}

void retro_ordnance::_show_blasts() {
    for (const ordnance_view::Explosion& blast : _ordnance().explosions) {
        if (blast.age < 0 || blast.age >= BLAST)
            continue;
        const std::string_view name = blast.energy ? "anomaly" : "explosion";
        const int frames = blast.energy ? 6 : 8;
        // Field units to metres, a little less than the blast's full diameter and at least 1
        // metre.
        const double width = std::max(1.0, blast.radius * mpp * 1.9);
        // Fire stands on the ground, which lies in the middle of its picture; what crackles hangs in the air.
        effect(name, std::min(frames - 1, static_cast<int>(blast.age / BLAST * frames)),
               at(blast.point, blast.energy ? 0.6 + 0.8 * blast.age : 0), width);
        if (blast.age >= FLARE)
            continue;
        // Falls from 1 to 0 over FLARE. The light uses its square and so drops fast: energy 9 at
        // first, 2.25 after a quarter of a second.
        const double flare = 1 - blast.age / FLARE;
        if (blast.energy)
            effect(name, 0, at(blast.point, 0.5), width * (0.55 + 0.25 * flare),
                   {1.6f, 1.25f, 0.8f, static_cast<float>(flare)});
        _light(at(blast.point, 1.2), blast.energy ? Colour{0.6f, 1, 0.7f} : Colour{1, 0.62f, 0.28f}, 9 * flare * flare,
               blast.radius * mpp * 4);
    }
}

// Shots --------------------------------------------------------------------------------------------------------------

// A streak that runs ahead, rests and goes out.
void retro_ordnance::_trace(Point3 from, Point3 to, double age, const Colour& colour) {
    if (age < 0 || age >= 0.2)
        return;
    // The head arrives after 0.12 seconds with its tail 0.22 of the way behind: at 0.06 seconds
    // the streak covers 0.28 to 0.5. The last piece then stays until 0.2.
    const double progress = std::clamp(age / 0.12, 0.0, 1.0);
    line(from + (to - from) * std::max(0.0, progress - 0.22), from + (to - from) * progress, colour);
}

void retro_ordnance::_show_shots() {
    for (damage_effects::Shot& shot : _state.damage_fx->remote_shots) {
        // Blows have no flight to trace, and grenades are drawn as projectiles.
        if (strike_model::is_blow(shot.family) || shot.family == "grenade")
            continue;
        // While the retro field isn't active, the player's shot is drawn like those of others,
        // from its ground point.
        const bool own = shot.own && _field.active();
        if (shot.age < MUZZLE_FLASH)
            _light(own ? _field.muzzle_point() : at(shot.ground, 1.3),
                   shot.presentation["pvp"].boolean() ? shot.color.lightened(0.2f) : Colour{1, 0.78f, 0.42f},
                   3.2 * (1 - shot.age / MUZZLE_FLASH), 7);
        if (own)
            _show_own_shot(shot);
        else
            _trace(at(shot.ground, SHOT_HEIGHT), at(shot.end, SHOT_HEIGHT), shot.age, shot.color);
    }
    // Both ends get the same shift, so the streak keeps its direction and length.
    const Point lowered{0, damage_effects::RAISED};
    for (const damage_effects::EnemyShot& shot : _state.damage_fx->enemy_shots)
        _trace(at(shot.source + lowered, SHOT_HEIGHT), at(shot.end + lowered, SHOT_HEIGHT), shot.age, shot.color);
}

void retro_ordnance::_show_own_shot(damage_effects::Shot& shot) {
    // Muzzle and aim are taken once, at the first frame of the shot, and kept in it; asked again
    // each frame, the streak would swing along with the player's view.
    if (!shot.trace) {
        const Point3 to = _field.aim_point(shot.end);
        // A miss that ended more than 2 field units short of its range met something: with a range
        // of 600, one that ended at 590 did and one at 599 didn't.
        const bool stopped = shot.missed && shot.ground.distance(shot.end) < shot.range - 2;
        shot.trace = damage_effects::Shot::Trace{_field.muzzle_point(), to, stopped || to.y <= GROUND};
    }
    _trace(shot.trace->from, shot.trace->to, shot.age, shot.color);
    if (!shot.trace->struck || shot.age >= 0.09)
        return;
    const std::string item = shot.presentation["item_id"].text();
    // Three pictures of 0.03 seconds each, numbers 2 to 4, fill the 0.09 seconds; an item without
    // a burst gets the plain flash.
    if (const Picture burst = pvp_fx::burst(item, 2 + static_cast<int>(shot.age / 0.03)))
        sprite(burst, shot.trace->to, 0.45, {}, shot.color.lightened(0.35f));
    else
        sprite(RetroAssets::sprite("flash"), shot.trace->to, 0.3, {}, {1, 0.86f, 0.62f});
}

// Warnings -----------------------------------------------------------------------------------------------------------

void retro_ordnance::_show_hazards() {
    const Value hazards = _ordnance().hazards;
    for (const Value& hazard : hazards.items())
        if (!hazard["cancelled"].boolean())
            _show_hazard(hazard);
}

void retro_ordnance::_show_hazard(const Value& hazard) {
    const double now = _state.world_time, radius = hazard["radius"].real(), width = hazard["width"].real(60);
    const Point middle = to_point(hazard["point"]), origin = to_point(hazard["origin"]);
    const Colour colour = colour_of(hazard);
    const std::string id = hazard["id"].text(), shape = hazard["shape"].text();
    // Once it has gone off, the warning gives way to the ground that lingers, in the hazard's own
    // colour, and then to nothing.
    if (now >= hazard["detonate_at"].real()) {
        if (now < hazard["linger_until"].real())
            _zone("linger:" + id, middle, radius, colour);
        return;
    }
    if (hazard["decoy"].boolean())
        _show_ghost(hazard);
    if (!hazard["carried"].boolean())
        _show_charge(hazard, colour);
    // A band reaches inwards from its radius, a ring to both sides: radius 200 and width 60 cover
    // 140 to 200 or 140 to 260. The inner edge is kept at 1 or more, and a shape not named here is
    // drawn as a cone.
    if (shape == "circle")
        _zone("boss:" + id, middle, radius, WARNING);
    else if (shape == "band")
        ring(middle, radius, WARNING, std::max(1.0, radius - width));
    else if (shape == "ring")
        ring(middle, radius + width, WARNING, std::max(1.0, radius - width));
    else if (shape == "line")
        for (const Polygon& beam : _ordnance().beam_path(hazard))
            polygon(beam, WARNING);
    else
        polygon(_ordnance().cone_path("boss:" + id, origin, radius, hazard["angle"].real(), hazard["arc"].real()),
                WARNING);
}

// Power that gathers where it comes from, and flies to where it strikes.
void retro_ordnance::_show_charge(const Value& hazard, const Colour& colour) {
    const double now = _state.world_time, started = hazard["started"].real(), launch = hazard["launch_at"].real();
    const Point origin = to_point(hazard["origin"]);
    // Twelve pictures a second in a round of six: at 1.3 seconds 15.6 leaves 3.6, which is picture
    // 3.
    const int frame = static_cast<int>(std::fmod(now * 12, 6));
    // Before the launch it swells at the origin from 0.4 to 1.6 metres.
    if (now < launch) {
        const double charge = std::clamp((now - started) / std::max(0.01, launch - started), 0.0, 1.0);
        return effect("anomaly", frame, at(origin, 1.4), 0.4 + 1.2 * charge, colour);
    }
    // Other shapes strike from the origin itself, so nothing flies.
    if (hazard["shape"].view() != "circle")
        return;
    const double share = std::clamp((now - launch) / std::max(0.01, hazard["detonate_at"].real() - launch), 0.0, 1.0);
    const Point where = origin + (to_point(hazard["point"]) - origin) * share;
    // Starts 25 field units up, adds an arc of 45 at the middle and comes down to 0.2 metres where
    // it strikes.
    effect("anomaly", frame, at(where, (std::sin(share * PI) * 45 + 25 * (1 - share)) * mpp + 0.2), 1, colour);
}

void retro_ordnance::_show_windups() {
    // Begins at zero in each frame; _show_windup raises it to the largest share among the blows
    // that would reach the player.
    _threat = 0;
    for (const auto& [id, row] : _state.enemy_rows)
        if (row.body["windup_end"].real() > _state.world_time && _state.body_health(row.body) > 0)
            _show_windup(row);
}

// Where he looks, and not only at his own feet: a glint at the muzzle or in the eyes that grows until the blow.
void retro_ordnance::_show_glint(const EnemyRow& row, double share) {
    const RetroActor* actor = _field.enemy_actor(row.body["enemy_id"].view());
    if (!actor)
        return;
    const attack_kind& kind = attack_kinds::of(row.body["attack_kind"].view());
    // The share of his height depends on whether the attack shoots: lower for a muzzle, higher for
    // the eyes.
    const Point3 eyes = actor->place + Point3{0, (kind.shoots ? 0.68 : 0.75) * actor->height * actor->crown, 0};
    const Camera* camera = _field.space().camera();
    // Moved 0.35 metres towards the camera, so that his own figure doesn't cover it.
    const Point3 before = camera ? (camera->world_place() - eyes).direction() * 0.35 : Point3{};
    const double flicker = 0.85 + 0.15 * std::sin(40 * _state.world_time);
    // Grows with the square of the share, so most of the change falls in the last moments: 0.1 at
    // the start, 0.2 halfway, 0.5 at the blow, each times the flicker.
    sprite(RetroAssets::sprite("flash"), eyes + before, (0.1 + 0.4 * share * share) * flicker, {}, kind.glint);
}

void retro_ordnance::_show_windup(const EnemyRow& row) {
    const Value& body = row.body;
    const std::string kind = body["attack_kind"].text(), key = "enemy:" + body["enemy_id"].text();
    const Point from = row.point, to = to_point(body["attack_target"]);
    const double started = body["windup_started"].real(), ends = body["windup_end"].real();
    const double share = std::clamp((_state.world_time - started) / std::max(0.01, ends - started), 0.0, 1.0);
    _show_glint(row, share);
    // An ability shows the glint alone and adds nothing to the threat.
    if (kind == "ability")
        return;
    if (kind == "self_destruct")
        return _zone(key, from, body["attack_radius"].real(132), WARNING);
    const Point here = _state.point + _state.visual_offset;
    if (attack_kinds::of(kind).shoots) {
        // Only a shot aimed within SHOT_RADIUS of where the player stands counts as a threat.
        if (here.distance(to) < SHOT_RADIUS)
            _threat = std::max(_threat, share);
        // From the muzzle to his chest; it swells to the shot.
        const Point side = Point{-(to - from).y, (to - from).x}.direction() * 0.8;
        // One line at the start, three at half the windup and five at the end; they go to
        // alternate sides, at 0, 0.8, -1.6, 2.4 and -3.2 field units.
        for (int i = 0; i <= static_cast<int>(4 * share); i++)
            line(at(from, SHOT_HEIGHT), at(to + side * (i % 2 ? i : -i), 0.9 * SHOT_HEIGHT), WARNING);
        return ring(to, SHOT_RADIUS, WARNING);
    }
    // At least the contact radius and 16 more, and far enough to cover the point he strikes at.
    const double reach = std::max(body["contact_radius"].real(50) + 16, from.distance(to));
    const double arc = body["attack_arc"].real(1.1), off = (here - from).angle() - (to - from).angle();
    // Two angles can differ by nearly a full turn though they point almost the same way: 3 and -3
    // differ by 6, which the remainder turns into about -0.28. The arc counts to either side of
    // the middle.
    if (here.distance(from) < reach && std::abs(std::remainder(off, TAU)) < arc)
        _threat = std::max(_threat, share);
    polygon(_ordnance().cone_path(key, from, reach, (to - from).angle(), arc, 20), WARNING);
}

void retro_ordnance::_show_events() {
    constexpr double SEEN = 0.28;
    for (const Value& event : _state.encounter["field"]["attack_events"].items()) {
        const double age = _state.world_time - event["at"].real();
        if (age < 0 || age > SEEN)
            continue;
        // Fades evenly to nothing over the time in which it is seen.
        const Colour colour = colour_of(event, "64caff").with_alpha(static_cast<float>(1 - age / SEEN));
        const Point origin = to_point(event["origin"]);
        if (event["shape"].view() == "line")
            line(at(origin, SHOT_HEIGHT), at(to_point(event["point"]), SHOT_HEIGHT), colour);
        if (event["shape"].view() != "cone")
            continue;
        // The front of the cone runs outwards from 35 percent of its radius to all of it while it
        // fades.
        const double radius = event["radius"].real() * (0.35 + 0.65 * age / SEEN), arc = event["arc"].real();
        const auto spot = [&](int i) {
            // Spot 0 lies at one side of the cone, 16 in its middle and 32 at the other side.
            return at(origin + Point{radius, 0}.turned(event["angle"].real() - arc + 2 * arc * i / 32), 0.4);
        };
        for (int i = 0; i < 32; i++)
            line(spot(i), spot(i + 1), colour);
    }
}

// Something that looks like the enemy who made it, but shimmers.
void retro_ordnance::_show_ghost(const Value& hazard) {
    const std::string id = hazard["id"].text();
    auto known = _ghosts.find(id);
    if (known == _ghosts.end()) {
        const RetroActor* source = _field.enemy_actor(hazard["source"].text());
        // Without a source to copy, or with the most ghosts already there, the decoy goes without
        // a figure for now; the next update tries again.
        if (!source || _ghosts.size() == MOST_GHOSTS)
            return;
        auto ghost = make<RetroActor>();
        // Looks are copied once, at the start, so the ghost stays as it is even if its source goes
        // away.
        ghost->actor_id = source->actor_id;
        ghost->sprite_key = source->sprite_key;
        ghost->height = source->height;
        ghost->hostile = false;
        ghost->puppet = ghost->untouchable = ghost->see_through = true;
        known = _ghosts.emplace(id, Ghost{add(std::move(ghost))}).first;
    }
    // Keeps it through the clearing at the end of this update.
    known->second.seen = true;
    const double now = _state.world_time;
    const Point origin = to_point(hazard["origin"]);
    RetroActor* ghost = known->second.actor;
    ghost->drive({.at = origin * mpp, .heading = to_point(hazard["point"]) - origin});
    // Comes up over 0.35 seconds and goes out over the last 0.25 before the detonation.
    const double shown = std::clamp((now - hazard["started"].real()) / 0.35, 0.0, 1.0) *
                         std::clamp((hazard["detonate_at"].real() - now) / 0.25, 0.0, 1.0);
    // At its fullest the opacity swings between 0.33 and 0.55; the place shifts the wave, so
    // ghosts that stand apart needn't pulse together.
    ghost->tint = {1, 0.3f, 0.25f, static_cast<float>(0.55 * shown * (0.8 + 0.2 * std::sin(23 * now + origin.x)))};
}
