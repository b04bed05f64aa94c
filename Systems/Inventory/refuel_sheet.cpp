#include "Systems/Inventory/refuel_sheet.h"

#include <algorithm>

#include "Data/Models/item_catalog.h"
#include "Data/Models/transport_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/range.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/floating_panel.h"
#include "Systems/UI/safe_frame.h"

namespace {

constexpr int NUMBER = 30;
// Litres; less is nothing.
constexpr double DROP = 0.000001;

}

refuel_sheet::refuel_sheet(const Value& profile, const Value& vehicle)
    : Popup(NUMBER),
      _profile(profile),
      _vehicle(vehicle),
      _room(
          std::max(0.0, transport_model::vehicle_rules(vehicle)["tank_liters"].real() - vehicle["fuel_liters"].real())),
      _supply(transport_model::supply(profile)) {
    set_shade(rgb(0, 0.72f));
    set_closes_outside(true);
}

std::string refuel_sheet::_reason() const {
    if (!_profile["travel"]["journey"].is_null())
        return "Остановитесь перед заправкой.";
    if (!_profile["adventure"]["encounter"].is_null())
        return "Сначала закончите встречу.";
    return _room <= DROP ? "Бак полон." : _supply <= DROP ? "В рюкзаке нет бензина." : "";
}

void refuel_sheet::assemble() {
    auto* panel = add<safe_frame>(Size{620, 0}, 16)->add<Panel>();
    panel->set_name("ItemActionSheet");
    panel->set_style(FieldTheme::plaque(18));
    floating_panel::attach(*panel);
    auto* column = panel->add<Column>();
    column->set_gap(14);
    concept_layout::text(*column, "Заправить: " + item_catalog::definition_of(_vehicle)["name"].text(), 28,
                         FieldTheme::GOLD);
    concept_layout::text(*column, worded("В баке: %s / %s л", short_decimals(_vehicle["fuel_liters"].real(), 2),
                                         fixed(transport_model::vehicle_rules(_vehicle)["tank_liters"].real(), 1)));
    _amount = concept_layout::text(*column, "", 22);
    _amount->set_name("RefuelAmount");
    const double most = std::min(_supply, _room);
    _slider = column->add<Slider>();
    _slider->set_name("RefuelSlider");
    _slider->set_range(0, most);
    _slider->set_value(most);
    _slider->changed.connect(this, [this] { _show_amount(); });
    if (const std::string reason = _reason(); !reason.empty())
        concept_layout::text(*column, reason, 20, FieldTheme::GOLD);
    auto* answers = column->add<Row>();
    _ok = concept_layout::button(*answers, "Заправить", [this] {
        confirmed.emit(_slider->value());
        free_later();
    });
    _ok->set_name("ConfirmRefuel");
    FieldTheme::primary(*_ok);
    concept_layout::button(*answers, "Отмена", [this] { dismiss(); })->set_name("CancelRefuel");
    for (Node* answer : answers->children()) {
        static_cast<soft_button*>(answer)->set_least(0, 64);
        static_cast<soft_button*>(answer)->set_stretch(1);
    }
    _show_amount();
}

void refuel_sheet::_show_amount() {
    _amount->set_text(worded("%s л / %s л в рюкзаке", short_decimals(_slider->value(), 2), short_decimals(_supply, 2)));
    _ok->set_enabled(_slider->value() > DROP && _reason().empty());
}
