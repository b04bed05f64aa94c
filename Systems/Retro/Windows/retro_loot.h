// retro_loot.h
// What fields' windows over the first-person view are made of: letters with a shadow, buttons, and a holder that
// enlarges a panel on phones.
#pragma once
#include "Platform/Interface/scaled.h"
#include "Systems/UI/ui_theme.h"

namespace retro_loot {

inline constexpr Colour TEXT{0.88f, 0.85f, 0.78f}, MUTED{0.73f, 0.7f, 0.62f};
constexpr double PHONE_SCALE = 1.4;

// Named after the panel. It stands above in its slot, and on that side. On phones it is enlarged.
Held<Scaled> enlarged(Held<Control> panel, Fill across = Fill::start, double on_desktop = 1);
Held<soft_label> label(std::string text, int size, const Colour& colour = TEXT);
Held<soft_button> button(std::string text, int size = 24);

}
