// landscape_resident.h
// Somebody to talk to, with all that he offers: his face, what he says, and a button for each of his services.
#pragma once
#include <vector>

#include "Systems/Landscape/device_page.h"

class detail_dialog;
class Grid;
class page_window;
class soft_label;
class Scroll;

class landscape_resident : public device_page {
public:
    landscape_resident() { set_name("LandscapeResident"); }

    // Where he lives; `resident` in it is he, as `resident_view::presentation` gives it.
    Value region;
    // He says hello: the visit has just begun.
    bool show_greeting = false;

    Signal<std::string, Value> action_requested;
    Signal<std::string, Value> workshop_requested;
    // The profession.
    Signal<std::string> bench_requested;
    Signal<std::string, Value> travel_requested;
    Signal<> trade_requested;
    Signal<> quests_requested;

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, int number, const request_failure* refusal) override;

protected:
    void assemble() override;

private:
    struct Service {
        Control* button;
        soft_label* title;
        Control* explanation;
    };

    void _add_heading(Control& parent);
    void _add_portrait();
    void _add_board();
    void _add_services();
    void _add_lessons();
    void _add_service(std::string_view key, std::string_view icon, const std::string& caption,
                      const std::string& explanation, std::function<void()> press);
    void _add_gang_offices();
    void _open_casino();
    void _ask_for_lands();
    void _arrange_talk();
    void _fit_speech(Size board);
    // What it asks for leaves by that signal.
    void _open(Held<page_window> window, Signal<std::string, Value>& asks);
    // It asks for itself.
    page_window* _open(Held<page_window> window);

    // Of `resident`.
    std::string _npc;
    Control* _talk = nullptr;
    Control* _portrait = nullptr;
    Control* _board = nullptr;
    Control* _name = nullptr;
    Control* _speech = nullptr;
    soft_label* _says = nullptr;
    Scroll* _list = nullptr;
    Grid* _grid = nullptr;
    std::vector<Service> _services;
    Weak<page_window> _window;
    detail_dialog *_notice = nullptr, *_lands = nullptr;
};
