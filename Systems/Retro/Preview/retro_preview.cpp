#include "Systems/Retro/Preview/retro_preview.h"

#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/world_clock.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/log.h"
#include "Platform/Core/text.h"
#include "Platform/Device/keys.h"
#include "Platform/Device/system_services.h"
#include "Platform/Files/user_files.h"
#include "Platform/Sound/player.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Hands/retro_weapon_view.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_gates.h"
#include "Systems/Retro/Place/retro_ground.h"
#include "Systems/Retro/Place/retro_lighting.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/Place/retro_precipitation.h"
#include "Systems/Retro/Preview/retro_fighter.h"
#include "Systems/Retro/Preview/retro_hud.h"
#include "Systems/Retro/Preview/retro_touch_controls.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/Retro/Windows/retro_loading_screen.h"

namespace {

using system_services::argument;
using system_services::has_argument;

struct Way {
    int key, other;
    Point way;
};
constexpr Way WAYS[] = {
    {'W', keys::UP, {0, -1}}, {'S', keys::DOWN, {0, 1}}, {'A', keys::LEFT, {-1, 0}}, {'D', keys::RIGHT, {1, 0}}};

std::vector<std::string> listed(std::string_view name) {
    const std::string list = argument(name);
    std::vector<std::string> all;
    for (const std::string_view part : text::split(list, ","))
        if (!part.empty())
            all.emplace_back(part);
    return all;
}

std::string joined(const std::vector<std::string>& all) {
    std::string text;
    for (const std::string& one : all)
        text += " " + one;
    return text;
}

}

void retro_preview::assemble() {
    join_group(HEARS_LAST);
    _scenes = RetroField::scenes();
    _map = argument("map").empty() ? "energograd_garages" : argument("map");
    _view = add<SpaceView>();
    _view->fill_parent();
    _view->set_still(true);
    _player = _view->world().add<RetroPlayer>();
    _player->set_switched_off(true);
    _player->set_visible(false);
    _falling = _view->world().add<RetroPrecipitation>(_player->camera);
    _weapon = _view->surface_above().add<RetroWeaponView>();
    if (constexpr std::string_view RIFLE = "assault_rifle"; !retro_weapon_art::sprite_for(RIFLE, "automatic").empty())
        _weapon->set_weapon(RIFLE, "automatic");
    _weapon->set_jacket({});
    const auto layer = [this](int number) {
        auto* over = add<Layer>(number);
        over->set_pointer(Pointer::ignores);
        return over;
    };
    _hud = layer(1)->add<RetroHud>();
    _hud->player = _player;
    _fingers = layer(2)->add<RetroTouchControls>(*_player, *_hud);
    _card = layer(4)->add<RetroLoadingScreen>();
    _hud->set_visible(false);
    _fingers->set_visible(false);
    if (has_argument("touch") || system_services::is_phone())
        _play_by_touch();
    _ambience = add<Player>(Sound(), "Ambience");
    _ambience->set_level(-10);
    _ambience->set_loops(true);
    _door = add<Player>(Sound::load(RetroAssets::sound("door_wood.ogg")), "SFX");

    _player->fired.connect(_weapon, &RetroWeaponView::on_fired);
    _player->hit_confirmed.connect(_hud, &RetroHud::flash_hit);
    // Whoever bites shall not redden the tour's pictures.
    if (!has_argument("shots"))
        _player->damaged.connect(_hud, &RetroHud::flash_hurt);
    _player->died.connect(this, [this] { run(&retro_preview::_die, this); });
    _fingers->use_pressed.connect(this, &retro_preview::_use);
    _fingers->slot_pressed.connect(this,
                                   [this](int slot) { slot == 0 ? _player->use_medkit() : _player->throw_grenade(); });
    set_updating(true);
    run(&retro_preview::_start, this);
}

Task<> retro_preview::_start() {
    co_await frames(1);
    // Made before the call: the compiler destroys a text that is chosen inside it twice.
    std::string room = argument("room");
    if (room.empty())
        room = "yard";
    if (has_argument("shots"))
        co_await _tour();
    else
        co_await _travel(room, {}, {});
}

