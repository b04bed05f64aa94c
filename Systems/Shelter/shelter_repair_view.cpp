#include "Systems/Shelter/shelter_repair_view.h"

#include <cmath>

#include "Data/Models/item_catalog.h"
#include "Data/Models/server_time.h"
#include "Data/Models/shelter_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Landscape/concept_layout.h"

shelter_repair_view::shelter_repair_view(Value its_profile) : _profile(std::move(its_profile)) {
    set_name("ShelterRepair");
    set_updating(true);
    set_stretch(1, 1);
    _left = concept_layout::note(*this, "", 24, FieldTheme::GOLD);
    Scroll* scroll = concept_layout::hinted_scroll(*this, scroll_hint::WALLPAPER);
    auto* column = scroll->add<Column>();
    _nothing = concept_layout::text(*column, "Всё в порядке: чинить нечего.", 24, FieldTheme::MUTED);
    _worn = column->add<ShownList>();
    _worn->set_column_width(520, 1, 2);
    _worn->set_even(true);
    _worn->set_gaps(8, 8);
    _show_left();
    _show_worn();
}

void shelter_repair_view::update_profile(const Value& newer) {
    _profile = newer;
    _show_left();
    _show_worn();
}

void shelter_repair_view::set_busy(bool busy) {
    _busy = busy;
    _show_worn();
}

void shelter_repair_view::update(double seconds) {
    _since += seconds;
    if (_since < 1)
        return;
    _since = 0;
    _show_left();
}

void shelter_repair_view::_show_left() {
    const Value allowed = shelter_model::repairs(_profile, server_time(_profile));
    std::string line =
        worded("Бесплатный ремонт: осталось %d из %d в этот час", allowed["left"].whole(), allowed["limit"].whole());
    if (allowed["left"].whole() == 0) {
        const auto next = static_cast<int64_t>(std::ceil(allowed["next_in"].real()));
        line += worded(" · следующий через %d мин %02d с", next / 60, next % 60);
        // One comes free while he waits.
    } else if (!_busy && _worn->children().size() > 0) {
        _show_worn();
    }
    _left->set_text(std::move(line));
}

void shelter_repair_view::_show_worn() {
    Value worn = Value::list();
    for (const Value& item : _profile["inventory"].items())
        if (item["condition"].real(100) < 100 && item_catalog::durable(item["definition_id"].view()))
            worn.add(item);
    worn.sort([](const Value& a, const Value& b) { return a["condition"].real() < b["condition"].real(); });
    const bool is_open = !_busy && shelter_model::repairs(_profile, server_time(_profile))["left"].whole() > 0;
    _nothing->set_visible(worn.empty());
    _worn->show(
        worn, [](const Value& item) { return item["instance_id"].text() + std::to_string(item["condition"].real()); },
        [this](const Value& item) {
            auto row = make<soft_button>();
            row->set_align(Align::left);
            row->set_least(0, 76);
            row->override("font_size", 24.0);
            row->set_icon(item_icon::texture_for(item_catalog::definition_of(item)), 56);
            FieldTheme::list_row(*row, false);
            row->pressed.connect(this, [this, asked = Value::record({{"instance_id", item["instance_id"]},
                                                                     {"condition", item["condition"].real()}})] {
                if (!_busy)
                    action_requested.emit("shelter_repair", asked);
            });
            return row;
        },
        [is_open](soft_button& row, const Value& item) {
            row.set_text(worded("%s · %.0f%%  →  100%%", item_catalog::definition_of(item)["name"].text(),
                                item["condition"].real()));
            row.set_enabled(is_open);
        });
}
