// device_header.h
// The bar above every page of the device: the way back, who the player is and where, what he owns, the time, and the
// buttons of the device.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/series.h"
#include "Systems/UI/currency_display.h"
#include "Systems/UI/soft_controls.h"

class Art;
class level_badge;

class device_header : public Panel {
public:
    device_header();

    void update_profile(const Value& profile);
    // Of the world; call it once a second.
    void tick();
    // The app's picture, and the whole title as the hint of "НАЗАД".
    void show_page(const Picture& icon, std::string title);

    // In the window.
    Rect way_back() const { return _back->window_area(); }
    const std::string& place() const { return _place; }

    Signal<> back_pressed;
    Signal<> name_pressed;
    soft_label* name;

    // At the right end: what the device's own buttons stand in.
    Row* window_slot;

protected:
    // It fits itself into any width.
    double least_width() override { return 0; }
    void fit(double width) override;

private:
    void _add_counter(Currency currency);
    void _write_place();

    Row* _row;
    soft_button* _back;
    Art* _app;
    Control* _portrait;
    soft_label* _premium;
    soft_label* _where;
    struct Counter {
        currency_display* display;
        const char* key;
        int cells;
    };
    std::vector<Counter> _counters;
    soft_label* _rank;
    level_badge* _level;
    soft_label* _clock;

    Value _profile;
    std::string _place;
    bool _has_app = false;
    bool _tells_version = true;
};
