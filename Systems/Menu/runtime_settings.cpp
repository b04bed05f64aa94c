// runtime_settings.cpp
#include "Systems/Menu/runtime_settings.h"

#include <algorithm>

#include "Platform/Files/ini.h"

namespace {

constexpr std::string_view GENERAL = "game";
constexpr int DEFAULT_FPS = 60;

int64_t frame_limit(const Value& stored) {
    const int64_t limit = stored.whole();
    return std::ranges::count(runtime_settings::FPS_OPTIONS, limit) ? limit : DEFAULT_FPS;
}

}

Value runtime_settings::setting(std::string_view key, const Value& otherwise) {
    return Ini::open(SETTINGS_FILE).get(GENERAL, key, otherwise);
}

void runtime_settings::save_setting(std::string_view key, Value value) {
    Ini settings = Ini::open(SETTINGS_FILE);
    settings.set(GENERAL, key, std::move(value));
    settings.save();
}

Value runtime_settings::read() {
    const Value stored = Ini::open(SETTINGS_FILE).section(GENERAL);
    return Value::record({
        {"look_sensitivity", std::clamp(stored["look_sensitivity"].real(1), LOOK_MIN, LOOK_MAX)},
        {"fps_limit", frame_limit(stored["fps_limit"])},
        {"vsync", stored["vsync"].boolean(true)},
        {"notifications", stored["notifications"].boolean(false)},
        {"graphics_quality", std::clamp<int64_t>(stored["graphics_quality"].whole(1), 0, 2)},
        {"nvg_brightness", std::clamp(stored["nvg_brightness"].real(1), 0.7, 1.6)},
        {"camera_shake", std::clamp(stored["camera_shake"].real(0.35), 0.0, 1.0)},
    });
}
