/*
 * Builds the core from its models, light, particles and hum, and takes it through three states:
 * alive, bursting and broken. set_alive may be told the same thing in every frame and acts only on
 * a change. A burst is a countdown run by update; until it ends _alive stays true, and then _burst
 * itself makes the core broken. What differs between alive and broken is set in _show_state, while
 * update only moves and flickers what is there.
 */
#include "Systems/Retro/Rooms/retro_core.h"

#include <algorithm>
#include <cmath>

#include "Platform/Sound/placed_player.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Rooms/retro_lab.h"

namespace {

constexpr double BURST_SECONDS = 1.6;
// Radians a second.
constexpr double TURN = 0.07, HEART_TURN = -0.028;

}

retro_core::retro_core(Point3 at) : Thing(at) {
    set_name("VizoDove");
}

// Null when the model has no mesh, which is why the parts are tested before each later use.
Model* retro_core::_add_part(const char* name, const Finish& finish, double height) {
    const Mesh mesh = RetroAssets::model(name);
    if (mesh.empty())
        return nullptr;
    Model* part = add<Model>(mesh, Point3{0, height, 0});
    part->set_name(name);
    part->finish = finish;
    return part;
}

void retro_core::assemble() {
    const std::string path = RetroAssets::model_picture_path("uley_core");
    Finish solid = RetroAssets::cutout(path, {0.2f, 0.2f, 0.2f}).copy();
    Finish ash = solid.copy();
    // Its own light stands close before it.
    solid.set_tint({0.42f, 0.42f, 0.45f});
    ash.set_tint({1.7f, 1.55f, 1.5f});
    _beating = Finish({.lit = false, .shader = "retro_core_heart"});
    if (const Picture tiles = RetroAssets::texture(path))
        _beating.set("tiles", tiles);
    // A copy, so the wound keeps its 0.3 while the burst drives the heart's power up to 8.
    Finish smouldering = _beating.copy();
    smouldering.set("power", 0.3);
    _heart = _add_part("uley_core_heart", _beating, CENTRE);
    _shell = _add_part("uley_core_shell", solid, CENTRE);
    _cradle = _add_part("uley_core_cradle", solid, 0);
    _broken = _add_part("uley_core_broken", ash, 0);
    _wound = _add_part("uley_core_wound", smouldering, 0);

    _light = add<PointLight>();
    _light->colour = {1, 0.24f, 0.12f};
    Finish halo({.tint = {1, 0.3f, 0.16f},
                 .cover = Cover::added,
                 .lit = false,
                 .fogged = false,
                 .priority = -30,
                 .shader = "retro_core_glow"});
    _glow = add<Model>(shapes::quad({30, 30}).with(halo), Point3{0, CENTRE, 0});
    _sparks = add<Particles>(ParticleLook{.count = 40,
                                          .life = 2.6,
                                          .room = {10, 10, 10},
                                          .is_round = true,
                                          .spread = 28 * M_PI / 180,
                                          .slowest = 0.5,
                                          .fastest = 2.6,
                                          .pull = {0, -1.2, 0},
                                          .size = {0.09, 0.09},
                                          .colour = {1, 0.45f, 0.2f}},
                             Point3{0, 3.2, 0});
    _hum = add<PlacedPlayer>(Sound::load(RetroAssets::sound("amb_industrial.ogg")), "SFX", Point3{0, CENTRE, 0});
    _hum->unit = 14;
    _hum->range = 70;
    _hum->set_level(-4);
    _hum->set_pitch(0.55);
    _hum->set_loops(true);
    set_updating(true);
    // Comes last because _show_state uses the light, the sparks and the hum without testing them.
    // For the same reason set_alive can change the state only after this.
    _show_state();
}

