// radio_repair.h
// The repair of a radio tower: a button to hold at its node, and how far the work is.
//
// The server keeps the job as long as it hears that somebody holds on; the panel tells it twice a second.
#pragma once
#include <string>

#include "Platform/Interface/series.h"

class craft_process;
class hold_craft_button;
class soft_label;

class radio_repair : public Column {
public:
    radio_repair();

    Signal<std::string, Value> action_requested;

    void update_profile(const Value& profile, double now);
    // The key that does the same as the button.
    void set_key(const std::string& caption);
    // With other hands full nobody begins.
    void set_blocked(bool blocked) { _blocked = blocked; }
    bool held() const { return _held; }
    // By a key, in place of the button.
    void begin_hold();
    void end_hold();
    // The field's last command came to nothing, or nobody knows what became of it.
    void command_failed();

protected:
    void update(double seconds) override;
    void leave() override { _held = false; }

private:
    const Value& _job() const { return _profile["radio"]["job"]; }
    void _begin();
    void _ask(const char* action, std::string_view key, const Value& value);
    void _cancel();
    void _finish();
    std::string _found_tower() const;
    std::string _caption(double progress) const;

    Value _profile;
    double _now = 0;
    std::string _tower;
    bool _blocked = false;
    // Somebody holds the button, and the repair hasn't begun yet.
    bool _wanted = false;
    bool _held = false;
    // A command is out, and no profile has come since.
    bool _busy = false;
    bool _cancel_waits = false;
    bool _finish_sent = false;
    bool _finish_lost = false;
    double _next_word = 0;

    hold_craft_button* _button;
    craft_process* _meter;
    soft_label* _label;
};
