/*
 * Keeps a grid of cells in step with a list of things. The public setters store their part of the
 * state and call _show, which gives the list a name for each thing, a way to make its cell and a
 * way to bring that cell up to date. A press leaves through chosen, with the thing the cell was
 * last given. The caption callback also decides how a cell is built, so a later change of it would
 * not rebuild the cells already there.
 */
#include "Systems/UI/item_grid.h"

#include "Data/Models/item_catalog.h"
#include "Platform/Interface/series.h"
#include "Systems/Landscape/presentation_icon.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr double GAP = 4;
constexpr Colour GREY = rgb(0x808080);

// A definition that the thing brings along goes before the catalogue's.
Value definition_of(const Value& item) {
    return item.has("definition") ? item["definition"] : item_catalog::definition(item["definition_id"].text());
}

// The four faint discs lie over one another, so the glow grows stronger towards the middle.
void draw_glow(Canvas& canvas, Size size) {
    const Point middle = size / 2;
    for (const double radius : {16.0, 13.0, 10.0, 8.0})
        canvas.disc(middle, radius, {1, 0.43f, 0.1f, 0.09f});
    canvas.disc(middle, 6, rgb(0xf4a34e));
    canvas.disc(middle - Point{1, 1}, 2, rgb(0xffdc91));
}

class item_cell : public soft_button {
public:
    // Builds the parts that stay for the cell's life. Without a definition it returns before _icon
    // is made, and that null _icon is how show knows a bare slot.
    item_cell(const Value& item, double least, bool with_caption) {
        set_least(least, 0);
        const Value definition = definition_of(item);
        FieldTheme::slot_button(*this, !definition.empty());
        set_enabled(!definition.empty());
        if (definition.empty())
            return;
        set_name("Cell_" + item["instance_id"].text());
        _title = definition["name"].text();
        Control* place = this;
        if (with_caption) {
            auto* column = add<Column>();
            // The column lies over the button and must let the mouse through to it.
            column->set_pointer(Pointer::ignores);
            column->set_gap(0);
            place = column;
        }
        _icon = place->add<presentation_icon>(definition, item);
        _icon->set_stretch(1, 1);
        if (with_caption) {
            _caption = place->add(FieldTheme::label("", 20));
            _caption->set_align(Align::center);
            _caption->set_most_lines(1);
        }
        _mark = add<Drawing>(draw_glow);
        _mark->set_name("EquippedMark");
        _mark->anchor({{0, 1, 0, 1}, {2, -46, 38, -10}});
    }

    void show(const Value& item, const std::string& objection, bool in_use, bool marked, bool open) {
        // A bare slot leaves before set_enabled below, so opening the grid doesn't make it
        // pressable.
        if (!_icon)
            return;
        // The old thing is compared before it is replaced below; the other way round the condition
        // would never be updated.
        if (!same(item, _item))
            _icon->update_condition(item);
        _item = item;
        _mark->set_visible(in_use);
        set_tooltip(objection.empty() ? _title : _title + " · " + objection);
        _icon->set_tint(objection.empty() ? Colour() : GREY);
        FieldTheme::selection(*this, marked, 4);
        set_enabled(open);
    }
    void set_caption(std::string caption) {
        if (_caption)
            _caption->set_text(std::move(caption));
    }
    const Value& item() const { return _item; }
    void set_most_height(double height) {
        if (height == _most_height)
            return;
        _most_height = height;
        relayout();
    }

protected:
    // As high as wide, plus a line for the caption, up to the limit from show_rows; a limit of 0
    // means none. At width 80 with a caption line of 24 that is 104, or 70 under a limit of 70.
    double least_height(double width) override {
        const double own = width + (_caption ? _caption->line_height() : 0);
        return _most_height > 0 ? std::min(own, _most_height) : own;
    }

private:
    double _most_height = 0;
    std::string _title;
    item_icon* _icon = nullptr;
    soft_label* _caption = nullptr;
    Drawing* _mark = nullptr;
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
    // Names by position keep the empty cells apart: 3 things in 5 places add empty_3 and empty_4.
    // With more things than places nothing is added and nothing is dropped.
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

void item_grid::show_rows(int rows, double height) {
    // Four rows in a height of 300 give (300 - 12) / 4 = 72. Ten rows would give 26, but with a
    // least cell of 64 the height stops at 32. There must be at least one row.
    const double cell = std::max(_least_cell / 2, std::floor((height - GAP * (rows - 1)) / rows));
    if (cell == _most_height)
        return;
    _most_height = cell;
    _show();
}

void item_grid::_show() {
    show(
        _items, [](const Value& item) { return item["instance_id"].text(); },
        [this](const Value& item) {
            auto cell = make<item_cell>(item, _least_cell, caption != nullptr);
            // The handler asks the cell for its thing at the moment of the press, since show may
            // have replaced the one it was made with.
            cell->pressed.connect(this, [this, it = cell.get()] { chosen.emit(it->item()); });
            return cell;
        },
        [this](item_cell& cell, const Value& item) {
            const bool marked = !_marked.empty() && item["instance_id"].view() == _marked;
            cell.set_most_height(_most_height);
            // Filled-up places have no definition_id and are not asked for an objection; in_use
            // and caption do get them and must cope with a record that holds only an instance_id.
            cell.show(item, objection && item.has("definition_id") ? objection(item) : "", in_use && in_use(item),
                      marked, _open);
            if (caption)
                cell.set_caption(caption(item));
        });
}
