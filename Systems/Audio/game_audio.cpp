#include "Systems/Audio/game_audio.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "Data/Models/campaign_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Platform/Core/text.h"
#include "Platform/Files/packaged.h"
#include "Platform/Interface/button.h"
#include "Platform/Scene/tree.h"
#include "Platform/Sound/bus.h"
#include "Systems/Audio/field_acoustics.h"
#include "Systems/Audio/loop_layer.h"
#include "Systems/Audio/ringing_ears.h"
#include "Systems/Audio/soundscape.h"
#include "Systems/Online/Arena/duel_view.h"
#include "Systems/Settings/display_settings.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/Settings/runtime_settings.h"

namespace {

constexpr const char* NAME = "GameAudio";
constexpr const char* MANIFEST = "Data/Audio/manifest.json";
constexpr double LOUDEST = 100;
// What the music returns to.
constexpr const char* BEFORE_MUTE = "music_before_mute";
// Seconds between two clicks: a burst of presses shall not take all voices.
constexpr double CLICK_PAUSE = 0.07;
constexpr double USUAL_LEVEL = -7;
constexpr double USUAL_SHOT = -9;

constexpr std::string_view INTERFACE[] = {"click", "vovezev_open", "vovezev_tap"};
constexpr std::string_view SHOTS[] = {"automatic", "shotgun", "suppressed", "energy"};

constexpr const char* RADIO = "beken_radio_music";
constexpr const char* TRAVEL = "world_travel_music";
constexpr const char* COMBAT = "combat_music";
constexpr const char* DUEL = "duel_music";

// By the graphics quality.
constexpr size_t VOICES[] = {12, 16, 24};
constexpr size_t SPATIAL_VOICES[] = {6, 8, 10};

template <size_t Count>
bool is_one_of(std::string_view key, const std::string_view (&keys)[Count]) {
    return std::ranges::find(keys, key) != std::end(keys);
}

// Its place in the table, or the table's end.
size_t index_of(std::string_view bus) {
    const auto& all = game_audio::VOLUME_DEFAULTS;
    return static_cast<size_t>(std::ranges::find_if(all, [bus](const auto& one) { return one.name == bus; }) -
                               all.begin());
}

void apply_volume(const char* name, double volume) {
    Bus& bus = Bus::get(name);
    bus.set_level(20 * std::log10(std::max(0.001, volume / LOUDEST)));
    bus.set_muted(volume <= 0);
}

}

game_audio::game_audio() {
    set_name(NAME);
    for (size_t i = 0; i < _volumes.size(); i++) {
        const Volume& bus = VOLUME_DEFAULTS[i];
        _volumes[i] = runtime_settings::setting(setting_of(bus.name)).real(bus.volume);
    }
}

game_audio* game_audio::current() {
    return tree().root().child<game_audio>(NAME);
}

void game_audio::assemble() {
    _paths = json::read(packaged::text(MANIFEST)).value_or(Value());
    _make_buses();
    runtime_settings::hear(this, runtime_settings::About::graphics, &game_audio::refresh_preferences);
    runtime_settings::hear(this, runtime_settings::About::sound, &game_audio::_take_volumes);
    refresh_preferences();
    _music = add<loop_layer>("Music");
    _music->wall_clock_keys = {RADIO};
    _music->intermittent_keys = {TRAVEL};
    _soundscape = add<soundscape>(this);
    _ears = add<ringing_ears>();
}

void game_audio::enter() {
    tree().entered.connect(this, [this](Node* node) {
        if (auto* button = dynamic_cast<Button*>(node); button && button->name() != "HitEnemy")
            button->pressed.connect(this, [this] { play("click"); });
    });
    tree().noticed.connect(this, [this](Notice notice) {
        if (notice == Notice::paused || notice == Notice::resumed)
            _suspend(notice == Notice::paused);
    });
}

// A bus sends only to those made before it.
void game_audio::_make_buses() {
    for (size_t i = 0; i < _volumes.size(); i++)
        apply_volume(VOLUME_DEFAULTS[i].name, _volumes[i]);
    for (const char* name : {"SFX", "Shots"})
        Bus::get(name).set("limiter", effects::Limiter{});
    field_acoustics::install();
    Bus& underground = Bus::get("UndergroundSFX");
    underground.set_send("SFX");
    underground.set("reverb", effects::Reverb{.room = 0.72, .damping = 0.45, .wet = 0.32});
    Bus& radio = Bus::get("Radio");
    radio.set_send("Music");
    radio.set("low pass", effects::Filter{effects::Filter::low_pass, 3700});
    radio.set("high pass", effects::Filter{effects::Filter::high_pass, 260});
}

// One-shots ----------------------------------------------------------------------------------------------------------

Sound game_audio::stream(std::string_view key) const {
    const std::string_view path = _paths[key].view();
    return path.empty() ? Sound() : Sound::load(path);
}

void game_audio::refresh_preferences() {
    const auto quality = static_cast<size_t>(runtime_settings::setting("graphics_quality").whole());
    _resize(_voices, VOICES[quality]);
    _resize(_spatial_voices, SPATIAL_VOICES[quality]);
    _turn = _spatial_turn = 0;
}

void game_audio::_resize(Voices& voices, size_t size) {
    for (; voices.size() > size; voices.pop_back())
        voices.back()->free_later();
    while (voices.size() < size)
        voices.push_back(add<Player>(Sound(), "SFX"));
}

