// landscape_screen.h
// The play screen: a handheld device with one page at a time. It opens pages and goes back through them, hands their
// requests to the shell and every answer to whoever asked, and shows a fight instead of all else while one is on.
//
// The last argument of each request is its number, which comes back with the profile or the failure that answers it.
// How a page and this screen speak with each other stands in device_page.h; `pages` knows how to make each page,
// `openers` what the field may open.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "Systems/Landscape/device_buttons.h"
#include "Systems/Landscape/device_page.h"
#include "Systems/Landscape/page_requests.h"

class anomaly_madness;
class auth_service;
class device_shell;
class event_toasts;
class openers;
class rename_dialog;
class social_service;

class landscape_screen : public Control {
public:
    landscape_screen();

    // --- Before it enters the tree.
    std::string initial_tab = "character";
    Value profile;
    ::social_service* social_service = nullptr;
    auth_service* account_service = nullptr;

    // --- For the shell.
    Signal<std::string, Value, int> travel_requested;
    Signal<std::string, Value, int> adventure_requested;
    Signal<std::string, Value, int> workshop_requested;
    // Action, merchant, kind of item, how many.
    Signal<std::string, std::string, std::string, int64_t, int> trade_requested;
    // Action, the very item, slot.
    Signal<std::string, std::string, std::string, int> inventory_action_requested;
    Signal<std::string, int> rename_requested;
    Signal<std::string> npc_met_requested;
    Signal<bool> world_polling_requested;
    Signal<> logout_requested;
    // A part of the page to stand below it from now on; null takes it away.
    Signal<Control*> footer_requested;

    void update_profile(const Value& profile, int request = 0);
    void show_world_error(const request_failure& failure) { _refuse(failure); }
    void show_inventory_error(const request_failure& failure) { _refuse(failure); }
    void show_rename_error(const request_failure& failure) { _refuse(failure); }
    // Closes the topmost thing, or goes one page back.
    void handle_back();

    // --- Pages, by their ids. "menu" is the device's own button: the apps, and back again.
    void select_tab(std::string id);
    // Also "combat" during a fight, "map" while the player talks to somebody, and "menu" for the settings.
    const std::string& active_tab() const { return _tab; }
    device_page* page() const { return _page.get(); }
    // The field fills the screen, or is being built.
    bool field_active() const;
    bool field_loading() const;
    // The one on the screen; null when there is none.
    field_page* live_field() const;

    // --- For `pages` and `openers`: what pages ask for, and what the next one is told.
    // By the first a command goes to the stage at which it belongs, by the next three to that very one.
    void world_action(device_page& page, const std::string& action, const Value& payload);
    void travel_action(device_page& page, const std::string& action, const Value& payload);
    void adventure_action(device_page& page, const std::string& action, const Value& payload);
    void workshop_action(device_page& page, const std::string& action, const Value& payload);
    void trade_action(device_page& page, const std::string& action, const std::string& merchant,
                      const std::string& item, int64_t quantity);
    void inventory_action(device_page& page, const std::string& action, const std::string& instance,
                          const std::string& slot);
    // What the next page of that kind opens with.
    std::string craft_tab;
    std::string shelter_panel = "home";
    std::string selected_camp;
    std::string selected_well = "well";
    openers& doors() { return *_openers; }
    // In place of the present page. `shown` is its row in the table of pages.
    void mount(Held<Node> page, std::string tab, std::string shown);
    bool world_busy() const { return _requests.world_busy(); }
    event_toasts* notifications = nullptr;

protected:
    ~landscape_screen() override;
    void assemble() override;
    void update(double seconds) override;

private:
    // --- Pages.
    void _open(const std::string& id);
    void _open_again(const std::string& id);
    void _toggle_apps();
    void _go_back();
    void _show_apps();
    void _show_map();
    void _mount_field(const std::string& tab);
    bool _blocked(std::string_view id) const;
    void _sync();

    // --- Fights.
    bool _alive() const { return profile["health"].real() > 0; }
    bool _field_encounter() const;
    // In the form that it has now.
    bool _shows_encounter() const;
    void _show_encounter();
    // No window that he has opened himself hides who attacks him, nor takes his keys.
    void _clear_sight();
    void _follow_encounter();
    void _tell_time_left();
    // A duel has the whole screen: what lies beneath rests, and nobody is bitten where he isn't.
    void _rest_beneath_duel();

    // --- Requests.
    template <class Send>
    void _ask(device_page& page, const std::string& action, page_requests::Kind kind, Send send);
    void _refuse(const request_failure& failure);
    void _end(const page_requests::Request& request, const request_failure* refusal);
    void _open_rename_dialog();

    void _refresh_badges();
    // What stands on an app's tile; empty for nothing.
    std::string _badge(std::string_view app) const;

    page_requests _requests;
    device_buttons _buttons;
    std::unique_ptr<openers> _openers;

    device_shell* _shell = nullptr;
    soft_button* _preparation = nullptr;
    Control* _corner = nullptr;
    soft_button* _cross = nullptr;
    Control* _needs_veil = nullptr;
    anomaly_madness* _madness = nullptr;
    Weak<device_page> _page;
    Weak<rename_dialog> _rename;
    Weak<Node> _premium;

    std::string _tab;
    std::string _shown;
    std::string _apps_origin = "map";
    std::vector<std::string> _history;
    bool _going_back = false;
    // The player left a fight for the character page.
    bool _preparing = false;
    bool _duels = false;
    int64_t _talents = 0;
    int64_t _quests = 0;
};
