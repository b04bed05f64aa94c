// landscape_camp.h
// The fire of the player's own camp: what lies on it, what cooks, and the button that is held until it burns.
#pragma once
#include <vector>

#include "Systems/Landscape/device_page.h"

class Button;
class hold_craft_button;
class large_picture;
class Progress;
class Scroll;
class Series;
class ShownList;
class soft_label;

class landscape_camp : public device_page {
public:
    landscape_camp();

    std::string camp_id;

    Signal<std::string, Value> action_requested;

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, int number, const request_failure* refusal) override;
    // Whoever leaves lets go of the matches.
    void cancel_before_exit() override;

protected:
    void assemble() override;
    void fit(double width) override;
    void update(double seconds) override;

private:
    struct Slot {
        const char* key;
        Button* button;
        // How it looks now, so that it is dressed anew only when that changes.
        int look = -1;
        std::string item = {};
    };

    Value _camp() const;
    void _add_fireplace(Control& parent);
    void _add_kitchen(Control& parent);

    void _show();
    void _show_slots(const Value& camp, double now, bool open);
    void _dress(Slot& slot, const char* item, const std::string& caption, bool filled);
    void _toggle(const std::string& slot);
    void _show_choices();
    Value _choices() const;
    void _send(const std::string& action, Value payload = Value::record());
    void _follow_hold();

    Series* _sides = nullptr;
    soft_label* _hint = nullptr;
    large_picture* _lit = nullptr;
    large_picture* _unlit = nullptr;
    Progress* _kindled = nullptr;
    hold_craft_button* _ignite = nullptr;
    std::vector<Slot> _slots;
    Scroll* _choosing = nullptr;
    soft_label* _recipe = nullptr;
    ShownList* _list = nullptr;
    soft_label* _line = nullptr;

    // The slot whose choices are open.
    std::string _open;
    // The fire is being lit by this page.
    bool _lighting = false;
    bool _finishing = false;
    // Nothing is asked twice before a profile has told what came of it.
    bool _knows = true;
    double _next_word = 0;
};
