/*
 * Keeps light, weather, storm and the tint of figures in step with the world's clock and the
 * player's profile. assemble() makes the sounds and the precipitation that the rest relies on, so
 * it has to run before follow(). follow() works at two speeds: every quarter of a second it reads
 * the profile and sets the place's lighting, and in every frame it handles discharges and tints
 * the figures. The slow part leaves _light, _blue and _torch behind, from which the fast part
 * works out each figure's colour.
 */
#include "Systems/Retro/View/retro_air.h"

#include "Data/Models/anomaly_model.h"
#include "Data/Models/points.h"
#include "Data/Models/radio_model.h"
#include "Data/Models/vision_model.h"
#include "Data/Models/world_clock.h"
#include "Platform/Core/number.h"
#include "Platform/Scene/tree.h"
#include "Platform/Sound/player.h"
#include "Platform/Space/space_view.h"
#include "Platform/Space/sprite.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/visibility.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_lighting.h"
#include "Systems/Retro/Place/retro_outdoors.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Place/retro_precipitation.h"
#include "Systems/Retro/Place/retro_scatter.h"
#include "Systems/Retro/Place/retro_skies.h"
#include "Systems/Retro/Place/retro_utilities.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/Retro/View/retro_quest_marks.h"
#include "Systems/Settings/runtime_settings.h"

namespace {

constexpr double PAUSE = 0.25;
// No figure is darker than that, and one in the beam of a torch as bright as that.
constexpr double ACTOR_NIGHT = 0.3, ACTOR_BEAM = 0.7, ACTOR_MIDDLE = 0.9;
// In the dark, and where it is light anyway.
constexpr double TORCH_ENERGY = 3, TORCH_BY_DAY = 0.4;
// Seconds of a wave in which its sound may still begin, and in which the player is told.
constexpr double DISCHARGE_SOUND = 42, NOTE = 8;
constexpr std::string_view NEWS = "Разряд Полыни: новые осколки упали на Землю. Ищите аномалии!";

float part(double share) {
    return static_cast<float>(share);
}

}

void retro_air::assemble() {
    const auto read = [this] { _goggles = runtime_settings::setting("nvg_brightness").real(1); };
    read();
    // The goggles' brightness is read once at the start and again when the graphics settings
    // change, so _follow_profile() needn't look it up.
    runtime_settings::hear(this, runtime_settings::About::graphics, [read](retro_air*) { read(); });
    const auto player = [this](std::string_view file) {
        return add<Player>(Sound::load(RetroAssets::sound(file)), "Ambience");
    };
    _rain_sound = player("amb_rain.ogg");
    _rain_sound->set_loops(true);
    _charge_sound = player("vovoz_discharge.ogg");
    // Its sound is chosen anew for each strike in _discharge().
    _strike_sound = player({});
    _strike_sound->set_level(-3);
    _falling = _field.space().world().add<RetroPrecipitation>(_field.space().camera());
}

void retro_air::visibility_changed() {
    // This may be called before assemble() has made the sound. Nothing starts it again here:
    // _rain() does that at its next look.
    if (!visible_in_tree() && _rain_sound)
        _rain_sound->stop();
}

// With a scene of 0.1 and a beam of 0.5, lit is 0.3 and the result halfway to 0.7, so 0.5. With a
// scene of 0.9 the beam changes nothing, as it never darkens.
double retro_air::actor_light(double scene, double beam) {
    const double lit = std::max(scene, ACTOR_NIGHT);
    return mix(lit, std::max(lit, ACTOR_BEAM), std::clamp(beam, 0.0, 1.0));
}

void retro_air::follow(double seconds) {
    // forget_place() sets the counter to 0, so the next frame gets here at once. This goes before
    // _tint_figures(), which would otherwise use the old place's light.
    if ((_until_profile -= seconds) <= 0) {
        _until_profile = PAUSE;
        _follow_profile();
    }
    _discharge();
    _tint_figures();
}

// Four times a second ------------------------------------------------------------------------------------------------

WeatherState retro_air::_weather() const {
    const RetroPlace& place = *_field.place();
    const double now = _field.canvas->world_time;
    // Indoors the weather has its hour and nothing else.
    if (!place.outdoor)
        return {.now = now};
    WeatherState weather = RetroWeather::state(now, place.map_id);
    weather.now = now;
    weather.region = RetroWeather::sector(place.map_id);
    // What the weather was one period earlier.
    weather.before = RetroWeather::state(now - RetroWeather::PERIOD, place.map_id).kind;
    return weather;
}

