// safe_area.h
// What the game's pages stand in: the window without cutouts, rounded corners and a phone's keyboard. When the keyboard
// comes up over a field, the lists around the field scroll to it.
#pragma once
#include "Platform/Interface/panel.h"
#include "Platform/Scene/task.h"
#include "Systems/UI/safe_layout.h"

class safe_area : public Margin, public safe_layout::Listener {
public:
    // Kept free around the page.
    static constexpr double RIM = 8;

    safe_area();
    void safe_layout_changed() override;

protected:
    void assemble() override { safe_layout_changed(); }

private:
    Task<> _reveal_focused_field();
};
