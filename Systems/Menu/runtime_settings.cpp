// runtime_settings.cpp
#include "Systems/Menu/runtime_settings.h"

#include <algorithm>
#include <utility>

#include "Platform/Core/log.h"
#include "Platform/Files/ini.h"

namespace {

constexpr int DEFAULT_FPS = 60;

// What isn't written yet: {section: {key: value}}.
Value& changes() {
    // Made at the first use and shared by all the functions below, so a change can be read back
    // before it is saved.
    static Value kept = Value::record();
    return kept;
}

// A limit that isn't among the options becomes 60, not the nearest option.
int64_t frame_limit(const Value& stored) {
    const int64_t limit = stored.whole();
    return std::ranges::count(runtime_settings::FPS_OPTIONS, limit) ? limit : DEFAULT_FPS;
}

}

// A change not yet written wins over the file. Null counts as no change, so the file is asked
// then.
Value runtime_settings::setting(std::string_view key, const Value& otherwise, std::string_view section) {
    const Value& changed = changes()[section][key];
    return changed.is_null() ? Ini::open(SETTINGS_FILE).get(section, key, otherwise) : changed;
}

// Writes everything that is pending, not this setting alone.
void runtime_settings::save_setting(std::string_view key, Value value) {
    change_setting(key, std::move(value));
    save_changes();
}

void runtime_settings::change_setting(std::string_view key, Value value, std::string_view section) {
    changes().set({section, key}, std::move(value));
}

void runtime_settings::save_changes() {
    // Takes the changes out and leaves an empty record for later ones. Without changes the file
    // isn't touched.
    const Value kept = std::exchange(changes(), Value::record());
    if (kept.empty())
        return;
    // Opened anew, so that the changes are laid over what the file holds now.
    Ini settings = Ini::open(SETTINGS_FILE);
    for (const Entry& section : kept.entries())
        for (const Entry& change : section.value.entries())
            settings.set(section.name(), change.name(), change.value);
    if (!settings.save())
        tell("the settings couldn't be saved");
}

// Lays the pending changes over the stored section, then forces each number into its range: a
// graphics_quality of 7 gives 2, and a missing camera_shake gives 0.35.
Value runtime_settings::read() {
    Value stored = Ini::open(SETTINGS_FILE).section(GENERAL);
    for (const Entry& change : changes()[GENERAL].entries())
        stored.set(change.name(), change.value);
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