// Walking ------------------------------------------------------------------------------------------------------------

void retro_preview::update(double) {
    const double window = WindowSurface::current()->window().pixels().y;
    _view->set_coarseness(has_argument("fine") ? 1 : std::max(1, static_cast<int>(std::lround(window / VIEW_HEIGHT))));
    _view->set_camera(_player->camera);
    _player->keys.way = {};
    for (const auto& [key, other, way] : WAYS)
        if (_held.contains(key) || _held.contains(other))
            _player->keys.way += way;
    _player->keys.run = _held.contains(keys::SHIFT);
    _weapon->player = {
        .visible = _player->visible(), .speed_ratio = _player->speed_ratio, .reloading = _player->reloading};

    _focus = nullptr;
    if (!_place || _busy)
        return;
    double nearest = USE_DISTANCE;
    for (const Interactable& thing : _place->interactables)
        if (const double distance = thing.place.ground().distance(_player->place.ground()); distance < nearest) {
            nearest = distance;
            _focus = &thing;
        }
    _hud->prompt = !_focus ? "" : _focus->name.empty() ? "Войти" : _focus->name;
    _hud->rats_killed = static_cast<int>(std::ranges::count_if(
        _place->actors, [](const Weak<RetroActor>& one) { return one && one->state == RetroActor::State::DEAD; }));
    _fingers->show_use = _focus;
    _fingers->use_label = _focus && _focus->kind == "door" ? "ВОЙТИ" : "ДЕЙСТВИЕ";
}

bool retro_preview::hear_last(const Event& event) {
    Window& window = WindowSurface::current()->window();
    if (event.kind == Event::Kind::key_down || event.kind == Event::Kind::key_up)
        _press(event.key, event.kind == Event::Kind::key_down && !event.repeated);
    if (event.kind == Event::Kind::focus_lost)
        _held.clear();
    if (event.kind == Event::Kind::press && event.finger != MOUSE)
        _play_by_touch();
    if (_busy || event.finger != MOUSE)
        return false;
    if (event.kind == Event::Kind::press && !window.has_captured_mouse() && !_hud->touch_mode)
        window.capture_mouse(true);
    else if (event.kind == Event::Kind::press || event.kind == Event::Kind::release)
        _player->keys.fire = event.kind == Event::Kind::press;
    else if (event.kind == Event::Kind::move && window.has_captured_mouse() && _player->controls_enabled)
        _player->look(event.way);
    return true;
}

void retro_preview::_play_by_touch() {
    _hud->touch_mode = true;
    _fingers->set_visible(_hud->visible());
}

void retro_preview::_press(int key, bool down) {
    if (!down) {
        _held.erase(key);
        return;
    }
    if (!_held.insert(key).second || _busy)
        return;
    if (key == keys::ESCAPE)
        WindowSurface::current()->window().capture_mouse(false);
    else if (key == 'E' || key == 'F')
        _use();
    else if (key == 'R')
        _player->reload();
    else if (key == 'H' || key == '4')
        _player->use_medkit();
    else if (key == 'G' || key == '5')
        _player->throw_grenade();
}

void retro_preview::_use() {
    if (!_focus || _busy)
        return;
    if (_focus->kind == "door" && _has_room(_focus->to))
        run(&retro_preview::_travel, this, _focus->to, _place->room_id, _focus->arrival);
    else if (_focus->kind == "door")
        _hud->toast("Это место ещё не открыто в ретро-просмотре");
    else if (_focus->kind == "search")
        _hud->toast("Обыск: удерживать кнопку — следующий этап ретро-версии");
    else if (_focus->kind == "npc")
        _hud->toast("Разговор откроется в «Дувивуве» — следующий этап");
    else
        _hud->toast(_focus->name);
}

Task<> retro_preview::_die() {
    _hud->toast("Вы погибли. Возрождение у входа…", 2.5);
    co_await seconds(2.5);
    _player->revive();
    if (!_place)
        co_return;
    const ArrivalSpot spot = _place->arrival({});
    _player->stand_at(spot.place, spot.yaw);
}

