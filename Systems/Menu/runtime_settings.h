// runtime_settings.h
// The player's preferences in `settings.cfg`. Two writers of different keys never undo each other: each opens the file
// afresh. Each call reads it, so ask when a preference changes or a page is built, not every frame.
#pragma once
#include <array>
#include <string_view>

#include "Platform/Core/value.h"

namespace runtime_settings {

// Who keeps a section of his own (keys, field controls, map zoom) opens this file with `Ini`.
constexpr std::string_view SETTINGS_FILE = "settings.cfg";
constexpr double LOOK_MIN = 0.25;
constexpr double LOOK_MAX = 3.0;
inline constexpr std::array FPS_OPTIONS = {30, 60, 100, 120};

constexpr std::string_view GENERAL = "game";

// A preference as it was stored, whatever its type.
Value setting(std::string_view key, const Value& otherwise = {}, std::string_view section = GENERAL);
void save_setting(std::string_view key, Value value);
// Holds at once for whoever asks, and is written with the next `save_changes`: see late_settings.h.
void change_setting(std::string_view key, Value value, std::string_view section = GENERAL);
void save_changes();

// What pacing, graphics and alerts need, within its bounds: `look_sensitivity`, `fps_limit`, `vsync`, `notifications`,
// `graphics_quality`, `nvg_brightness`, `camera_shake`.
Value read();

}
