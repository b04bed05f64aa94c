/*
 * Turns each row of the remote players into figures in the place: a dressed actor, a vehicle, a
 * flashlight with its beam and goggles. Each frame update() marks all entries as unseen, dresses,
 * drives and lights those that still have a row, and then frees the others. The entries hold plain
 * pointers to nodes, so a pointer must be cleared when its node is freed. Clothes may be prepared
 * in a task that ends frames later, which is why it finds its wearers by the key of their look.
 * glare() reads the lamps as the last update() left them.
 */
#include "Systems/Retro/View/retro_people.h"

#include "Data/Models/transport_model.h"
#include "Platform/Core/number.h"
#include "Platform/Space/space_view.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/field_sounds.h"
#include "Systems/Retro/Figures/pvp_fx.h"
#include "Systems/Retro/Figures/retro_appearance.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/View/retro_field.h"

namespace {

constexpr double DEGREES = M_PI / 180;
// BEAM_LENGTH caps only the drawn cone; the lamp itself shines as far as the torch's range.
constexpr double LAMP_ENERGY = 6, CHEST = 1.35, BEAM_LENGTH = 9;

Point way_of(double angle) {
    return Point{1, 0}.turned(angle);
}

// An open cone of faint light, its narrow end at the origin, one metre long toward -z and one metre wide at its end.
// How much is seen of a beam: nothing for whoever stands in it, and would see its edge before his eyes, and little of
// one that begins beside him.
double outside(const Camera* eyes, const Model& beam) {
    constexpr double STEP = 1.2, NEAR = 3, FAR = 10;
    if (!eyes)
        return 1;
    // The position of the eyes is split into the way along the beam's axis and the distance from
    // that axis. Taking only the direction of z keeps the beam's scale out of it.
    const Transform3 its = beam.to_world();
    const Point3 way = eyes->world_place() - its.origin, ahead = -its.z.direction();
    const double along = way.dot(ahead), away = (way - ahead * along).length();
    // The cone's radius at that depth: with a scale of 2 wide and 8 long, it is 1 at 4 m. Behind
    // the narrow end it stays 0.
    const double radius = beam.scale.x * std::max(0.0, along) / beam.scale.z;
    const double seen = std::clamp((way.length() - NEAR) / (FAR - NEAR), 0.0, 1.0);
    // Well before or behind the cone only the distance counts, from 0 at 3 m to 1 at 10 m.
    // Otherwise the way out of the cone counts too: from 6.5 m away and 0.6 m outside its edge,
    // 0.5 * 0.5 = 0.25 is seen.
    return along < -STEP || along > beam.scale.z + STEP ? seen : seen * std::clamp((away - radius) / STEP, 0.0, 1.0);
}

// Built at the first call and shared by all beams, so whoever wants a tint of his own must copy
// the finish first.
const Mesh& beam() {
    static const Mesh cone = [] {
        const Finish light({.tint = {1, 0.9f, 0.65f, 0.07f}, .cover = Cover::added, .lit = false, .fogged = false});
        std::vector<Vertex3> corners;
        constexpr int SIDES = 12;
        const auto spot = [](int side, double radius, double away) {
            const Point at = Point{radius, 0}.turned(TAU * side / SIDES);
            // It fades away: whoever stands in it would see where it ends.
            const auto shine = static_cast<float>(1 - away);
            return Vertex3({at.x, at.y, -away}, {0, 0, 1}, {}, {shine, shine, shine, shine});
        };
        // Two triangles for each side. The last side ends at a full turn, which closes the cone.
        for (int i = 0; i < SIDES; i++)
            for (const auto& corner : {spot(i, 0.02, 0), spot(i, 1, 1), spot(i + 1, 1, 1), spot(i, 0.02, 0),
                                       spot(i + 1, 1, 1), spot(i + 1, 0.02, 0)})
                corners.push_back(corner);
        return Mesh({{light, corners}});
    }();
    return cone;
}

// Both lenses share one static mesh and sit 5.5 cm to either side of the middle.
Held<Thing> make_goggles() {
    static const Mesh lens =
        shapes::quad({0.06, 0.045})
            .with(Finish({.tint = {0.45f, 1, 0.38f}, .facing = Facing::fully, .lit = false, .fogged = false}));
    auto goggles = make<Thing>();
    for (const double side : {-0.055, 0.055})
        goggles->add<Model>(lens, Point3{side, 0, 0});
    return goggles;
}

template <class Kind>
void drop(Kind*& node) {
    // The pointer is null before the node is released, so a second call does nothing and the next
    // frame can make a new node.
    if (node)
        std::exchange(node, nullptr)->free_later();
}

}

// Also null for an entry whose actor couldn't be made.
const RetroActor* retro_people::person(uint64_t model) const {
    const auto known = _people.find(model);
    return known == _people.end() ? nullptr : known->second.actor;
}

