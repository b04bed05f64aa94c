// From place to place: each is built behind a card, and one arrives in it looking ahead.
#include <cmath>

#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/transport_model.h"
#include "Data/Models/world_roads.h"
#include "Platform/Device/memory.h"
#include "Platform/Space/model.h"
#include "Platform/Space/space_view.h"
#include "Platform/Space/sprite.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/damage_effects.h"
#include "Systems/Field/visibility.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Figures/retro_appearance.h"
#include "Systems/Retro/Figures/retro_vehicle.h"
#include "Systems/Retro/Hands/retro_aim.h"
#include "Systems/Retro/Place/retro_gates.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/Rooms/retro_gang_hall.h"
#include "Systems/Retro/View/retro_air.h"
#include "Systems/Retro/View/retro_anomaly.h"
#include "Systems/Retro/View/retro_camps.h"
#include "Systems/Retro/View/retro_creatures.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/Retro/View/retro_fishing.h"
#include "Systems/Retro/View/retro_lands.h"
#include "Systems/Retro/View/retro_marks.h"
#include "Systems/Retro/View/retro_ordnance.h"
#include "Systems/Retro/View/retro_people.h"
#include "Systems/Retro/View/retro_rift.h"
#include "Systems/Retro/Windows/retro_loading_screen.h"

namespace {

constexpr std::string_view WORLD = "world", DUEL = "duel";
// Metres before the gate, and beside it.
constexpr double BEFORE = 3, BESIDE = 3.5;

}

bool RetroField::covers(std::string_view map, std::string_view room) {
    return geometry::scene(map)["rooms"].has(room);
}

Value RetroField::scenes() {
    Value all = geometry::scenes();
    all.set({"maps", WORLD}, geometry::scene(WORLD));
    return all;
}

std::string RetroField::_wanted_place() const {
    std::string key = canvas->place();
    // A hall in another look is another place.
    if (retro_gang_hall::applies(canvas->map_id, canvas->room))
        key += "/" + gang_model::membership(canvas->profile())["look"].text();
    return key;
}

bool RetroField::loading() const {
    return _building || (_card && (_card->covering() || _card->visible())) || (canvas && _place_key != _wanted_place());
}

void RetroField::_open_card() {
    if (canvas->map_id != WORLD)
        return _card->open(LoadingCard::place(canvas->map_id, canvas->room, canvas->point));
    const Value& scene = geometry::scene(WORLD);
    const bool duel = canvas->room == DUEL;
    const Value& name = duel ? scene["rooms"][DUEL]["name"] : scene["name"];
    const Value& profile = canvas->profile();
    LoadingCard card =
        LoadingCard::world(world_roads::profile_point(profile), name.text("Место столкновения"), duel ? "Дуэль" : "");
    card.waiting = false;
    if (duel) {
        const std::string path = "Data/Art/Retro/loading/duel.png";
        card.scene = Picture::exists(path) ? Picture::load(path) : Picture();
    }
    _card->open(std::move(card));
}

void RetroField::_leave_place() {
    _view->set_visible(false);
    if (_place)
        std::exchange(_place, nullptr)->free_later();
    _creatures->forget_place();
    _people->forget_place();
    _rifts->forget_place();
    _air->forget_place();
    _marks = nullptr;
    _ordnance = nullptr;
    _parked = nullptr;
    _highlight = nullptr;
}

Task<> RetroField::_build_place() {
    _place_key = _wanted_place();
    _leave_place();
    if (!covers(canvas->map_id, canvas->room)) {
        _card->close();
        co_return;
    }
    _building = true;
    _open_card();
    const int card = _card->generation();
    // The old one goes before the new one comes.
    co_await frames(1);
    auto* place = _view->world().add<RetroPlace>();
    place->setup(scenes(), canvas->map_id, canvas->room);
    place->gang = gang_model::membership(canvas->profile());
    place->progress.connect(_card, &RetroLoadingScreen::report_building);
    co_await place->build();
    _place = place;
    _view->set_environment(place->environment);
    _add_layers();
    _park_vehicle();
    _turn_to_arrive();
    // His portrait is put together within one frame, of drawings that are at hand then.
    co_await retro_appearance::prepare(canvas->profile()["equipment"], canvas->weapon["item_id"].text());
    // What is seen first is lit and made ready behind the card.
    _show_place(0);
    Thing* rehearsal = _rehearse();
    co_await _card->make_ready(*_view);
    rehearsal->free_later();
    memory::give_back();
    _building = false;
    _view->set_visible(true);
    _aim->rehearse();
    co_await frames(1);
    _card->close(card);
}

