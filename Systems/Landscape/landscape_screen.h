// landscape_screen.h
// The play screen: a plain one, which shows who the player is, where, how he feels and what he carries.
//
// What the shell sets, connects and calls is already what the whole play screen will have. The last argument of each
// request is its number, which comes back with the profile or the failure that answers it.
#pragma once
#include <cstdint>
#include <string>

#include "Platform/Interface/control.h"
#include "Platform/Scene/timer.h"
#include "Systems/Networking/request_failure.h"
#include "Systems/UI/soft_controls.h"

class Column;
class Row;
class ShownList;
class auth_service;
class level_badge;
class social_service;
class survival_hud;

class landscape_screen : public Control {
public:
    landscape_screen();

    // Before it enters the tree.
    std::string initial_tab;
    Value profile;
    ::social_service* social_service = nullptr;
    auth_service* account_service = nullptr;

    // The bar of buttons; what it stands in moves below a pinned footer.
    Row* navigation = nullptr;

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
    void show_world_error(const request_failure& failure);
    void show_inventory_error(const request_failure& failure);
    void show_rename_error(const request_failure& failure) { _say(failure.message); }
    void handle_back() { _select(""); }

protected:
    void assemble() override;

private:
    void _build_header(Control& whole);
    void _build_bag(Control& whole);
    void _show();
    // An item of the bag; none for an id that isn't there.
    void _select(const std::string& instance_id);
    void _use();
    void _end_request(int request);
    void _say(const std::string& message);

    level_badge* _level = nullptr;
    soft_label* _name = nullptr;
    soft_label* _place = nullptr;
    survival_hud* _vitals = nullptr;
    soft_label* _load = nullptr;
    ShownList* _bag = nullptr;
    Column* _details = nullptr;
    soft_button* _use_button = nullptr;
    soft_label* _message = nullptr;
    soft_label* _connection = nullptr;
    Timer _forgetting;

    Value _selected;
    // The number of the last request, and of the one under way.
    int _requests = 0;
    int _awaited = 0;
};
