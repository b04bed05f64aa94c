// The view as a whole: its parts, its frame, and what hands do. Eye and places stand in files of their own.
#include "Systems/Retro/View/retro_field.h"

#include "Data/Models/combat_presentation.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/shelter_model.h"
#include "Data/Models/transport_model.h"
#include "Platform/Core/number.h"
#include "Platform/Scene/tree.h"
#include "Platform/Scene/tween.h"
#include "Platform/Space/lights.h"
#include "Platform/Space/space_view.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/visibility.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/Arena/duel_view.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Figures/retro_vehicle.h"
#include "Systems/Retro/Hands/retro_aim.h"
#include "Systems/Retro/Hands/retro_weapon_view.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Preview/retro_player.h"
#include "Systems/Retro/Rooms/retro_core.h"
#include "Systems/Retro/Rooms/retro_lab.h"
#include "Systems/Retro/Rooms/retro_shelter.h"
#include "Systems/Retro/View/retro_air.h"
#include "Systems/Retro/View/retro_barks.h"
#include "Systems/Retro/View/retro_creatures.h"
#include "Systems/Retro/View/retro_marks.h"
#include "Systems/Retro/View/retro_ordnance.h"
#include "Systems/Retro/View/retro_people.h"
#include "Systems/Retro/View/retro_rift.h"
#include "Systems/Retro/View/retro_status.h"
#include "Systems/Retro/Windows/retro_loading_screen.h"
#include "Systems/Settings/display_settings.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/mobile_input.h"

namespace {

constexpr double DEGREES = M_PI / 180;
constexpr double BASE_FOV = 72, STEEPEST = 55;
// The card of a place lies above the field's windows.
constexpr int LOADING_LAYER = 9;

struct Kick {
    std::string_view family;
    double angle;
};
constexpr Kick KICKS[] = {{"pistol", 0.022}, {"starter", 0.02}, {"automatic", 0.014}, {"longgun", 0.05},
                          {"shotgun", 0.05}, {"melee", 0},      {"unarmed", 0},       {"grenade", 0}};

double kick_of(std::string_view family) {
    const auto known = std::ranges::find(KICKS, family, &Kick::family);
    return known == std::end(KICKS) ? 0.02 : known->angle;
}

bool is_firearm(std::string_view family) {
    return retro_weapon_art::kind_of(family) == retro_weapon_art::Kind::firearm;
}

// Light from someone's lamp in one's eyes.
class Glare : public Control {
public:
    void set(double strength, Point at, double aspect) {
        _material.set("strength", strength);
        _material.set("point", at);
        _material.set("aspect", aspect);
        redraw();
    }

protected:
    void assemble() override {
        set_name("FlashlightGlare");
        fill_parent();
        set_pointer(Pointer::ignores);
    }
    void draw(Canvas& canvas) override {
        const Canvas::Scope scope(canvas);
        canvas.set_material(_material);
        canvas.rect(inside(), {});
    }

private:
    Material _material = Material("flashlight_glare");
};

}

// One colour over the whole picture.
class retro_tint : public Control {
public:
    explicit retro_tint(const Colour& colour) : _colour(colour) {}
    void set_strength(double alpha) {
        _colour.a = static_cast<float>(alpha);
        set_visible(alpha > 0);
    }

protected:
    void assemble() override {
        fill_parent();
        set_pointer(Pointer::ignores);
        set_strength(0);
    }
    void draw(Canvas& canvas) override { canvas.rect(inside(), _colour); }

private:
    Colour _colour;
};

RetroField::RetroField()
    : _creatures(std::make_unique<retro_creatures>(*this)),
      _people(std::make_unique<retro_people>(*this)),
      _rifts(std::make_unique<retro_rifts>(*this)) {
    set_name("RetroField");
    set_pointer(Pointer::takes);
}

RetroField::~RetroField() = default;

