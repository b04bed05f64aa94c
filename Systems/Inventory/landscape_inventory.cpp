#include "Systems/Inventory/landscape_inventory.h"

#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Inventory/empty_inventory_cell.h"
#include "Systems/Landscape/concept_layout.h"

namespace {

constexpr double CELL = 64;
constexpr double GAP = 4;
constexpr int ACROSS = 5;

// A place in the bag, filled or not.
class bag_cell : public soft_button {
public:
    explicit bag_cell(const Value& item) {
        set_least(CELL, 0);
        const bool filled = item.has("definition_id");
        FieldTheme::slot_button(*this, filled);
        set_enabled(filled);
        if (!filled)
            return;
        const Value definition = item_catalog::definition(item["definition_id"].text());
        set_tooltip(definition["name"].text());
        _icon = add<item_icon>(definition, item);
    }
    void show(const Value& item, bool chosen) {
        if (!_icon)
            return;
        if (!same(item, _item))
            _icon->update_condition(item);
        _item = item;
        FieldTheme::selection(*this, chosen, 4);
    }

protected:
    double least_height(double width) override { return width; }

private:
    item_icon* _icon = nullptr;
    Value _item;
};

}

landscape_inventory::landscape_inventory() {
    set_name("LandscapeInventory");
    set_gap(10);
    set_stretch(1, 1);
}

void landscape_inventory::assemble() {
    auto* heading = add<Row>();
    heading->add(FieldTheme::label("РЮКЗАК", 28))->set_stretch(1);
    _load = heading->add(FieldTheme::label("", 20, FieldTheme::MUTED));
    _scroll = concept_layout::hinted_scroll(*this);
    _cells = _scroll->add<ShownList>();
    _cells->set_columns(ACROSS);
    _cells->set_even(true);
    _cells->set_gaps(GAP, GAP);
    _show();
}

void landscape_inventory::update_profile(const Value& newer) {
    const Value before = std::exchange(profile, newer);
    if (same(before["inventory"], profile["inventory"]) && same(before["equipment"], profile["equipment"]))
        return;
    _show();
    if (!_inspector)
        return;
    // What is looked at may have changed, or be gone.
    Value now = _slot.empty() ? Value() : profile["equipment"][_slot];
    for (const Value& item : profile["inventory"].items())
        if (_slot.empty() && item["instance_id"] == _item["instance_id"])
            now = item;
    if (now.is_null())
        hide_inspector();
    else if (now != _item)
        _inspect(now, _slot);
}

void landscape_inventory::_show() {
    _load->set_text(inventory_capacity::summary(profile));
    Value list = profile["inventory"];
    const auto places = std::max<size_t>(static_cast<size_t>(inventory_capacity::slots_maximum(profile)), list.size());
    for (size_t place = list.size(); place < places; place++)
        list.add(Value::record({{"instance_id", "empty_" + std::to_string(place)}}));
    const std::string chosen = _slot.empty() ? _item["instance_id"].text() : "";
    _cells->show(
        list, [](const Value& item) { return item["instance_id"].text(); },
        [this](const Value& item) {
            auto cell = make<bag_cell>(item);
            cell->pressed.connect(this, [this, id = item["instance_id"].text()] {
                for (const Value& one : profile["inventory"].items())
                    if (one["instance_id"].view() == id)
                        return _inspect(one, "");
            });
            return cell;
        },
        [&chosen](bag_cell& cell, const Value& item) {
            cell.show(item, !chosen.empty() && item["instance_id"] == chosen);
        });
}

void landscape_inventory::inspect_slot(const std::string& slot) {
    const Value worn = profile["equipment"][slot];
    if (worn.has("definition_id"))
        _inspect(worn, slot);
}

// The inspector
// --------------------------------------------------------------------------------------------------------

void landscape_inventory::_inspect(const Value& item, const std::string& slot) {
    const bool opens = !_inspector;
    _item = item;
    _slot = slot;
    if (opens) {
        _inspector = (_place ? _place : this)->add<Panel>();
        _inspector->set_name("ItemInspector");
        _inspector->set_style(FieldTheme::plaque(12));
        _inspector->fill_parent();
    }
    _fill_inspector();
    _show();
    if (opens)
        inspection_changed.emit(true);
}

void landscape_inventory::_fill_inspector() {
    _inspector->clear();
    auto* column = _inspector->add<Column>();
    auto* row = column->add<Row>();
    row->set_gap(24);
    row->set_stretch(1, 1);
    auto picture = concept_layout::icon(_item, {280, 280});
    picture->set_fill(Fill::whole, Fill::center);
    row->add(std::move(picture));
    auto* facts = concept_layout::hinted_scroll(*row)->add<Column>();
    facts->set_gap(6);
    concept_layout::item_facts(*facts, _item);
    auto* answers = column->add<Row>();
    _use = concept_layout::button(*answers, "Использовать",
                                  [this] { action_requested.emit("use", _item["instance_id"].text(), _slot); });
    FieldTheme::primary(*_use);
    concept_layout::button(*answers, "Закрыть", [this] { hide_inspector(); });
    for (Node* button : answers->children())
        static_cast<soft_button*>(button)->set_stretch(1);
    set_busy(_busy);
}

void landscape_inventory::hide_inspector() {
    if (!_inspector)
        return;
    _inspector->free_later();
    _inspector = nullptr;
    _use = nullptr;
    _item = {};
    _slot.clear();
    _show();
    inspection_changed.emit(false);
}

void landscape_inventory::set_busy(bool busy) {
    _busy = busy;
    if (_use)
        _use->set_enabled(!busy && item_catalog::definition_of(_item).has("consumable"));
}
