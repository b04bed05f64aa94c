// quick_bar.h
// Weapons and medicine at hand: five slots with what the character wears there, how long it can't be used yet, and the
// key for it. Also the round button that reloads.
#pragma once
#include <array>

#include "Systems/UI/soft_controls.h"

class item_icon;

class quick_bar : public Control {
public:
    // "primary_weapon", "secondary_weapon", "melee", "grenade", "medicine".
    static constexpr size_t SLOTS = 5;
    // For slots of that side.
    static constexpr double bar_width(double side) { return side * SLOTS + 36; }

    quick_bar();

    // The slot's key.
    Signal<std::string> chosen;

    void update_profile(const Value& profile);
    // At the wheel there is no hand for anything but medicine.
    void set_driving(bool driving);
    // After the player has bound other keys. Without a keyboard there is nothing to show.
    void refresh_hotkeys();

protected:
    void assemble() override { refresh_hotkeys(); }
    void update(double seconds) override;
    void arrange() override;

private:
    class slot_button;
    struct Slot {
        slot_button* button;
        // What lies in it; its owner is the button.
        Control* art = nullptr;
        item_icon* icon = nullptr;
        std::string shown;
        int64_t seconds = -1;
        bool empty = true;
        bool active = false;
    };

    void _fill(size_t index, const Value& item);
    void _count_down();
    void _write_captions();
    double _side() const;

    std::array<Slot, SLOTS> _slots;
    Value _profile;
    // On the server's clock.
    double _now = 0;
};

class reload_button : public soft_button {
public:
    reload_button();

protected:
    bool hit(Point place) const override;
    void draw(Canvas& canvas) override;
};