void RetroField::assemble() {
    join_group(HEARS_FIRST);
    runtime_settings::hear(this, runtime_settings::About::graphics, &RetroField::refresh_preferences);
    join_group(mobile_input::MAPS);
    fill_parent();
    _view = add<SpaceView>();
    _view->fill_parent();
    _view->set_pointer(Pointer::ignores);
    _view->set_covers_window(true);
    _view->set_visible(false);
    _camera = _view->world().add<Camera>();
    _view->set_camera(_camera);
    _torch = _camera->add<SpotLight>();
    _torch->colour = {1, 0.95f, 0.82f};
    _torch->range = 22;
    _torch->angle = 24 * DEGREES;
    _torch->energy = 0;

    ViewSurface& glass = _view->surface_above();
    _flash_tint = glass.add<retro_tint>(Colour{0.62f, 1, 0.66f, 0});
    _night_tint = glass.add<retro_tint>(Colour{0.25f, 1, 0.35f, 0});
    _weapon = glass.add<RetroWeaponView>();
    _search_ring = glass.add<retro_search_ring>(*this);
    _aim = glass.add<retro_aim>();
    // Above what dulls one's sight.
    _glare = glass.add<Layer>(2)->add<Glare>();
    _glare->set_visible(false);

    _air = add<retro_air>(*this);
    _status = add<retro_status>(*this);
    add<retro_barks>(*this, *_status);
    const Layer* under = above<Layer>();
    auto* cover = add<Layer>(std::max(LOADING_LAYER, under ? under->number() + 1 : 0));
    cover->set_name("RetroLoadingLayer");
    cover->set_pointer(Pointer::ignores);
    _card = cover->add<RetroLoadingScreen>();

    refresh_preferences();
    WindowSurface::current()->window_resized.connect(this, &RetroField::refresh_preferences);
    if (canvas && covers(canvas->map_id, canvas->room))
        _open_card();
    set_updating(true);
}

void RetroField::refresh_preferences() {
    constexpr double USUAL_SHAKE = 0.35;
    _shake = runtime_settings::setting("camera_shake").real(USUAL_SHAKE) / USUAL_SHAKE;
    const double pixels = WindowSurface::current()->window().pixels().y;
    _view->set_coarseness(static_cast<int>(std::max(1L, std::lround(pixels / runtime_settings::render_lines()))));
}

void RetroField::visibility_changed() {
    _look_fingers.clear();
    _move_fingers.clear();
    _drags_mouse = _right_button = false;
}

// The frame ----------------------------------------------------------------------------------------------------------

// A duel brings a field of its own, and this one rests behind it.
bool RetroField::_other_view_plays() const {
    for (const Node* duel : tree().group(duel_view::GROUP))
        if (!within(duel))
            return true;
    return false;
}

void RetroField::update(double seconds) {
    if (!canvas || !visible_in_tree())
        return;
    _view->set_still(_building || _other_view_plays());
    if (!_building && _place_key != _wanted_place())
        run(&RetroField::_build_place, this);
    if (_place && !_building)
        _show_place(seconds);
}

void RetroField::_show_place(double seconds) {
    _update_glare(seconds);
    if ((_until_bags -= seconds) <= 0) {
        _until_bags = 0.25;
        const auto* social = tree().first<social_service>(social_service::GROUP);
        _creatures->show_bags(social ? social->snapshot()["ground_bags"] : Value());
    }
    _move_eye(seconds);
    _update_aim(seconds);
    _feed_weapon();
    _creatures->update(seconds);
    _people->update(_air->light());
    if (_parked) {
        _parked->set_visible(_seat().empty());
        if (_transport().is_record())
            _parked->repaint(_transport()["paint"].text());
    }
    _rifts->update(seconds);
    _air->follow(seconds);
}

const Value& RetroField::_transport() const {
    return canvas->profile()["equipment"]["transport"];
}

// The seat of the vehicle that he rides; empty on foot.
std::string RetroField::_seat() const {
    const bool rides = canvas->profile()["travel"]["cordon"]["riding"].boolean();
    return rides && _transport().is_record() ? transport_model::seat(_transport()["definition_id"].text())
                                             : std::string();
}

void RetroField::_update_glare(double seconds) {
    const retro_people::Glare glare = _people->glare();
    _dazzle = toward(_dazzle, std::min(glare.strength, 1.0), 3 * seconds);
    _glare->set_visible(_dazzle > 0.01);
    const Size picture = _view->picture_size();
    if (_glare->visible())
        static_cast<Glare*>(_glare)->set(_dazzle, glare.at, picture.x / std::max(1.0, picture.y));
}

// The weapon ---------------------------------------------------------------------------------------------------------