bool retro_preview::_has_room(std::string_view room) const {
    return _scenes["maps"][_map]["rooms"].has(room);
}

Task<> retro_preview::_travel(std::string room, std::string from, Value arrival) {
    if (_busy)
        co_return;
    _busy = true;
    WindowSurface::current()->window().capture_mouse(false);
    if (!from.empty())
        _door->play();
    _card->open(LoadingCard::place(_map, room));
    if (has_argument("loading") && has_argument("shots")) {
        co_await seconds(0.3);
        co_await _shoot(room + "_loading");
    }
    // The card is there before the work begins, and stays long enough to be read.
    co_await seconds(0.25);
    const double began = Clock::now();
    _view->set_still(true);
    _player->set_switched_off(true);
    if (_place)
        _place->free_later();
    _place = nullptr;
    co_await frames(1);
    auto* place = _view->world().add<RetroPlace>();
    place->setup(_scenes, _map, room);
    place->make_inhabitant = [] { return make<RetroFighter>(); };
    if (has_argument("profile")) {
        place->shelter_profile =
            json::read(user_files::read(argument("profile")).value_or("")).value_or(Value::record());
        place->gang = gang_model::membership(place->shelter_profile);
    }
    place->progress.connect(_card, &RetroLoadingScreen::report_building);
    co_await place->build();
    _place = place;
    _view->set_environment(place->environment);
    _light();
    ArrivalSpot spot = place->arrival(from, arrival);
    if (from.empty() && place->outdoor)
        spot.yaw = turn_to_look(retro_gates::arrival_heading(_map, spot.place.ground() / place->mpp, {0, -1}));
    _player->enter_place(place);
    _player->stand_at(spot.place, spot.yaw);
    co_await _card->make_ready(*_view);
    _hud->location_name = place->title;
    _hud->rats_total = static_cast<int>(place->actors.size());
    _ambience->set_sound(Sound::load(RetroAssets::sound(place->ambient_sound)));
    _ambience->play();
    co_await seconds(std::max(0.0, 0.7 - (Clock::now() - began)) + 0.2);
    _player->set_visible(true);
    _player->set_switched_off(false);
    _view->set_still(false);
    _hud->set_visible(true);
    _fingers->set_visible(_hud->touch_mode);
    _card->close();
    _busy = false;
    if (!place->missing_sprites.empty())
        tell("retro preview: no sprites yet for" + joined(place->missing_sprites));
}

// As the field would, but for good.
void retro_preview::_light(std::string_view hour) {
    const std::string kind = hour == "rain" || hour == "fog" ? std::string(hour) : argument("weather");
    WeatherState weather{.kind = kind.empty() ? "clear" : kind, .strength = kind.empty() ? 0.0 : 1.0};
    double darkness = hour == "night" || (hour.empty() && has_argument("night")) ? 1 : 0;
    if (hour == "dusk") {
        // When the sun has just gone down.
        weather.now = world_clock::rules()["day_seconds"].real() - 200;
        darkness = world_clock::darkness(*weather.now);
    }
    light(*_place, *_falling, darkness, weather);
    // A picture of the tour is the only one of its hour: a map of the sky would be behind it.
    _place->environment->lively_sky = has_argument("shots");
}

void retro_preview::light(RetroPlace& place, RetroPrecipitation& falling, double darkness,
                          const WeatherState& weather) {
    const RetroLighting& lighting = *place.lighting;
    place.lighting->set(darkness, weather);
    falling.set(place.outdoor ? weather : WeatherState{}, lighting.sprite_light);
    const Colour day = place.outdoor ? place.palette.sprite : Colour{0.95f, 0.93f, 0.9f};
    const auto light = static_cast<float>(lighting.sprite_light);
    for (Node* child : place.children())
        if (auto* figure = dynamic_cast<RetroActor*>(child))
            figure->tint =
                day * lighting.sky_tint * Colour{light, light, light} * lighting.figure_tint(figure->place.ground());
}

// The tour -----------------------------------------------------------------------------------------------------------

Task<> retro_preview::_tour() {
    std::vector<std::string> maps = listed("maps");
    if (maps.empty())
        maps = {_map};
    for (const std::string& map : maps) {
        _map = map;
        co_await _tour_map();
        if (system_services::quitting())
            co_return;
    }
    system_services::quit();
}

