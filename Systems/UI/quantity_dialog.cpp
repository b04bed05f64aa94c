#include "Systems/UI/quantity_dialog.h"

#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/floating_panel.h"
#include "Systems/UI/safe_frame.h"

using namespace FieldTheme;

namespace {

constexpr int NUMBER = 32;
constexpr Size BUTTON{230, 70};

soft_button* add_answer(Row& row, const char* name, const std::string& caption) {
    auto* button = row.add<soft_button>(caption);
    button->set_name(name);
    button->set_wrapped(true);
    button->set_least(0, BUTTON.y);
    button->set_wanted_width(BUTTON.x);
    button->set_stretch(1);
    return button;
}

}

quantity_dialog::quantity_dialog() : Popup(NUMBER) {
    set_shade(rgb(0, 0.72f));
}

void quantity_dialog::assemble() {
    auto* panel = add<safe_frame>(Size{620, 0}, 16)->add<Panel>();
    panel->set_name("QuantityDialog");
    panel->set_style(plaque(24));
    panel->set_least(0, 350);
    floating_panel::attach(*panel);
    auto* column = panel->add<Column>();
    column->set_gap(14);
    column->set_align(Fill::center);

    auto* title = column->add(label(heading, 30, GOLD));
    title->set_wrapped(true);
    title->set_align(Align::center);

    auto* what = column->add<Row>();
    what->set_gap(18);
    what->add(concept_layout::icon(item, {100, 110}))->set_fill(Fill::whole, Fill::center);
    const std::string name = item_catalog::peek(item["definition_id"].text())["name"].text();
    concept_layout::text(*what, explanation.empty() ? name : name + "\n" + explanation, 22);

    auto choice = make<quantity_picker>(item["quantity"].whole(1));
    choice->set_large();
    picker = column->add(std::move(choice));
    if (unit_price >= 0) {
        _total = column->add(label("", 26, GOLD));
        _total->set_align(Align::center);
        _show_total(picker->value());
        picker->amount_changed.connect(this, &quantity_dialog::_show_total);
    }

    auto* answers = column->add<Row>();
    answers->set_gap(16);
    answers->set_fill(Fill::center, Fill::whole);
    auto* yes = add_answer(*answers, "ConfirmQuantity", confirm_text);
    primary(*yes);
    yes->pressed.connect(this, [this] {
        confirmed.emit(picker->value());
        free_later();
    });
    auto* no = add_answer(*answers, "CancelQuantity", "Отмена");
    no->pressed.connect(this, [this] { dismiss(); });
    detail_dialog::write_alike(*yes, *no);
}

void quantity_dialog::_show_total(int64_t quantity) {
    _total->set_text(worded("Итого: %d ₽", unit_price * quantity));
}
