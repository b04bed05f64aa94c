#include "Systems/UI/item_grid.h"

#include "Data/Models/item_catalog.h"
#include "Systems/Landscape/presentation_icon.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr double GAP = 4;
constexpr Colour GREY = rgb(0x808080);

class item_cell : public soft_button {
public:
    item_cell(const Value& item, double least) {
        set_least(least, 0);
        const bool filled = item.has("definition_id");
        FieldTheme::slot_button(*this, filled);
        set_enabled(filled);
        if (!filled)
            return;
        const Value definition = item_catalog::definition(item["definition_id"].text());
        _title = definition["name"].text();
        _icon = add<presentation_icon>(definition, item);
    }

    void show(const Value& item, const std::string& objection, bool marked, bool open) {
        if (!_icon)
            return;
        if (!same(item, _item))
            _icon->update_condition(item);
        _item = item;
        set_tooltip(objection.empty() ? _title : _title + " · " + objection);
        _icon->set_tint(objection.empty() ? Colour() : GREY);
        FieldTheme::selection(*this, marked, 4);
        set_enabled(open);
    }
    const Value& item() const { return _item; }

protected:
    double least_height(double width) override { return width; }

private:
    std::string _title;
    item_icon* _icon = nullptr;
    Value _item;
};

}

item_grid::item_grid(int columns, double least_cell) : _least_cell(least_cell) {
    set_columns(columns);
    set_even(true);
    set_gaps(GAP, GAP);
}

void item_grid::show_items(const Value& items, int64_t places) {
    _items = items;
    for (auto place = static_cast<int64_t>(items.size()); place < places; place++)
        _items.add(Value::record({{"instance_id", "empty_" + std::to_string(place)}}));
    _show();
}

void item_grid::mark(const std::string& instance) {
    if (instance == _marked)
        return;
    _marked = instance;
    _show();
}

void item_grid::set_open(bool open) {
    if (open == _open)
        return;
    _open = open;
    _show();
}

void item_grid::_show() {
    show(
        _items, [](const Value& item) { return item["instance_id"].text(); },
        [this](const Value& item) {
            auto cell = make<item_cell>(item, _least_cell);
            cell->pressed.connect(this, [this, it = cell.get()] { chosen.emit(it->item()); });
            return cell;
        },
        [this](item_cell& cell, const Value& item) {
            const bool marked = !_marked.empty() && item["instance_id"].view() == _marked;
            cell.show(item, objection && item.has("definition_id") ? objection(item) : "", marked, _open);
        });
}
