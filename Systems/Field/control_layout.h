// control_layout.h
// Where the field's movable controls stand: by default, and as the player moved, resized and faded them.
#pragma once
#include <string_view>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

class Control;

namespace control_layout {

// Whoever places himself joins the group, and is told when the player has changed the layout.
constexpr const char* LISTENERS = "field_controls";
class Listener {
public:
    virtual ~Listener() = default;
    virtual void apply_control_layout() = 0;
    // The player has bound other keys.
    virtual void apply_key_bindings() {}
};

// What the player changed, by the control's key: `scale`, `opacity`, and `center` in shares of the area.
Value read();
Rect rect(std::string_view key, Size area, const Value& values);
// Under a parent of that size.
void place(Control& control, std::string_view key, Size area, const Value& values);

}
