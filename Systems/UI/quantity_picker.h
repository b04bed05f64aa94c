// quantity_picker.h
// Chooses a whole number from 1 to `maximum`: a slider between minus and plus.
//
// A picker that looks otherwise overrides `assemble` and `show_value`.
#pragma once
#include "Platform/Interface/range.h"
#include "Systems/UI/ui_theme.h"

class quantity_picker : public Column {
public:
    explicit quantity_picker(int64_t maximum = 1, int64_t initial = 1);

    int64_t maximum() const { return _maximum; }
    int64_t value() const { return _value; }
    // By the player.
    Signal<int64_t> amount_changed;

    // Before it enters the tree: larger for fingers, in a window of its own.
    void set_large() { _large = true; }

protected:
    void assemble() override;
    virtual void show_value();
    void choose(int64_t value);
    // A button that adds so much.
    Held<soft_button> step_button(int by);

private:
    int64_t _maximum;
    int64_t _value;
    bool _large = false;
    soft_label* _caption = nullptr;
    Slider* _slider = nullptr;
};
