// landscape_menu.h
// The settings. What changes takes effect at once, and is there again at the next start.
#pragma once
#include <functional>
#include <map>
#include <string>

#include "Systems/Landscape/device_page.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/soft_controls.h"

class Column;
class DropDown;
class Slider;
class late_settings;

class landscape_menu : public device_page {
public:
    landscape_menu();

    Signal<> logout_requested;

    // "game", "graphics", "sound", "alerts" or "account".
    void show_page(std::string id);
    void refresh_window_preferences();

protected:
    void assemble() override;

private:
    // --- settings_pages.cpp, graphics_page.cpp
    void _fill_game();
    void _arrange_controls(const char* first);
    void _fill_crosshair();
    void _fill_text_sizes();
    void _fill_sound();
    void _fill_alerts();
    void _fill_account();
    void _fill_graphics();
    void _fill_window();
    void _fill_picture();
    void _fill_frame_rate();
    void _ask_to_close();

    // --- Pieces of a page, added at its end. What follows a caption stands beside it.
    template <class Kind>
    Kind* _beside_caption(const char* name, double width);
    using Told = std::function<void(double)>;
    void _heading(std::string text);
    soft_label* _caption(std::string text);
    void _hint(std::string text);
    soft_check_button* _toggle(const char* name, std::string text, bool on, std::function<void(bool)> change);
    Slider* _slider(const char* name, double from, double to, double step, double value, Told change);
    DropDown* _choice(const char* name, const std::vector<std::string>& entries, int selected,
                      std::function<void(int)> change);
    soft_button* _button(const char* name, std::string text, std::function<void()> press);
    // A slider whose caption tells its value.
    void _factor(const char* key, const char* title, runtime_settings::Bounds bounds);

    struct Tab {
        soft_button* button;
        Column* column;
    };
    std::map<std::string, Tab> _tabs;
    std::string _shown;
    // The page that is being filled, and the line whose caption waits for its control.
    Column* _page = nullptr;
    Control* _line = nullptr;
    late_settings* _late = nullptr;
    soft_check_button* _fullscreen = nullptr;
};
