// vision_control.h
// The switch for what lights the character's way: night-vision goggles and a flashlight. A short press turns the chosen
// one on or off, a long one opens the choice, where its battery is changed, too. It only asks; the server answers.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/safe_layout.h"

class vision_control : public Column, public safe_layout::Listener {
public:
    static constexpr double HOLD_SECONDS = 0.45;

    vision_control();

    // "cordon_device" or "cordon_battery", and what belongs to it.
    Signal<std::string, Value> action_requested;
    Signal<> menu_opened;

    void update_profile(const Value& profile);
    // Such a command waits or is under way.
    void set_pending(bool pending);
    // The button, or the key in its place, goes down and up.
    void hold();
    void lift();
    // The press under way comes to nothing.
    void let_go();

    void open_menu();
    void close_menu();
    bool menu_open() const;
    // What the character wears of "nvg" and "flashlight".
    std::vector<std::string_view> available() const;
    void safe_layout_changed() override;

protected:
    void assemble() override;

private:
    class switch_button;
    class chooser;

    void _toggle();
    void _choose(std::string_view kind);
    void _change_battery();
    void _refresh();
    std::string _caption(std::string_view kind) const;
    double _charge(std::string_view kind) const;

    Value _profile;
    std::string _kind;
    bool _pending = false;
    // The press under way opened the choice, or was given up: it switches nothing.
    bool _consumed = false;
    Timer _holding;
    switch_button* _switch = nullptr;
    chooser* _menu = nullptr;
};
