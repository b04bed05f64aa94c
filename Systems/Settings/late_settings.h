// late_settings.h
// Stores what a slider changes: half a second after its last move, and when the page goes, since saving waits for the
// disk. Whoever reads the setting meanwhile gets the new value.
//
//     _settings = add<late_settings>();
//     _settings->change("camera_shake", slider->value());
#pragma once
#include <string_view>

#include "Platform/Core/value.h"
#include "Platform/Scene/node.h"
#include "Platform/Scene/timer.h"
#include "Systems/Settings/runtime_settings.h"

class late_settings : public Node {
public:
    void change(std::string_view key, Value value, std::string_view section = runtime_settings::GENERAL) {
        constexpr double WAIT = 0.5;
        runtime_settings::change_setting(key, std::move(value), section);
        _saving.stop();
        _saving = after(WAIT, [] { runtime_settings::save_changes(); });
    }

protected:
    void leave() override { runtime_settings::save_changes(); }

private:
    Timer _saving;
};