Task<> retro_preview::_tour_map() {
    if (!_scenes["maps"].has(_map)) {
        tell("shots: there is no map " + _map);
        system_services::quit(1);
        co_return;
    }
    if (has_argument("indoors"))
        co_return co_await _tour_rooms();
    if (_has_room("yard")) {
        co_await _travel("yard", {}, {});
        co_await _shoot("yard_spawn");
        if (_aim_at_figure(6))
            co_await _shoot("yard_enemy");
        Interactable door;
        for (const Interactable& thing : _place->interactables)
            if (door.to.empty() && thing.kind == "door" && _has_room(thing.to))
                door = thing;
        co_await _tour_gates();
        co_await _tour_doors();
        if (_scenes["maps"][_map]["retro_zone"].boolean())
            co_await _tour_road();
        if (!door.to.empty()) {
            co_await _travel(door.to, "yard", {});
            co_await _shoot(door.to);
            if (_aim_at_figure(5))
                co_await _shoot(door.to + "_enemy");
        }
    }
    std::vector<std::string> rooms = listed("rooms");
    // Homes and halls have nothing else.
    if (rooms.empty() && !_has_room("yard"))
        for (const auto& [room, own] : Value(_scenes["maps"][_map]["rooms"]).entries())
            rooms.push_back(room.text());
    for (const std::string& room : rooms)
        if (_has_room(room)) {
            co_await _travel(room, "yard", {});
            co_await _shoot(room);
            const std::vector<std::string> spots = listed("spots");
            for (Control* over : std::initializer_list<Control*>{_hud, _weapon})
                over->set_visible(spots.empty());
            for (size_t i = 0; i + 2 < spots.size(); i += 3) {
                const auto number = [&](size_t index) { return std::atof(spots[i + index].c_str()); };
                const Point at = _place->rect(_place->room["bounds"]).place() + Point{number(0), number(1)};
                _player->stand_at(raised(at), number(2) * M_PI / 180);
                co_await _shoot(worded("%s_%d", room, i / 3));
            }
        }
    tell("shots: " + _map + " missing sprites" + (_place ? joined(_place->missing_sprites) : ""));
    tell(worded("shots: %s has at most %d triangles, in %s", _map, _most_triangles, _most_in));
    _most_triangles = 0;
}

Task<> retro_preview::_tour_rooms() {
    const std::vector<std::string> wanted = listed("rooms");
    const Value rooms = _scenes["maps"][_map]["rooms"];
    for (const auto& [key, room] : rooms.entries()) {
        const std::string id(key.view());
        if (id == "yard" || (!wanted.empty() && std::ranges::find(wanted, id) == wanted.end()))
            continue;
        co_await _travel(id, "yard", {});
        if (_place->outdoor)
            continue;
        _hud->set_visible(false);
        _weapon->set_visible(false);
        co_await _shoot(id + "_1");
        const Rect room_floor = _place->rect(_place->room["bounds"]);
        const Point from = _player->place.ground(), middle = room_floor.center();
        Point corner = from;
        for (const double x : {room_floor.x + 1, room_floor.right() - 1})
            for (const double y : {room_floor.y + 1, room_floor.bottom() - 1, middle.y})
                if (const Point at{x, y};
                    at.distance(from) > corner.distance(from) && !_place->ground->near_solid(at, 0.3))
                    corner = at;
        _player->stand_at(raised(corner), turn_to_look(middle - corner));
        co_await _shoot(id + "_2");
        const Value objects = _place->room["objects"];
        for (const Value& object : objects.items()) {
            if (object["kind"].view() != "npc")
                continue;
            // As whoever speaks with him.
            const Point3 before = _place->m(object["point"]);
            _player->stand_at(before, turn_to_look((_place->population->stand_of(object).place - before).ground()));
            co_await _shoot(id + "_3");
            break;
        }
    }
}

