// runtime_settings.h
// The player's preferences, stored in `settings.cfg`. Each has a row in one table (runtime_settings.cpp): its key, what
// holds until he chooses, its bounds, and what a change is about. Who shows one reads it and hears of changes:
//
//     runtime_settings::hear(this, About::graphics, &visibility::refresh_preferences);
//     const int64_t quality = runtime_settings::setting("graphics_quality").whole();
//
// What is read stands in memory. A save writes only what has changed, so two programs never undo each other's choices.
#pragma once
#include <array>
#include <functional>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"
#include "Platform/Scene/signal.h"

namespace runtime_settings {

constexpr std::string_view SETTINGS_FILE = "settings.cfg";
constexpr double LOOK_MIN = 0.25;
constexpr double LOOK_MAX = 3.0;
inline constexpr std::array FPS_OPTIONS = {30, 60, 100, 120};

// The section of the preferences in the table. Others belong to those who keep them: keys, field controls, map zoom.
constexpr std::string_view GENERAL = "game";

// As it holds now: within its bounds, or what holds until the player chooses.
Value setting(std::string_view key);
// As it was stored, whatever its type.
Value setting(std::string_view key, const Value& otherwise, std::string_view section = GENERAL);
struct Bounds {
    double least;
    double most;
};
Bounds bounds(std::string_view key);

void save_setting(std::string_view key, Value value);
// Holds at once for whoever asks, and is written with the next `save_changes`: see late_settings.h.
void change_setting(std::string_view key, Value value, std::string_view section = GENERAL);
void save_changes();
// Holds until the program ends, and is never written: for whoever only looks how it would be.
void pretend(std::string_view key, Value value);

// A section that one part of the program keeps for itself. False when it couldn't be written.
Value section(std::string_view name);
bool save_section(std::string_view name, const Value& content);

// What pacing, graphics and alerts need: `look_sensitivity`, `fps_limit`, `vsync`, `notifications`, `graphics_quality`,
// `nvg_brightness`, `camera_shake`.
Value read();

// What a preference is about.
enum class About { itself, alerts, counters, crosshair, frames, graphics, picture, sound, text, window };
About about(std::string_view key);
// With its key, for each preference that changes.
Signal<std::string>& changed();
// Calls it after each change of that kind, as long as the owner lives.
template <class Owner, class Refresh>
void hear(Owner* owner, About subject, Refresh refresh) {
    changed().connect(owner, [=](const std::string& key) {
        if (about(key) == subject)
            std::invoke(refresh, owner);
    });
}

// For tests that write the file themselves: it is read anew.
void forget();

}