void RetroField::_feed_weapon() {
    const Value& weapon = canvas->weapon;
    const std::string family = weapon["family"].text("melee"), seat = _seat();
    const Value rules = seat.empty() ? Value() : transport_model::rules(canvas->profile());
    _weapon->player = {.riding_sheet = seat,
                       .steering_ratio = drive.steering / std::max(1.0, rules["max_steer_deg"].real(32)),
                       .speed_ratio = _speed_ratio,
                       .scoped = _aim->scoped(),
                       .aim_blend = _aim_blend,
                       .bob = _bob * TAU,
                       .reloading = canvas->reloading ? 2 * (1 - canvas->reload_fraction) : 0,
                       .drawing = drawing};
    // The rod is held by its own layer.
    _weapon->set_visible(!(fishing && fishing->out));
    _weapon->set_weapon(weapon["item_id"].text("unarmed"), family, weapon["interval"].real(0.6));
    _weapon->set_jacket(canvas->profile()["equipment"]["chest"]["definition_id"].view());
    if (canvas->shot_age < std::exchange(_shot_age, canvas->shot_age))
        _fire(family);
}

void RetroField::_fire(std::string_view family) {
    _weapon->on_fired();
    _aim->on_shot(is_firearm(family));
    const double kick = kick_of(family) * (_aim_blend > 0.5 ? 0.45 : 1);
    Random chance = Random::free();
    _recoil += {kick * 0.35 * chance.real(-1, 1), kick};
    if (family == "melee") {
        const Value& weapon = canvas->weapon;
        run(&RetroField::_mark_swing, this,
            combat_presentation::melee_view(weapon["item_id"].view())["style"].text("blunt"),
            std::min(0.22, 0.3 * weapon["interval"].real(0.6)));
    }
}

// A blade that meets nobody leaves its mark on the wall.
Task<> RetroField::_mark_swing(std::string style, double delay) {
    co_await seconds(delay);
    if (active() && _marks && !_creature_before_eyes() &&
        _marks->swing(_camera->world_place(), _camera->forward(), style) && game_audio::current())
        game_audio::current()->play("melee_0", -14);
}

bool RetroField::_creature_before_eyes() const {
    const Point3 eye = _camera->world_place(), ahead = _camera->forward();
    return std::ranges::any_of(canvas->enemy_rows, [&](const auto& one) {
        const Point3 way = raised(one.second.point * _place->mpp, eye.y) - eye;
        return canvas->body_health(one.second.body) > 0 && way.length() < 3 &&
               way.direction().dot(ahead) > std::cos(0.5);
    });
}

void RetroField::_update_aim(double seconds) {
    const Value& weapon = canvas->weapon;
    const bool firearm = is_firearm(weapon["family"].text("melee")), shown = crosshair_shown();
    _aim->reticle = firearm ? retro_aim::reticle_for(weapon["item_id"].view()) : std::string();
    const bool aims = aiming && firearm && !canvas->reloading && drawing <= 0 && shown;
    _aim_blend = toward(_aim_blend, aims ? 1 : 0, seconds / 0.12);
    const double fov = mix(BASE_FOV, retro_aim::aimed_fov(BASE_FOV, _aim->reticle), smoothstep(0, 1, _aim_blend));
    _camera->angle = fov * DEGREES;
    _aim->aim_blend = _aim_blend;
    _aim->crosshair_visible = shown;
    _aim->hit_flash = _hit_flash;
    _aim->threat = _ordnance ? _ordnance->threat() : 0;
    _aim->moving = _speed_ratio;
    // Through a scope the sky's pixels would be blocks.
    if (_place->environment->sky)
        _place->environment->sky.set("soft", _aim->scoped() ? 1 : 0);
    _place->environment->lively_sky = _aim->scoped() || _air->charged();
}

void RetroField::confirm_hit() {
    _hit_flash = 0.22;
    _weapon->on_impact();
}

void RetroField::concuss(double seconds) {
    _aim->concuss(seconds);
    _tremor = 1;
}

void RetroField::throw_released(const Value& preview) {
    const Point3 hand = muzzle_point();
    _weapon->on_thrown();
    if (_ordnance)
        _ordnance->start_local_throw(preview, hand, canvas->weapon["item_id"].text("rgd"));
}