Player& game_audio::_free_voice(Voices& voices, size_t& turn) {
    Player* next = voices[turn];
    turn = (turn + 1) % voices.size();
    const auto idle = std::ranges::find_if(voices, [](const Player* voice) { return !voice->playing(); });
    return idle == voices.end() ? *next : **idle;
}

void game_audio::play(std::string_view key, double level, double pitch, std::string_view bus) {
    const Sound sound = stream(key);
    if (_suspended || !sound)
        return;
    if (key == "click") {
        if (Clock::now() < _clicked_at + CLICK_PAUSE)
            return;
        _clicked_at = Clock::now();
    }
    const bool is_shot = bus == "SFX" && is_one_of(key, SHOTS);
    if (bus == "SFX" && is_one_of(key, INTERFACE))
        bus = "Interface";
    if (level >= USUAL)
        level = is_one_of(key, SHOTS) && key != "energy" ? USUAL_SHOT : USUAL_LEVEL;
    level = std::clamp(level, loop_layer::SILENT, 0.0);
    if (is_shot)
        level = std::min(0.0, level + field_acoustics::SHOT_GAIN_DB);

    Player& voice = _free_voice(_voices, _turn);
    voice.set_sound(sound);
    voice.set_bus(is_shot ? "Shots" : std::string(bus));
    voice.set_pitch(pitch);
    voice.set_level(level);
    voice.play();
    sound_played.emit(std::string(key));
}

void game_audio::_play_at(std::string_view key, double side, double level, double pitch, std::string_view bus) {
    const Sound sound = stream(key);
    if (_suspended || !sound)
        return;
    Player& voice = _free_voice(_spatial_voices, _spatial_turn);
    voice.set_sound(sound);
    voice.set_bus(std::string(bus));
    voice.set_pitch(pitch);
    voice.set_level(level);
    voice.set_side(side);
    voice.play();
    sound_played.emit(std::string(key));
}

// Music and visits ---------------------------------------------------------------------------------------------------

void game_audio::set_music(std::string_view key) {
    if (tree().first<Node>(duel_view::GROUP))
        key = DUEL;
    else if (_visited == "beken" && key != COMBAT && key != DUEL)
        key = RADIO;
    if (key == _track)
        return;
    _track = key;
    _music->select(key, stream(key), key == RADIO ? -19 : -14);
    _music->active().set_bus(key == RADIO ? "Radio" : "Music");
}

bool game_audio::enter_npc(std::string_view id) {
    if (id == _visited)
        return false;
    _visited = id;
    _choose_loops();
    return true;
}

void game_audio::leave_npc() {
    if (!_visited.empty())
        enter_npc("");
}

std::string game_audio::npc_ambience() const {
    return _visited.empty() ? "" : campaign_model::data()["npcs"][_visited]["ambience"].text("amb_shop");
}

void game_audio::_choose_loops() {
    if (_previous.is_null())
        return;
    set_music(soundscape::music_key(_previous));
    _soundscape->observe(_previous);
}

void game_audio::observe(const Value& profile) {
    const Value before = std::exchange(_previous, profile);
    _choose_loops();
    if (!before.is_null())
        _changes.hear(before, profile);
}

void game_audio::reset(const Value& profile) {
    _visited.clear();
    _previous = profile;
    for (const Voices* voices : {&_voices, &_spatial_voices})
        for (Player* voice : *voices)
            voice->stop();
    _changes.reset();
    _music->clear();
    _track.clear();
    _soundscape->clear();
    _choose_loops();
}

void game_audio::_suspend(bool suspended) {
    _suspended = suspended;
    // Fires, rain and drones have players of their own.
    Bus::get("Master").set_muted(suspended);
    _music->suspend(suspended);
    _soundscape->suspend(suspended);
    if (suspended)
        for (const Voices* voices : {&_voices, &_spatial_voices})
            for (Player* voice : *voices)
                voice->stop();
}

// Volumes ------------------------------------------------------------------------------------------------------------

std::string game_audio::setting_of(std::string_view bus) {
    return text::lower(bus) + "_volume";
}

void game_audio::_take_volumes() {
    for (size_t i = 0; i < _volumes.size(); i++) {
        const Volume& bus = VOLUME_DEFAULTS[i];
        const double chosen = runtime_settings::setting(setting_of(bus.name)).real(bus.volume);
        if (chosen != _volumes[i])
            set_volume(bus.name, chosen, false);
    }
}

double game_audio::volume(std::string_view bus) const {
    const size_t index = index_of(bus);
    return index < _volumes.size() ? _volumes[index] : 0;
}

void game_audio::set_volume(std::string_view bus, double value, bool persist) {
    const size_t index = index_of(bus);
    if (index == _volumes.size())
        return;
    _volumes[index] = std::clamp(value, 0.0, LOUDEST);
    apply_volume(VOLUME_DEFAULTS[index].name, _volumes[index]);
    if (persist)
        runtime_settings::save_setting(setting_of(bus), _volumes[index]);
    volume_changed.emit(std::string(bus), _volumes[index]);
}

void game_audio::toggle_music() {
    if (music_muted())
        return set_volume("Music", runtime_settings::setting(BEFORE_MUTE).real());
    runtime_settings::save_setting(BEFORE_MUTE, volume("Music"));
    set_volume("Music", 0);
}
