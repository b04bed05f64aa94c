// corner_counter.h
// A small plate with a figure that stands over every screen, if the player wants it. He moves and resizes it like the
// field's controls.
#pragma once
#include "Platform/Interface/layer.h"
#include "Systems/Field/control_layout.h"
#include "Systems/UI/safe_layout.h"

class Panel;
class soft_label;

class corner_counter : public Layer, public safe_layout::Listener, public control_layout::Listener {
public:
    // After a change of the settings.
    void refresh_preferences();
    void safe_layout_changed() override { relayout(); }
    void apply_control_layout() override;

protected:
    // The preference that shows it, and its key among the field's controls.
    corner_counter(const char* preference, const char* key, std::string unknown);

    void assemble() override;
    void arrange() override;
    virtual void begin() = 0;

    Panel* plate = nullptr;
    soft_label* caption = nullptr;

private:
    const char* _preference;
    const char* _key;
    std::string _unknown;
    Control* _frame = nullptr;
    Value _layout;
};
