#include "Systems/Trading/market_quantity.h"

#include <string>

#include "Platform/Interface/panel.h"

namespace {

constexpr double SIDE = 40, WIDTH = 136, GAP = 3;

}

void market_quantity::assemble() {
    set_least(WIDTH, SIDE);
    auto* row = add<Row>();
    row->set_gap(GAP);
    row->add(step_button(-1))->set_least(SIDE, SIDE);
    auto* well = row->add<Panel>();
    well->set_style(FieldTheme::box(rgb(0x0c100c), FieldTheme::BORDER, 7, 3));
    well->set_stretch(1);
    well->set_pointer(Pointer::ignores);
    _number = well->add(FieldTheme::label("", 22, FieldTheme::GOLD));
    _number->set_align(Align::center);
    row->add(step_button(1))->set_least(SIDE, SIDE);
    show_value();
}

void market_quantity::show_value() {
    _number->set_text(std::to_string(value()));
}
