// game_audio.h
// The root node `GameAudio`, which all parts of the game ask for sounds, by keys of `Data/Audio/manifest.json`. A key
// without a sound is silent.
#pragma once
#include <array>
#include <string>
#include <string_view>

#include "Platform/Core/plane.h"
#include "Platform/Core/random.h"
#include "Platform/Sound/player.h"
#include "Systems/Audio/profile_sounds.h"

class loop_layer;
class ringing_ears;
class soundscape;

class game_audio : public Node {
public:
    struct Volume {
        const char* name;
        double volume;
        // On the settings' page.
        const char* caption;
    };
    // In the order of the player's sliders; volumes go from 0 to 100.
    static constexpr std::array<Volume, 5> VOLUME_DEFAULTS = {
        {{"Music", 55, "Музыка"},
         {"SFX", 80, "Звуки действий"},
         {"Shots", 100, "Громкость выстрелов"},
         {"Ambience", 60, "Окружение"},
         {"Interface", 40, "Звуки интерфейса (кнопки, «Duvivuv»)"}}};
    // In place of a level: the sound's own.
    static constexpr double USUAL = 100;

    game_audio();
    // The one that stands, or null.
    static game_audio* current();

    // --- One sound. Levels are decibels, the pitch is a factor.
    void play(std::string_view key, double level = USUAL, double pitch = 1, std::string_view bus = "SFX");
    // For players of one's own; empty when the key has none.
    Sound stream(std::string_view key) const;
    Signal<std::string> sound_played;

    // --- In the field: offsets from the player, in field units. What lies to the right of where he looks is heard
    // there.
    void face(Point ahead);
    void play_spatial(std::string_view key, Point offset, double level = -12, double pitch = 1,
                      std::string_view bus = "SFX", double range = 1200, double steepness = 1.6);
    // The weapon as the profile holds it, or any of {`item_id`, `family`, `energy`, `suppressed`, `sound`}. Where it is
    // heard: a name that `field_acoustics::environment` gives, or whether it is indoors.
    void field_shot(const Value& weapon, const Value& environment, Point offset = {});
    // "explosion", "energy", "toxic" or another sound of a blast.
    void field_explosion(std::string_view key, std::string_view environment, Point offset);
    void play_reload(const Value& weapon);
    // A blast reached the player: all is muffled and the ears ring.
    void concussion(double seconds);

    // --- Music, and whom the player visits. The first profile also chooses both.
    void set_music(std::string_view key);
    // True for a new visit.
    bool enter_npc(std::string_view id);
    void leave_npc();
    // What is heard where he lives; empty without a visit.
    std::string npc_ambience() const;
    // What has changed since the last profile is heard.
    void observe(const Value& profile);
    // Forgets what it heard of; with a profile it begins anew there.
    void reset(const Value& profile = {});

    // --- Volumes; 0 for a bus that there isn't.
    // The preference that holds a bus's volume.
    static std::string setting_of(std::string_view bus);
    double volume(std::string_view bus) const;
    void set_volume(std::string_view bus, double value, bool persist = true);
    Signal<std::string, double> volume_changed;
    bool music_muted() const { return volume("Music") <= 0; }
    void toggle_music();

    // As many voices as the graphics quality allows.
    void refresh_preferences();

protected:
    void assemble() override;
    void enter() override;

private:
    void _take_volumes();
    using Voices = std::vector<Player*>;
    void _make_buses();
    void _resize(Voices& voices, size_t size);
    // An idle one, or the one whose turn it is.
    static Player& _free_voice(Voices& voices, size_t& turn);
    void _play_at(std::string_view key, double side, double level, double pitch, std::string_view bus);
    // As seen by who looks ahead: right is x, behind is y.
    Point _seen(Point offset) const;
    int _shot_variants(const std::string& family) const;
    void _choose_loops();
    void _suspend(bool suspended);

    std::array<double, VOLUME_DEFAULTS.size()> _volumes;
    Value _paths;
    Voices _voices;
    Voices _spatial_voices;
    size_t _turn = 0;
    size_t _spatial_turn = 0;
    double _clicked_at = -1;
    bool _suspended = false;
    Point _ahead{0, -1};
    Random _random = Random::free();

    loop_layer* _music = nullptr;
    soundscape* _soundscape = nullptr;
    ringing_ears* _ears = nullptr;
    profile_sounds _changes{this};
    std::string _track;
    std::string _visited;
    Value _previous;
};
