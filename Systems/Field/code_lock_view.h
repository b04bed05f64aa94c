// code_lock_view.h
// The keypad of a coded door. It only types: the server compares, and says so with the next profile.
#pragma once
#include <string>
#include <vector>

#include "Platform/Interface/popup.h"
#include "Systems/UI/ui_theme.h"

class Grid;

class code_lock_view : public Popup {
public:
    // Made for one lock, whose number of digits it shows.
    explicit code_lock_view(std::string lock_id);

    // The digits.
    Signal<std::string> submitted;

    const std::string& lock_id() const { return _lock_id; }
    const std::string& object_id() const { return _object_id; }
    // At a door of that lock, by the server's time.
    void open(const Value& profile, const Value& door, double now);
    void update_profile(const Value& profile, double now);
    // The server didn't take the code at all.
    void show_error(const std::string& message);

protected:
    void close() override { set_visible(false); }
    void update(double seconds) override { _now += seconds; }

private:
    void _build_display(Control& parent, const Value& lock);
    void _build_keys(Control& parent);
    void _press(const std::string& key);
    void _submit();
    void _say(std::string text, const Colour& colour);
    void _show_digits();
    bool _is_locked_up() const { return _waiting_attempts >= 0 || _granted; }

    const std::string _lock_id;
    std::string _object_id;
    Value _profile;
    double _now = 0;
    std::string _entered;
    // How often it had been tried when the code was sent; below 0 while none is.
    int64_t _waiting_attempts = -1;
    bool _granted = false;

    std::vector<soft_label*> _cells;
    std::vector<soft_button*> _keys;
    soft_label* _status = nullptr;
};