// As whoever comes in through each of them.
Task<> retro_preview::_tour_gates() {
    constexpr double INSIDE = 1.5;
    for (const retro_gates::Gate& gate : retro_gates::gates(_map)) {
        _player->stand_at(raised(gate.centre * _place->mpp - gate.normal * INSIDE), turn_to_look(-gate.normal));
        co_await _shoot("gate_" + gate.id);
    }
}

Task<> retro_preview::_tour_doors() {
    constexpr double BEFORE = 6;
    for (const Value& item : Value(_place->room["retro_build"]).items()) {
        if (item["kind"].view() != "building" || item["door"].size() < 2)
            continue;
        const DoorFace face = retro_facade::door_face(_place->rect(item["rect"]), _place->m(item["door"]).ground());
        _player->stand_at(raised(face.c + face.n * BEFORE + face.t), turn_to_look(-face.n));
        co_await _shoot("door_" + item["id"].text());
    }
}

Task<> retro_preview::_tour_road() {
    const double length = _place->room["size"][0].real(), height = _place->room["size"][1].real();
    const Value curve = _place->room["retro_curve"];
    struct Spot {
        double x;
        double yaw;
        const char* label;
    };
    const Spot spots[] = {
        {1000, -M_PI / 2, "street_a"},           {2400, 0, "plots_a_north"},
        {2400, M_PI, "plots_a_south"},           {4300, -2.36, "landmark_a"},
        {length - 1000, M_PI / 2, "street_b"},   {length - 2400, 0, "plots_b_north"},
        {length - 4300, M_PI / 4, "landmark_b"}, {length / 2, 0, "roadsign"},
        {0.4 * length, -M_PI / 2, "midroad"},    {0.65 * length - 420, -M_PI / 2 + 0.35, "checkpoint"},
        {0.35 * length - 250, -0.6, "busstop"},
    };
    for (const Spot& spot : spots) {
        const double bend = curve[0].real() * std::sin(M_PI * curve[1].real(1) * spot.x / length);
        _player->stand_at(raised(Point{spot.x, height / 2 + bend} * _place->mpp), spot.yaw);
        co_await seconds(0.3);
        co_await _shoot(spot.label);
    }
}

bool retro_preview::_aim_at_figure(double distance) {
    RetroActor* nearest = nullptr;
    const auto away = [this](const RetroActor* actor) { return actor->place.distance(_player->place); };
    for (const Weak<RetroActor>& actor : _place->actors)
        if (actor.get() && (!nearest || away(actor.get()) < away(nearest)))
            nearest = actor.get();
    if (!nearest)
        return false;
    // From the first side on which there is room; in a small room from as far as it goes.
    const Point3 middle = nearest->place + Point3{0, 1, 0};
    Point best;
    for (int turn = 0; turn < 8 && best.length() < distance; turn++) {
        const Point way = Point{0, 1}.turned(turn * M_PI / 4);
        const auto wall = _place->solids.ray(middle, middle + raised(way) * (distance + 0.5));
        const double free = wall ? wall->distance - 0.5 : distance;
        if (free > best.length())
            best = way * free;
    }
    _player->stand_at(nearest->place + raised(best), 0);
    _player->look_at(middle);
    return true;
}

// One picture that can't be saved ends the tour: whoever asked for it would look at old ones.
Task<> retro_preview::_shoot(std::string label) {
    if (system_services::quitting())
        co_return;
    while (!_busy && _card->visible())
        co_await frames(1);
    std::vector<std::string> hours = listed("hours");
    if (hours.empty())
        hours = {""};
    for (const std::string& hour : hours) {
        if (_place)
            _light(hour);
        // Whoever bites meanwhile shall not end the tour.
        _player->revive();
        co_await seconds(0.35);
        if (const int triangles = _view->cost().triangles; triangles > _most_triangles) {
            _most_triangles = triangles;
            _most_in = label;
        }
        const std::string name = _map + "__" + label + (hour.empty() ? "" : "__" + hour);
        const std::string path = argument("shots") + "/" + name + ".png";
        const std::string png = WindowSurface::current()->image().png();
        if (png.empty() || !user_files::write(path, png)) {
            tell("can't save the picture " + path);
            system_services::quit(1);
            co_return;
        }
    }
}
