#include "Systems/Settings/runtime_settings.h"

#include <algorithm>
#include <utility>

#include "Platform/Core/log.h"
#include "Platform/Files/ini.h"
#include "Platform/Files/user_files.h"

namespace {

using runtime_settings::About;

struct Preference {
    std::string_view key;
    About about;
    // Null where only who reads it knows what is usual.
    Value usual = {};
    // Of a number; without them any will do.
    double least = 0;
    double most = 0;
};

const Preference* row_of(std::string_view key) {
    using enum About;
    static const Preference ALL[] = {
        {"settings_tab", itself, "game"},
        {"vibration", itself, true},
        {"camp_effects", itself, true},
        // Of each kind of weapon.
        {"fire_modes", itself},

        {"crosshair", crosshair},
        {"text_scale", text, 100, 100, 130},
        {"description_text_scale", text, 100, 100, 150},
        {"quest_text_scale", text, 100, 100, 150},

        {"fullscreen", window, true},
        {"window_size", window, 2, 0, 4},
        {"ui_scale", window, 0, 0, 5},
        {"picture_brightness", picture, 1.0},
        {"picture_contrast", picture, 1.0},
        {"picture_saturation", picture, 1.0},

        // Desktops and phones have usual ones of their own.
        {"render_detail", graphics, {}, 0, 2},
        {"graphics_quality", graphics, 1, 0, 2},
        {"nvg_brightness", graphics, 1.0, 0.7, 1.6},
        {"camera_shake", graphics, 0.35, 0, 1},
        {"look_sensitivity", graphics, 1.0, runtime_settings::LOOK_MIN, runtime_settings::LOOK_MAX},

        {"show_fps", counters, false},
        {"show_ping", counters, false},
        {"fps_limit", frames, 60},
        {"vsync", frames, true},
        {"notifications", alerts, false},

        // How loud each is until then stands in `game_audio::VOLUME_DEFAULTS`.
        {"music_volume", sound, {}, 0, 100},
        {"sfx_volume", sound, {}, 0, 100},
        {"shots_volume", sound, {}, 0, 100},
        {"ambience_volume", sound, {}, 0, 100},
        {"interface_volume", sound, {}, 0, 100},
        {"music_before_mute", itself, 55.0, 1, 100},
    };
    const auto* row = std::ranges::find(ALL, key, &Preference::key);
    return row == std::end(ALL) ? nullptr : row;
}

// A stored value as the row wants it.
Value within_bounds(const Preference& row, const Value& stored) {
    if (stored.is_null())
        return row.usual;
    if (row.key == "fps_limit")
        return std::ranges::count(runtime_settings::FPS_OPTIONS, stored.whole()) ? Value(stored.whole()) : row.usual;
    if (row.usual.is_boolean())
        return stored.boolean(row.usual.boolean());
    if (row.usual.is_text())
        return stored.text(row.usual.text());
    const bool limited = row.least < row.most;
    if (!row.usual.is_number() && !limited)
        return stored;
    if (!stored.is_number())
        return row.usual;
    const double number = limited ? std::clamp(stored.real(), row.least, row.most) : stored.real();
    return row.usual.kind() == Value::Kind::whole ? Value(static_cast<int64_t>(number)) : Value(number);
}

// The file as it was read, and as it was changed since.
struct Memory {
    std::string folder;
    Value sections;
    // {section: {key: value}}
    Value unwritten = Value::record();
};

Memory& memory() {
    static Memory kept;
    if (const std::string folder = user_files::folder(); kept.folder != folder)
        kept = {folder, Ini::open(runtime_settings::SETTINGS_FILE).sections()};
    return kept;
}

void hold(std::string_view key, Value value, std::string_view section) {
    memory().sections.set({section, key}, std::move(value));
    if (section == runtime_settings::GENERAL)
        runtime_settings::changed().emit(std::string(key));
}

}

Value runtime_settings::setting(std::string_view key) {
    const Value& stored = memory().sections[GENERAL][key];
    const Preference* row = row_of(key);
    return row ? within_bounds(*row, stored) : stored;
}

Value runtime_settings::setting(std::string_view key, const Value& otherwise, std::string_view section) {
    const Value& stored = memory().sections[section][key];
    return stored.is_null() ? otherwise : stored;
}

runtime_settings::Bounds runtime_settings::bounds(std::string_view key) {
    const Preference* row = row_of(key);
    return row ? Bounds{row->least, row->most} : Bounds{0, 0};
}

void runtime_settings::save_setting(std::string_view key, Value value) {
    change_setting(key, std::move(value));
    save_changes();
}

void runtime_settings::change_setting(std::string_view key, Value value, std::string_view section) {
    memory().unwritten.set({section, key}, value);
    hold(key, std::move(value), section);
}

void runtime_settings::pretend(std::string_view key, Value value) {
    hold(key, std::move(value), GENERAL);
}

void runtime_settings::save_changes() {
    Memory& kept = memory();
    const Value unwritten = std::exchange(kept.unwritten, Value::record());
    if (unwritten.empty())
        return;
    Ini file = Ini::open(SETTINGS_FILE);
    for (const Entry& section : unwritten.entries())
        for (const Entry& change : section.value.entries())
            file.set(section.name(), change.name(), change.value);
    if (!file.save())
        tell("the settings couldn't be saved");
}

Value runtime_settings::section(std::string_view name) {
    return memory().sections[name];
}

bool runtime_settings::save_section(std::string_view name, const Value& content) {
    memory().sections.set(Path({Step(name)}), content);
    Ini file = Ini::open(SETTINGS_FILE);
    file.erase(name);
    for (const Entry& one : content.entries())
        file.set(name, one.name(), one.value);
    return file.save();
}

Value runtime_settings::read() {
    Value all = Value::record();
    for (const char* key : {"look_sensitivity", "fps_limit", "vsync", "notifications", "graphics_quality",
                            "nvg_brightness", "camera_shake"})
        all.set(key, setting(key));
    return all;
}

runtime_settings::About runtime_settings::about(std::string_view key) {
    const Preference* row = row_of(key);
    return row ? row->about : About::itself;
}

Signal<std::string>& runtime_settings::changed() {
    static Signal<std::string> one;
    return one;
}

void runtime_settings::forget() {
    memory() = {};
}