Point3 RetroField::muzzle_point() const {
    const Size picture = _view->picture_size();
    const Point seen = _weapon->muzzle_screen();
    const Camera::Ray ray = _camera->ray(seen == Point() ? Point{picture.x * 0.5, picture.y * 0.53} : seen, picture);
    // So far ahead, not so far away.
    return ray.from + ray.way * (0.6 / std::max(0.1, ray.way.dot(_camera->forward())));
}

Point3 RetroField::aim_point(Point ground) const {
    const Point3 eye = _camera->world_place(), ahead = _camera->forward();
    const Point target = ground * (_place ? _place->mpp : geometry::METERS_PER_PIXEL), way = target - eye.ground();
    const double level = std::max(0.05, ahead.ground().length()), reach = way.length(), slope = ahead.y / level;
    if (slope < 0 && eye.y / -slope < reach)
        return raised(eye.ground() + way.direction() * (eye.y / -slope), 0.02);
    return raised(target, std::clamp(eye.y + slope * reach, 0.05, 400.0));
}

// Looking ------------------------------------------------------------------------------------------------------------

Point RetroField::forward2d() const {
    return {-std::sin(yaw), -std::cos(yaw)};
}

Point RetroField::world_move(Point stick) const {
    const Point forward = forward2d();
    return Point{-forward.y, forward.x} * stick.x - forward * stick.y;
}

void RetroField::look(Point way, bool by_touch) {
    if (!active())
        return;
    const double speed = (by_touch ? RetroPlayer::TOUCH_SENSITIVITY : RetroPlayer::MOUSE_SENSITIVITY) *
                         _aim->look_sensitivity * _camera->angle / (BASE_FOV * DEGREES) * (_aim->concussed() ? 0.5 : 1);
    yaw -= way.x * speed;
    pitch = std::clamp(pitch - way.y * speed, -STEEPEST * DEGREES, STEEPEST * DEGREES);
}

void RetroField::ease_yaw(double difference) {
    _yaw_left = wrapped(_yaw_left + difference);
}

void RetroField::set_hears_input(bool hears) {
    _hears_input = hears;
}

bool RetroField::press(const Touch& touch) {
    if (!active() || !_hears_input)
        return false;
    if (touch.is_mouse()) {
        if (touch.button != LEFT_BUTTON || WindowSurface::current()->window().has_captured_mouse())
            return false;
        return _drags_mouse = true;
    }
    if (touch.place.x >= size().x * MOVE_SHARE) {
        _look_fingers.push_back(touch.finger);
        return true;
    }
    const Point place = to_window()(touch.place);
    _move_fingers.push_back({touch.finger, place});
    // Whoever takes the finger over does so once the press is done.
    defer([this, finger = touch.finger, place] { move_touch.emit(finger, place); });
    return true;
}

void RetroField::drag(const Touch& touch) {
    for (Finger& finger : _move_fingers)
        if (finger.finger == touch.finger)
            finger.place = to_window()(touch.place);
    if (std::ranges::find(_look_fingers, touch.finger) != _look_fingers.end())
        look(touch.way);
}

// The mouse looks around wherever it is.
bool RetroField::hear_first(const Event& event) {
    if (event.kind == Event::Kind::focus_lost)
        _right_button = false;
    if (event.finger != MOUSE)
        return false;
    if (event.kind == Event::Kind::press || event.kind == Event::Kind::release) {
        if (event.button == RIGHT_BUTTON)
            _right_button = event.kind == Event::Kind::press && active() && _hears_input;
    } else if (event.kind == Event::Kind::move && _hears_input && visible_in_tree() &&
               (_right_button || _drags_mouse || WindowSurface::current()->window().has_captured_mouse())) {
        look(event.way, false);
    }
    return false;
}

void RetroField::_forget_finger(int finger) {
    if (finger == MOUSE)
        _drags_mouse = false;
    std::erase(_look_fingers, finger);
    forget_move_finger(finger);
}

std::optional<RetroField::Finger> RetroField::waiting_move_finger() const {
    return _move_fingers.empty() ? std::nullopt : std::optional(_move_fingers.front());
}

void RetroField::forget_move_finger(int finger) {
    std::erase_if(_move_fingers, [finger](const Finger& one) { return one.finger == finger; });
}