void retro_people::update(double light) {
    for (auto& [model, person] : _people)
        person.seen = false;
    for (const RemotePlayer& row : _field.canvas->remote_players) {
        // is_new holds only in the frame in which the row first turns up; _drive() then has no
        // earlier health or shot to compare with.
        const auto [place, is_new] = _people.try_emplace(row.model);
        Person& person = place->second;
        person.seen = true;
        _dress(person, row);
        if (!person.actor)
            continue;
        _drive(person, row, is_new);
        // Whoever rides shines his lamp where the vehicle faces, not where he aims.
        _light(person, row, person.ride ? person.ride->facing : person.actor->facing, light);
    }
    // Nodes go first, since erasing an entry would lose the only pointers to them held here.
    for (auto& [model, person] : _people)
        if (!person.seen)
            _free(person);
    std::erase_if(_people, [](const auto& one) { return !one.second.seen; });
}

void retro_people::_free(Person& person) {
    drop(person.actor);
    drop(person.ride);
    drop(person.lamp);
    drop(person.beam);
    drop(person.goggles);
}

// Clothes ------------------------------------------------------------------------------------------------------------

void retro_people::_dress(Person& person, const RemotePlayer& row) {
    const std::string weapon = row.riding ? "unarmed" : row.weapon;
    // The key is made anew only when the clothes or the weapon have changed, not in every frame.
    if (person.look.empty() || person.weapon != weapon || !(person.equipment == row.equipment)) {
        person.look = retro_appearance::key_of(row.equipment, weapon);
        person.equipment = row.equipment;
        person.weapon = weapon;
    }
    if (!person.actor || person.actor->sprite_key != person.look)
        _take_look(person, row);
    // The exchange stores the new look and yields the old one, so set_pvp() runs once for each
    // change. A new actor gets it as well, because _take_look() empties set_of_look.
    if (person.actor && std::exchange(person.set_of_look, person.look) != person.look)
        person.actor->set_pvp(pvp_fx::worn(row.equipment));
}

// Whoever's clothes aren't ready yet wears what he wore, or the usual jacket.
void retro_people::_take_look(Person& person, const RemotePlayer& row) {
    const bool is_sheet = RetroActor::has_sprite(person.look);
    // A look with a sprite of its own is given to an actor as he is made, so the old one has to
    // go.
    if (person.actor && is_sheet)
        drop(person.actor);
    if (!person.actor) {
        person.actor =
            _field.place()->population->make_person(is_sheet ? person.look : RetroPopulation::default_wear());
        if (!person.actor)
            return;
        person.actor->puppet = true;
        person.set_of_look.clear();
    }
    if (is_sheet)
        return;
    if (retro_appearance::is_composed(person.look))
        person.actor->set_look(retro_appearance::look(row.equipment, person.weapon));
    else if (_at_the_tailor.insert(person.look).second)
        _field.run(&retro_people::_tailor, this, person.look, row.equipment, person.weapon);
}

// The arguments are copies, because the row and the person may be gone by the time the task goes
// on.
Task<> retro_people::_tailor(std::string look, Value equipment, std::string weapon) {
    const RetroActor::Look made = co_await retro_appearance::prepare(equipment, weapon);
    _at_the_tailor.erase(look);
    // Whoever changed clothes in the meantime has another key and is passed over; all who wear
    // this look are served by the one task.
    for (auto& [model, person] : _people)
        if (person.actor && person.look == look)
            person.actor->set_look(made);
}

// Motion -------------------------------------------------------------------------------------------------------------

void retro_people::_drive(Person& person, const RemotePlayer& row, bool is_new) {
    const double now = _field.canvas->world_time;
    const Point at = row.point * _field.place()->mpp, heading = way_of(row.aim);
    // Somebody who has just come into view plays a shot only if it is at most 0.25 s old: fired at
    // 10.0, it shows at 10.2 but not at 10.3. Later a higher shot id is what counts.
    const bool shot = is_new ? now - row.shot_at >= 0 && now - row.shot_at <= 0.25 : row.shot_id > person.shot_id;
    // The id never falls, so a row with a lower one can't play a shot twice.
    person.shot_id = std::max(person.shot_id, row.shot_id);
    // For a new person, health before equals health now, so he neither flinches nor cries out on
    // arrival.
    const double before = is_new ? row.health : person.health;
    person.health = row.health;
    if (before > 0 && row.health <= 0)
        field_sounds::at("player_hurt_2", row.point - _field.canvas->point, -13);
    // `moving` compares the new spot with where the actor still stands, and ignores steps up to 1
    // cm.
    person.actor->drive({.at = at,
                         .heading = heading,
                         .moving = !row.riding && at.distance(person.actor->place.ground()) > 0.01,
                         .attacking = shot && row.shot_kind != "grenade",
                         .pained = row.health < before,
                         .dead = row.health <= 0});
    // Must follow drive(), as it moves a rider from the row's point to his seat.
    _ride(person, row, at, heading);
}

