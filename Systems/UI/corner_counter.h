// corner_counter.h
// A small plate with a figure that stands over every screen, if the player wants it. He moves and resizes it like the
// field's controls.
#pragma once
#include <string>

#include "Platform/Interface/surface.h"
#include "Systems/Field/control_layout.h"
#include "Systems/UI/safe_layout.h"

class Panel;
class soft_label;

class corner_counter : public Layer, public safe_layout::Listener, public control_layout::Listener {
public:
    void refresh_preferences();
    void safe_layout_changed() override { apply_control_layout(); }
    void apply_control_layout() override;

protected:
    // The preference that shows it, and its key among the field's controls.
    corner_counter(const char* preference, const char* key);

    void enter() override { refresh_preferences(); }
    // It was switched on, or is to count anew.
    virtual void begin() = 0;
    // The plate is that high now.
    virtual void fit_content(double height);

    Panel* plate;
    soft_label* caption;

private:
    const char* _preference;
    const char* _key;
    // The safe area.
    Control* _frame;
};

template <class Counter>
void install_counter(const char* name) {
    WindowSurface* root = WindowSurface::current();
    if (!root)
        return;
    if (auto* standing = root->child<Counter>(name))
        return standing->refresh_preferences();
    root->add<Counter>()->set_name(name);
}