// What it tells ------------------------------------------------------------------------------------------------------

bool RetroField::active() const {
    return _view && _view->visible() && _place && !_building;
}

Picture RetroField::snapshot() {
    if (!active())
        return {};
    _view->set_still(true);
    return _view->snapshot();
}

bool RetroField::crosshair_shown() const {
    return active() && _hears_input && _seat().empty() && !geometry::searching(canvas->encounter);
}

// Rooms of one's own come with furniture to aim at.
bool RetroField::shelter_active() const {
    return active() && _place->shelter;
}

Value RetroField::shelter_object(const Value& profile) {
    const std::string slot = _place->shelter->target(_camera->world_place(), _camera->forward());
    if (slot.empty()) {
        _place->shelter->set_aim({});
        return Value::record();
    }
    const Value offer = shelter_model::offer(profile, slot);
    _place->shelter->set_aim(slot, offer["item"]["definition_id"].text());
    const bool door = slot == "door";
    return Value::record({{"id", door ? "shelter_door" : "slot_" + slot},
                          {"kind", door ? "shelter_door" : "shelter_slot"},
                          {"slot", slot},
                          {"name", offer["name"]},
                          {"point", shelter_model::slot(slot)["point"]}});
}

Value RetroField::rift_object() const {
    return _rifts->object();
}

void RetroField::open_rift(std::string_view kind, Point at) {
    if (_place)
        _place->add<RetroRift>(std::string(kind), raised(at * _place->mpp));
}

void RetroField::highlight(const Value& object) {
    if (!_place)
        return;
    const Value& point = object["point"];
    const std::string key = object.is_null() ? ""
                                             : object["id"].text() + "/" + std::to_string(point[0].real()) + "," +
                                                   std::to_string(point[1].real());
    if (key == _highlighted && (key.empty() || _highlight.get()))
        return;
    _highlighted = key;
    if (Node* old = _highlight.get())
        old->free_later();
    _highlight = nullptr;
    if (point.size() != 2)
        return;
    const bool low = object["kind"].view() == "corpse" || object.has("forage");
    auto* glow = _place->add<PointLight>(raised(to_point(point) * _place->mpp, low ? 0.35 : 0.95));
    glow->set_name("LootGlow");
    glow->colour = {1, 0.86f, 0.55f};
    glow->range = 1.9;
    glow->fading = 1.4;
    const auto breathe = [glow](double energy) { glow->energy = energy; };
    glow->tween()
        .slide(0.6, 1.4, 0.8, breathe, Curve::sine_in_out)
        .slide(1.4, 0.6, 0.8, breathe, Curve::sine_in_out)
        .loop();
    _highlight = glow;
}

// For its own pieces -------------------------------------------------------------------------------------------------

const RetroActor* RetroField::enemy_actor(std::string_view id) const {
    return _creatures->enemy(id);
}

const RetroActor* RetroField::person_actor(uint64_t model) const {
    return _people->person(model);
}

void RetroField::for_figures(const std::function<void(RetroActor&)>& function) const {
    _creatures->for_enemies(function);
    _people->for_all(function);
    if (_parked)
        function(*_parked);
}

Control& RetroField::bubbles() const {
    return *_status;
}

void RetroField::add_threat(Point source) {
    _status->add_threat(source);
}

void RetroField::show_core(bool alive, bool bursts) {
    if (!_place)
        return;
    if (auto* core = _place->child<retro_core>("VizoDove"))
        core->set_alive(alive, bursts);
    else if (retro_lab::applies(_place->map_id, _place->room_id))
        retro_lab::set_power(retro_lab::powered_parts(*_place), alive);
}

void RetroField::light_hands(const Colour& tint) {
    _weapon->set_tint(tint);
}

void RetroField::light_torch(double energy, const Value& lamp) {
    _torch->energy = energy;
    _torch->range = lamp["range_m"].real(22);
    // The usual flashlight's cone looks widest at 24 degrees; a lamp without a reflector shines all around.
    _torch->angle = std::min(PI, lamp["cone_degrees"].real(55) / 55 * 24 * DEGREES);
}

void RetroField::tint_night_vision(bool on) {
    _night_tint->set_strength(on ? 0.32 : 0);
}

void RetroField::tint_flash(double strength) {
    _flash_tint->set_strength(strength);
}