void retro_people::_ride(Person& person, const RemotePlayer& row, Point at, Point heading) {
    const Value& worn = row.equipment["transport"];
    const std::string id = worn["definition_id"].text(), sheet = transport_model::sheet(id);
    RetroActor& rider = *person.actor;
    if (!row.riding || sheet.empty()) {
        // Back on foot, everything that the seat changed in the figure is undone.
        drop(person.ride);
        rider.set_visible(true);
        rider.visual_lift = rider.hide_below = 0;
        return;
    }
    const RetroVehicle::Seat seat = RetroVehicle::seat(sheet);
    rider.set_visible(!transport_model::closed(transport_model::seat(id)));
    rider.visual_lift = seat.lift;
    rider.hide_below = RetroVehicle::SEATED;
    if (!person.ride)
        person.ride = RetroVehicle::make_vehicle(*_field.place(), sheet, worn["paint"].text());
    if (!person.ride)
        return;
    person.ride->repaint(worn["paint"].text());
    // The vehicle follows its own heading, while the rider keeps the one of his aim.
    heading = way_of(row.drive_heading);
    person.ride->drive({.at = at, .heading = heading, .moving = true});
    // With a heading of {1, 0}, 0.5 along and 0.2 to the left give an offset of {0.5, -0.2}.
    rider.place = raised(at + heading * seat.along + Point{heading.y, -heading.x} * seat.left);
}

// Lamps --------------------------------------------------------------------------------------------------------------

void retro_people::_light(Person& person, const RemotePlayer& row, Point heading, double light) {
    const Value &torch = row.vision["flashlight"], &goggles = row.vision["nvg"];
    const bool alive = row.health > 0;
    RetroPlace& place = *_field.place();
    const Point3 feet = raised(row.point * place.mpp), forward = raised(heading.direction());
    if (!alive || !torch.is_record()) {
        // Lamp and beam come and go together, which is why the test for the lamp below is enough
        // for both.
        drop(person.lamp);
        drop(person.beam);
    } else {
        if (!person.lamp) {
            person.lamp = place.add<SpotLight>();
            person.lamp->set_name("PlayerLamp");
            person.lamp->colour = {1, 0.95f, 0.82f};
            person.beam = place.add<Model>(beam());
            // A copy, because the tint below differs from beam to beam.
            person.beam->finish = beam().parts()[0].finish.copy();
        }
        // The torch gives the full cone and the lamp takes half of it: 50 degrees become 25, in
        // radians.
        const double reach = torch["range_m"].real(17), cone = torch["cone_degrees"].real(50) * DEGREES / 2;
        // By day they hardly show.
        const double dark = std::clamp(1.15 - light, 0.0, 1.0), length = std::min(0.6 * reach, BEAM_LENGTH);
        person.lamp->place = person.beam->place = feet + Point3{0, CHEST, 0} + forward * 0.25;
        person.lamp->turn = person.beam->turn = {std::atan2(-0.25, 4), turn_to_look(heading), 0};
        // At least a quarter of the energy is left even in full light.
        person.lamp->energy = LAMP_ENERGY * std::max(dark, 0.25);
        person.lamp->range = reach;
        person.lamp->angle = cone;
        const double wide = std::tan(cone) * length * 0.7;
        person.beam->scale = {wide, wide, length};
        // Only after place, turn and scale are set, since outside() reads them from the beam.
        const double shown = outside(_field.space().camera(), *person.beam);
        person.beam->finish.set_tint({1, 0.9f, 0.65f, static_cast<float>(0.08 * dark * shown)});
    }
    if (!alive || goggles.is_null())
        return drop(person.goggles);
    if (!person.goggles)
        person.goggles = place.add(make_goggles());
    person.goggles->place = feet + Point3{0, 1.66, 0} + forward * 0.14;
    person.goggles->turn.y = turn_to_face(heading);
}

retro_people::Glare retro_people::glare() const {
    Glare strongest;
    const SpaceView& view = _field.space();
    const Camera* camera = view.camera();
    if (!camera)
        return strongest;
    const Point3 eye = camera->world_place();
    for (const auto& [model, person] : _people) {
        // A lantern that shines all around has no beam to look into.
        if (!person.lamp || person.lamp->angle > PI / 2)
            continue;
        const Transform3 lamp = person.lamp->to_world();
        const Point3 way = eye - lamp.origin;
        const double away = way.length();
        // Rounding can push the product a little past 1, where acos would give no number; hence
        // the clamp.
        const double off = std::acos(std::clamp((-lamp.z.direction()).dot(way.direction()), -1.0, 1.0));
        if (away > person.lamp->range || away < 0.3 || off > person.lamp->angle || camera->is_behind(lamp.origin))
            continue;
        // Falls off toward the cone's edge and the end of the range: halfway to both, 0.5 * 0.5 *
        // 1.6 = 0.4.
        const double strength = (1 - off / person.lamp->angle) * (1 - away / person.lamp->range) * 1.6;
        // Walls take the light.
        if (strength <= strongest.strength || !_field.place()->solids.sees(lamp.origin, eye))
            continue;
        const Point seen = view.project(lamp.origin);
        const Size picture = view.picture_size();
        strongest = {strength, {seen.x / picture.x, seen.y / picture.y}};
    }
    return strongest;
}
