#include "Systems/Audio/game_audio.h"

#include <algorithm>

#include "Platform/Core/text.h"
#include "Platform/Device/system_services.h"
#include "Platform/Scene/tree.h"
#include "Systems/Menu/display_settings.h"
#include "Systems/Menu/key_bindings.h"
#include "Systems/Menu/runtime_settings.h"

namespace {

constexpr const char* NAME = "GameAudio";
constexpr double LOUDEST = 100;
// What the music returns to.
constexpr const char* BEFORE_MUTE = "music_before_mute";

std::string key_of(std::string_view bus) {
    return text::lower(bus) + "_volume";
}

// Its place in the table, or the table's end.
size_t index_of(std::string_view bus) {
    const auto& all = game_audio::VOLUME_DEFAULTS;
    return static_cast<size_t>(std::ranges::find_if(all, [bus](const auto& one) { return one.name == bus; }) -
                               all.begin());
}

}

game_audio::game_audio() {
    set_name(NAME);
    for (size_t i = 0; i < _volumes.size(); i++) {
        const Bus& bus = VOLUME_DEFAULTS[i];
        _volumes[i] = std::clamp(runtime_settings::setting(key_of(bus.name)).real(bus.volume), 0.0, LOUDEST);
    }
}

game_audio* game_audio::current() {
    return tree().root().child<game_audio>(NAME);
}

// The first service of all: what the player has set takes effect here, before anything is seen.
void game_audio::enter() {
    runtime_settings::apply();
    if (system_services::is_phone() || key_bindings::enabled())
        runtime_settings::bind_landscape();
}

// Nothing sounds yet.
void game_audio::play(std::string_view, double, double, std::string_view) {}
Sound game_audio::stream(std::string_view) {
    return {};
}
void game_audio::face(Point) {}
void game_audio::play_spatial(std::string_view, Point, double, double, std::string_view, double, double) {}
void game_audio::field_shot(const Value&, const Value&, Point) {}
void game_audio::field_explosion(std::string_view, std::string_view, Point) {}
void game_audio::play_reload(const Value&) {}
void game_audio::concussion(double) {}
void game_audio::set_music(std::string_view) {}
bool game_audio::enter_npc(std::string_view) {
    return false;
}
void game_audio::leave_npc() {}
void game_audio::observe(const Value&) {}
void game_audio::reset(const Value&) {}

double game_audio::volume(std::string_view bus) const {
    const size_t index = index_of(bus);
    return index < _volumes.size() ? _volumes[index] : 0;
}

void game_audio::set_volume(std::string_view bus, double value, bool persist) {
    const size_t index = index_of(bus);
    if (index == _volumes.size())
        return;
    _volumes[index] = std::clamp(value, 0.0, LOUDEST);
    if (persist)
        runtime_settings::save_setting(key_of(bus), _volumes[index]);
    volume_changed.emit(std::string(bus), _volumes[index]);
}

void game_audio::toggle_music() {
    if (music_muted())
        return set_volume("Music", std::clamp(runtime_settings::setting(BEFORE_MUTE).real(55), 1.0, LOUDEST));
    runtime_settings::save_setting(BEFORE_MUTE, volume("Music"));
    set_volume("Music", 0);
}
