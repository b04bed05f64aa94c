// retro_air.h
// Light and weather of the field view: by the world's clock it lights the place and everybody in it, lets rain and snow
// fall, and strikes with lightning when new anomalies open.
#pragma once
#include <optional>

#include "Platform/Scene/node.h"
#include "Systems/Retro/Place/retro_skies.h"

class Player;
class RetroField;
class RetroPrecipitation;

class retro_air : public Node {
public:
    explicit retro_air(RetroField& field) : _field(field) {}

    // Every frame, while there is a place.
    void follow(double seconds);
    // The next frame lights a new place at once.
    void forget_place() { _until_profile = 0; }

    // How bright flat things are, and how bright a figure is that a torch shines on: both 0 to 1.
    double light() const { return _light; }
    static double actor_light(double scene, double beam);
    // Lightning strikes.
    bool charged() const { return _charged; }

protected:
    void assemble() override;
    void visibility_changed() override;

private:
    // The place as the profile has it by now: quests, forage and relay, hour, weather and lamps.
    void _follow_profile();
    WeatherState _weather() const;
    void _rain(const WeatherState& weather);
    void _discharge();
    void _tint_figures() const;

    RetroField& _field;
    RetroPrecipitation* _falling = nullptr;
    Player *_rain_sound = nullptr, *_charge_sound = nullptr, *_strike_sound = nullptr;
    double _until_profile = 0;
    double _light = 1, _blue = 1;
    bool _torch = false;
    // How bright the player has set his goggles.
    double _goggles = 1;

    std::optional<int64_t> _wave;
    std::optional<int> _struck;
    bool _charged = false;
};
