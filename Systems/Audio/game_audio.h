// game_audio.h
// The root node `GameAudio`, which all parts of the game ask for sounds. It keeps the volumes; nothing sounds yet.
#pragma once
#include <array>
#include <string>
#include <string_view>

#include "Platform/Scene/node.h"

class game_audio : public Node {
public:
    struct Bus {
        const char* name;
        double volume;
    };
    // In the order of the player's sliders; volumes go from 0 to 100.
    static constexpr std::array<Bus, 5> VOLUME_DEFAULTS = {
        {{"Music", 55}, {"SFX", 80}, {"Shots", 100}, {"Ambience", 60}, {"Interface", 40}}};
    // In place of a level: the sound's own.
    static constexpr double USUAL = 100;

    game_audio();
    // The one that stands, or null.
    static game_audio* current();

    // A sound by its key, with its level in decibels.
    void play(std::string_view /*key*/, double /*volume*/ = USUAL, double /*pitch*/ = 1,
              std::string_view /*bus*/ = "SFX") {}
    // What has changed since the last profile is heard.
    void observe(const Value& /*profile*/) {}
    // Forgets what it heard of; with a profile it begins anew there.
    void reset(const Value& /*profile*/ = {}) {}

    // 0 for a bus that there isn't.
    double volume(std::string_view bus) const;
    void set_volume(std::string_view bus, double value, bool persist = true);
    Signal<std::string, double> volume_changed;
    bool music_muted() const { return volume("Music") <= 0; }
    void toggle_music();

protected:
    void enter() override;

private:
    std::array<double, VOLUME_DEFAULTS.size()> _volumes;
};
