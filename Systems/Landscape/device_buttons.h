// device_buttons.h
// What the player can press wherever he is: his character, and the device itself. They stand at the end of the header,
// with a cross for the page, and in the lower right corner of the field.
#pragma once
#include <string>

#include "Platform/Interface/layer.h"
#include "Systems/UI/soft_controls.h"

class count_chip;

class device_buttons {
public:
    // "character" or "menu".
    Signal<std::string> chosen;

    // The buttons of one place.
    struct Pair {
        soft_button* character;
        soft_button* menu;
        count_chip* attention;
    };
    Pair make(Control& parent, double picture);

    struct State {
        bool character = true;
        bool menu = true;
        // Something waits in one of the apps.
        bool attention = false;
        // The page on the screen.
        std::string page = {};
    };
    void show(const State& state);

private:
    std::vector<Pair> _pairs;
};

// The corner of the field; fingers only.
class field_corner : public Layer {
public:
    // `area` is what the field fills.
    field_corner(device_buttons& buttons, Control& area);

protected:
    void arrange() override;

private:
    const Weak<Control> _area;
    device_buttons::Pair _pair;
};
