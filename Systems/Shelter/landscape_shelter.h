// landscape_shelter.h
// The character's own house: how it stands, the way there, and what its workbench, walls and beds offer.
#pragma once
#include "Systems/Landscape/device_page.h"

class Column;
class detail_dialog;
class shelter_repair_view;
class shelter_stash_view;

class landscape_shelter : public device_page {
public:
    landscape_shelter() { set_name("LandscapeShelter"); }

    // "home", "workbench", "stash", "painting", "pet" or "repair".
    std::string panel = "home";

    Signal<std::string> travel_requested;
    Signal<std::string, Value> action_requested;

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, int number, const request_failure* refusal) override;
    bool handle_back() override;

protected:
    void assemble() override;

private:
    // All that the panel shows.
    Value _key() const;
    void _build();
    void _build_home();
    void _build_workbench();
    void _build_stash();
    void _build_paintings();
    void _build_pets();
    void _build_repair();

    void _add_house(Control& list);
    void _add_furniture(Control& list);
    void _add_benches(Control& list);
    // What a work takes, and the button that begins it.
    void _add_work(Control& card, const Value& cost, int64_t rubles, const char* caption, const char* action,
                   Value payload);
    void _add_portrait(Control& grid, const std::string& picture, const std::string& caption, bool chosen,
                       const char* action, Value payload);
    void _ask_to_leave();
    void _ask(const char* action, Value payload);

    Value _shown;
    Column* _body = nullptr;
    // Of the workbench: "house", "furniture" or "benches".
    std::string _tab = "house";
    detail_dialog* _question = nullptr;
    shelter_repair_view* _repair = nullptr;
    Weak<shelter_stash_view> _stash;
    bool _has_stash = false;
};
