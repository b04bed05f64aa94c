// landscape_arena.h
// Fights between players: the way to one, the ranks, and the shop where tokens go.
//
// Each tab is an `arena_tab`; the table in landscape_arena.cpp lists them. What comes of a search is shown by windows
// of the online controller, whatever page the player is on.
#pragma once
#include <array>
#include <string>
#include <string_view>

#include "Systems/Landscape/device_page.h"
#include "Systems/Online/told_time.h"
#include "Systems/UI/soft_controls.h"

class arena_tab;
class social_service;

class landscape_arena : public device_page {
public:
    landscape_arena() { set_name("ArenaView"); }

    social_service* service = nullptr;

    void update_profile(const Value& newer) override;
    void open(size_t tab);

    // --- For its tabs.
    // The player's own record, as the server told it last.
    const Value& record() const { return _record; }
    // By the server's clock.
    double now() const;
    bool connected() const;
    void act(std::string_view action, std::string_view target = {});
    // One line for the player, until he does something else.
    void say(std::string words);

protected:
    void assemble() override;

private:
    struct Tab {
        soft_button* button = nullptr;
        // Made when it is first opened; from then on it keeps what the player has chosen there.
        arena_tab* page = nullptr;
    };

    void _follow();

    Value _record = Value::record();
    told_time _time;
    std::array<Tab, 3> _tabs;
    size_t _shown = 0;

    Control* _room = nullptr;
    soft_label *_unknown = nullptr, *_said = nullptr;
};
