// premium_info.h
// Opens under the character's name: how long premium time goes on, and what it gives. "ЗАКРЫТЬ", Escape, a phone's
// "back" and a press beside it close it.
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Interface/popup.h"
#include "Systems/UI/safe_layout.h"

class Panel;
class soft_label;

class premium_info : public Popup, public safe_layout::Listener {
public:
    // The profile as it is when the player asks, and the name that he pressed.
    premium_info(Value profile, Control* anchor);
    void safe_layout_changed() override { relayout(); }

protected:
    void assemble() override;
    void arrange() override;

private:
    const Value _profile;
    const Weak<Control> _anchor;
    Panel* _panel;
};