// Blasts, fires and enemies come later than the place: each of their pictures is shown once, where nobody sees it.
Thing* RetroField::_rehearse() {
    auto* stage = _place->add<Thing>(Point3{0, -50, 0});
    for (const std::string name : {"explosion", "fire", "smoke", "anomaly"}) {
        const RetroSheet sheet = RetroActor::sheet("fx/fx_" + name);
        const int columns = std::max(1, static_cast<int>(sheet.form["columns"].whole(1)));
        for (int i = 0; sheet && i < sheet.rows() * columns; i++)
            stage->add<Sprite>()->picture = sheet.picture.part(sheet.cell(i / columns, i % columns));
    }
    for (const std::string& key : _place->population->expected())
        for (const char* form : {"_walk", "", "_action"})
            if (const RetroSheet sheet = RetroActor::sheet(key + form)) {
                stage->add<Sprite>()->picture = sheet.picture.part(sheet.cell(0, 0));
                if (sheet.lights)
                    stage->add<Sprite>()->picture = sheet.lights.part(sheet.cell(0, 0));
            }
    _marks->rehearse(*stage);
    if (_place->outdoor)
        stage->add<Model>(RetroRift::tear("forest"));
    // By day a blast is the first lamp.
    auto* lamp = stage->add<PointLight>(raised(canvas->point * _place->mpp, 51));
    lamp->energy = 0.1;
    return stage;
}

// They live and go with the place.
void RetroField::_add_layers() {
    const auto layer = [this](auto made) {
        made->mpp = _place->mpp;
        return _place->add(std::move(made));
    };
    _ordnance = layer(make<retro_ordnance>(*canvas, *this));
    _marks = _place->add<retro_marks>(*_place);
    _marks->aim_point = [this](Point end) { return aim_point(end); };
    _marks->watch(*canvas->damage_fx);
    _place->add<retro_fishing>(*canvas, fishing, _place->mpp);
    layer(make<retro_anomaly>(*canvas, anomaly));
    layer(make<retro_camps>(*canvas, *this));
    if (retro_lands::applies(canvas->map_id, canvas->room))
        layer(make<retro_lands>());
}

// The player's own vehicle always stands inside the same gate, beside the way; a gate in a fence rather than one in the
// open.
void RetroField::_park_vehicle() {
    const Value& worn = _transport();
    const std::vector<retro_gates::Gate>& gates = retro_gates::gates(_place->map_id);
    if (_place->room_id != "yard" || !worn.is_record() || gates.empty())
        return;
    _parked =
        RetroVehicle::make_vehicle(*_place, transport_model::sheet(worn["definition_id"].text()), worn["paint"].text());
    if (!_parked)
        return;
    const auto in_fence = std::ranges::find(gates, false, &retro_gates::Gate::free);
    const retro_gates::Gate& gate = in_fence == gates.end() ? gates.front() : *in_fence;
    const Point middle = _place->rect(_place->room["bounds"]).center(), centre = gate.centre * _place->mpp;
    const Point in = gate.free ? (middle - centre).direction() : -gate.normal, side{-in.y, in.x};
    const Point base = centre + in * BEFORE;
    Point spot = base + side * BESIDE;
    for (const double aside : {5.5, -5.5}) {
        const Point at = base + side * aside;
        if (!gate.free && geometry::clear(at / _place->mpp, "yard", _place->map_id, geometry::Body::walker, 64)) {
            spot = at;
            break;
        }
    }
    _parked->drive({.at = spot, .heading = side});
}

// Through a door one looks as one did; into another place, ahead from the gate.
void RetroField::_turn_to_arrive() {
    Point way = Point{1, 0}.turned(canvas->aim_angle);
    if (std::exchange(_arrived, canvas->map_id) != canvas->map_id)
        way = retro_gates::arrival_heading(_arrived, canvas->point, way);
    yaw = std::atan2(-way.x, -way.y);
    _last_point = canvas->point;
    _eye.reset();
}