void retro_air::_follow_profile() {
    RetroPlace& place = *_field.place();
    const Value& profile = _field.canvas->profile();
    place.utilities->set_relay_state(radio_model::repaired_in(profile, place.map_id));
    place.quest_marks->update(profile);
    place.quest_marks->see_from(place.m(to_value(_field.canvas->point)));
    place.scatter->update_forage(profile);

    WeatherState weather = _weather();
    const bool sees_at_night = vision_model::active(profile, "nvg");
    _torch = vision_model::active(profile, "flashlight");
    weather.vision = sees_at_night ? _goggles : 0;
    // Windows and lamps wait for the dawn that the sky shows.
    const double now = _field.canvas->world_time;
    double darkness = std::max(world_clock::darkness(now), RetroSkies::night(now)) * (sees_at_night ? 0.35 : 1);
    // No night falls in an anomaly, only dusk: who holds a detector there has no hand for a lamp.
    if (anomaly_model::inside(profile)) {
        // Without an hour in the weather, and with darkness held to 0.52 at most. Night goggles
        // may already have brought it below that.
        weather.now.reset();
        darkness = std::min(darkness, 0.52);
    }
    place.lighting->set(darkness, weather);
    // Read after set(), so that it belongs to the new darkness.
    _light = place.lighting->sprite_light;
    const double night = place.palette.night_blue;
    // Figures take three quarters of the night's blue, and hands five sixths of that. A night_blue
    // of 1.4 gives 1.3 for figures and 1.25 for hands.
    _blue = 1 + (night - 1) * 0.75;
    _rain(weather);

    const Colour shade = place.lighting->sky_tint * Colour{part(_light), part(_light), part(_light * night)};
    tree().for_group<Sprite>("retro_dimmed", [&](Sprite& sprite) { sprite.tint = place.palette.sprite * shade; });
    place.scatter->dim_heaps(shade);

    // What one holds is never quite dark.
    const double held = std::max(_light, _torch ? 0.8 : 0.4);
    const Colour room = place.lighting->figure_tint(_field.space().camera()->world_place().ground());
    _field.light_hands(place.lighting->sky_tint * room *
                       Colour{part(held), part(held), part(held * (1 + (_blue - 1) * 5 / 6))});
    // No figure in a room is tinted darker than 0.65.
    const double lit =
        place.outdoor ? smoothstep(0.4, 0.9, _light) : smoothstep(0.65, 1, std::max({room.r, room.g, room.b}));
    _field.light_torch(_torch ? mix(TORCH_ENERGY, TORCH_BY_DAY, lit) : 0, vision_model::spec(profile, "flashlight"));
    _field.tint_night_vision(sees_at_night);
}

void retro_air::_rain(const WeatherState& weather) {
    _falling->set(weather, _light);
    const bool heard = weather.kind == "rain" && weather.strength > 0.3 && visible_in_tree();
    _rain_sound->set_level(mix(-30, -17, weather.strength));
    if (!heard)
        _rain_sound->stop();
    else if (!_rain_sound->playing())
        _rain_sound->play();
}

// Discharges ---------------------------------------------------------------------------------------------------------

void retro_air::_discharge() {
    const DischargeState charge = RetroSkies::discharge(_field.canvas->world_time);
    // True once per wave. Forgetting the last strike lets the new wave's first one sound even if
    // it has the same mark.
    if (charge.strength > 0 && _wave != charge.wave) {
        _wave = charge.wave;
        _struck.reset();
        // In step with all others, whenever one comes.
        if (charge.t < DISCHARGE_SOUND && _charge_sound->sound())
            _charge_sound->play(charge.t);
        if (charge.t < NOTE)
            _field.noted.emit(std::string(NEWS), 6, false);
    }
    // One more pass is made after a discharge ends, while _charged is still set. It hands the
    // outdoors the ended state and takes the flash back to 0.
    if (charge.strength <= 0 && !_charged)
        return;
    _charged = charge.strength > 0;
    // A strike may last several frames, but sounds once.
    if (_charged && charge.strike && _struck != charge.strike->at) {
        _struck = charge.strike->at;
        _strike_sound->set_sound(
            Sound::load(RetroAssets::sound("vovoz_strike_" + std::to_string(charge.strike->sound + 1) + ".ogg")));
        _strike_sound->play();
    }
    _field.place()->outdoors->set_discharge(charge);
    _field.tint_flash(_charged ? charge.flash * (_field.place()->outdoor ? 0.55 : 0.22) : 0);
}

// Figures ------------------------------------------------------------------------------------------------------------

void retro_air::_tint_figures() const {
    const Camera* camera = _field.space().camera();
    const Point3 eye = camera->world_place(), ahead = camera->forward();
    const SpotLight& torch = _field.torch();
    const auto tint = [&](RetroActor& figure) {
        const Point3 way = figure.place + Point3{0, ACTOR_MIDDLE, 0} - eye;
        const double away = way.length();
        double beam = 0;
        // Inside the torch's cone when the angle to the view is no wider than its own, which a
        // larger cosine means. The 0.01 keeps out a figure at the eye, where there is no direction
        // to compare.
        if (_torch && away > 0.01 && away < torch.range && way.direction().dot(ahead) >= std::cos(torch.angle))
            beam = 1 - away / torch.range;
        const double lit = actor_light(_light, beam);
        const Colour room = _field.place()->lighting->figure_tint(figure.place.ground());
        figure.tint = room * Colour{part(lit), part(lit), part(lit * _blue)};
    };
    _field.for_figures(tint);
    // And whoever lives there. Camps have the light of their fire.
    tree().for_group<RetroActor>("retro_people", [&](RetroActor& figure) {
        if (!figure.puppet)
            tint(figure);
    });
}
