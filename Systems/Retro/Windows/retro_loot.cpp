#include "Systems/Retro/Windows/retro_loot.h"

#include "Systems/UI/safe_layout.h"

Held<Scaled> retro_loot::enlarged(Held<Control> panel, Fill across, double on_desktop) {
    auto holder = make<Scaled>(safe_layout::phone() ? PHONE_SCALE : on_desktop);
    holder->set_name(panel->name() + "Holder");
    holder->set_fill(across, Fill::start);
    holder->add(std::move(panel));
    return holder;
}

Held<soft_label> retro_loot::label(std::string text, int size, const Colour& colour) {
    auto label = FieldTheme::label(std::move(text), size, colour);
    label->override("shadow_color", rgb(0, 0.8f));
    return label;
}

Held<soft_button> retro_loot::button(std::string text, int size) {
    auto button = make<soft_button>(std::move(text));
    button->override("font_size", static_cast<double>(size));
    return button;
}
