// landscape_gang.h
// The character's gang: its head, nine tabs and the one that is open, or who invites him while he is in none.
//
// Each tab is a `gang_page`; the table in landscape_gang.cpp lists them. It asks the server through this one.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "Systems/Landscape/device_page.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/UI/soft_controls.h"

class Column;
class Progress;
class detail_dialog;
class gang_page;
class pixel_art;

class landscape_gang : public device_page {
public:
    landscape_gang() { set_name("GangView"); }

    // To the gang's shelf on the black market.
    Signal<> market_requested;
    Signal<std::string, Value> travel_requested;

    void update_profile(const Value& newer) override;
    void open(std::string_view tab);

    // --- For its tabs.
    const Value& snapshot() const { return _snapshot; }
    // The player's own; null while he is in none.
    const Value& gang() const { return _snapshot["gang"]; }
    bool is_boss() const;
    // Whether his rank has that right.
    bool may(std::string_view permission) const;
    // Whether that rank is below his own.
    bool commands(std::string_view rank) const;
    // Seconds until then, by the server's clock; never below 0.
    double left_until(const Value& moment) const;

    void act(std::string_view action, const Value& payload = {});
    // A question over the screen, with an empty body to fill. Without `yes` there is nothing to agree to.
    Column& ask(std::string title, std::string yes, std::function<void()> agreed, Size size = {620, 420});
    void stop_asking();
    // In the open question; false when there is none.
    bool tell(const std::string& words);

protected:
    void assemble() override;
    void enter() override;
    void leave() override;

private:
    struct Tab {
        std::string_view id;
        soft_button* button;
    };

    void _add_head(Control& parent);
    void _add_tabs(Control& parent);
    void _follow();
    void _show_head();
    void _show_place();

    gang_service* _service = nullptr;
    Value _snapshot;
    std::string _shown;
    Weak<gang_page> _page;
    std::vector<Tab> _tabs;

    Control *_head = nullptr, *_row_of_tabs = nullptr, *_room = nullptr;
    pixel_art *_emblem = nullptr, *_view = nullptr;
    soft_label *_name = nullptr, *_rank = nullptr, *_treasury = nullptr;
    Progress* _experience = nullptr;
    soft_button* _place = nullptr;
    detail_dialog* _question = nullptr;
    soft_label* _said = nullptr;
};
