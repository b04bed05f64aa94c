// loop_layer.h
// One continuous sound at a time on one bus: a piece of music, the wind, an engine. A new one fades in while the old
// one fades out, and goes on where it was left.
#pragma once
#include <array>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "Platform/Core/random.h"
#include "Platform/Scene/tween.h"
#include "Platform/Sound/player.h"

class loop_layer : public Node {
public:
    // In decibels.
    static constexpr double SILENT = -80;
    static constexpr double FADE = 1.8;

    explicit loop_layer(std::string bus);

    // These run on while they aren't heard, like a radio.
    std::set<std::string, std::less<>> wall_clock_keys;
    // These play once, rest for a minute or two, and begin again.
    std::set<std::string, std::less<>> intermittent_keys;

    const std::string& key() const { return _key; }
    // The one that plays the key; the other one may still fade out.
    Player& active() const { return *_players[_active]; }
    const std::array<Player*, 2>& players() const { return _players; }

    // An empty key, or one without a sound, is silence.
    void select(std::string_view next, const Sound& sound, double level, double seconds = FADE);
    // Silent at once. What was left somewhere is still found there.
    void clear();
    // Stands still where it is.
    void suspend(bool suspended);

protected:
    void update(double seconds) override;

private:
    struct Place {
        double position;
        // Of the wall clock.
        double at;
    };
    Player& _other() const { return *_players[1 - _active]; }
    double _start_of(const std::string& key) const;
    void _finished(size_t player);

    std::array<Player*, 2> _players = {};
    size_t _active = 0;
    std::string _key;
    double _level = SILENT;
    std::map<std::string, Place, std::less<>> _places;
    // Seconds that are left of them.
    std::map<std::string, double, std::less<>> _rests;
    Tween _fade;
    bool _suspended = false;
    Random _random = Random::free();
};