void retro_core::set_alive(bool alive, bool bursts) {
    // While it bursts, being told again that it is dead changes nothing, but being told that it
    // lives breaks the burst off.
    if (bursting() ? !alive : alive == _alive)
        return;
    if (!alive && bursts) {
        _burst_left = BURST_SECONDS;
        // The bang frees itself when it has played. No member holds it, so it sounds on even if
        // the core comes back during the burst.
        auto* bang = add<Player>(Sound::load(RetroAssets::sound("explosion102_0.ogg")), "SFX");
        bang->set_level(2);
        bang->set_pitch(0.55);
        bang->finished.connect(bang, [bang] { bang->free_later(); });
        bang->play();
        return;
    }
    // Coming back in the middle of a burst would otherwise leave the parts swollen and the
    // countdown running.
    _end_burst();
    _alive = alive;
    _show_state();
}

void retro_core::_end_burst() {
    _burst_left = 0;
    for (Model* part : {_heart, _shell, _glow})
        if (part)
            part->scale = {1, 1, 1};
}

void retro_core::_show_state() {
    const auto show = [](std::initializer_list<Model*> parts, bool shown) {
        for (Model* part : parts)
            if (part)
                part->set_visible(shown);
    };
    show({_heart, _shell, _cradle, _glow}, _alive);
    show({_broken, _wound}, !_alive);
    _sparks->flowing = !_alive;
    // A burst leaves the power raised, so it goes back to 1 here for the next life.
    _beating.set("power", 1);
    _light->place = {0, _alive ? CENTRE : 5.0, 9};
    _light->range = _alive ? 52 : 30;
    if (!_alive)
        _hum->stop();
    else if (!_hum->playing())
        _hum->play();
    retro_lab::set_power(owned_parts, _alive);
}

void retro_core::_turn_shell(double angle) {
    // About an axis that leans a little.
    _turned += angle;
    // Both leans follow from the whole angle, so it is summed up in _turned instead of being added
    // to the part as with the heart.
    if (_shell)
        _shell->turn = {0.12 * std::sin(_turned), _turned, 0.12 * std::cos(_turned)};
}

void retro_core::update(double seconds) {
    _clock += seconds;
    if (bursting())
        return _burst(seconds);
    if (!_alive) {
        // Two sines of different speed make the flicker uneven; the energy stays between 2.3 and
        // 4.5.
        _light->energy = 3.4 + 1.1 * std::sin(0.7 * _clock) * std::sin(2.3 * _clock);
        return;
    }
    _turn_shell(TURN * seconds);
    if (_heart)
        _heart->turn.y += HEART_TURN * seconds;
    _light->energy = 6.5 + 1.6 * std::sin(1.1 * _clock);
}

void retro_core::_burst(double seconds) {
    _burst_left = std::max(_burst_left - seconds, 0.0);
    // Runs from 0 to 1. With 0.8 seconds left it is 0.5 and its square 0.25: power 2.75, light 24,
    // and the shell an eighth larger.
    const double share = 1 - _burst_left / BURST_SECONDS, square = share * share;
    const auto grow = [](Model* part, double scale) {
        if (part)
            part->scale = {scale, scale, scale};
    };
    _beating.set("power", 1 + 7 * square);
    grow(_heart, 1 + 0.16 * share + 0.012 * std::sin(60 * _clock));
    grow(_shell, 1 + 0.5 * square);
    grow(_glow, 1 + 1.1 * share);
    _turn_shell((TURN + 2.5 * share) * seconds);
    _light->energy = 7 + 34 * share;
    if (_burst_left > 0)
        return;
    _end_burst();
    _alive = false;
    // The last blast stays until the next burst replaces it.
    if (_blast)
        _blast->free_later();
    _blast = add<Particles>(ParticleLook{.count = 90,
                                         .life = 2.2,
                                         .room = {8, 8, 8},
                                         .is_round = true,
                                         .spread = M_PI,
                                         .slowest = 9,
                                         .fastest = 26,
                                         .pull = {0, -9, 0},
                                         .size = {0.32, 0.32},
                                         .colour = {1, 0.72f, 0.45f},
                                         .once = true},
                            Point3{0, CENTRE, 0});
    _show_state();
}
