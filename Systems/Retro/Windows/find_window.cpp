#include "Systems/Retro/Windows/find_window.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Retro/Windows/retro_loot.h"
#include "Systems/UI/notification_layout.h"
#include "Systems/UI/text_scale.h"

namespace {

constexpr int LAYER = 60;
constexpr double ROW = 92, EDGE = 16, WIDTH = 520;

std::string notes(const Value& item) {
    std::string text = worded("×%d", item["quantity"].whole(1)) + "  " +
                       inventory_capacity::format_mass(inventory_capacity::item_mass(item));
    const double condition = item["condition"].real(100);
    if (condition < 100 && item_catalog::durable(item["definition_id"].view()))
        text += worded("  состояние %d%%", std::lround(condition));
    return text;
}

}

find_window::find_window(std::string name, std::string title)
    : Layer(LAYER), _name(std::move(name)), _title_text(std::move(title)) {
    set_name(_name);
    set_pointer(Pointer::ignores);
}

void find_window::assemble() {
    join_group(safe_layout::LISTENERS);
    auto panel = make<Panel>();
    panel->set_name(_name + "Panel");
    panel->set_style(FieldTheme::plaque(14));
    panel->set_least(WIDTH, 0);
    auto* column = panel->add<Column>();
    column->set_gap(8);

    auto* head = column->add<Row>();
    _title = head->add(retro_loot::label(_title_text, 30));
    _title->set_most_lines(1);
    _title->set_stretch(1);
    auto* close = head->add(retro_loot::button("✕"));
    close->set_name(_name + "Close");
    close->set_tooltip("Закрыть");
    close->set_least(46, 46);
    close->pressed.connect(this, [this] { closed.emit(); });
    _timer = column->add(retro_loot::label({}, 20, retro_loot::MUTED));
    _timer->set_name(_name + "Timer");
    _list = column->add<Scroll>();
    _rows = _list->add<Column>();
    _rows->set_gap(6);
    _weight = column->add(retro_loot::label({}, 18, retro_loot::MUTED));
    _weight->set_name(_name + "Weight");
    auto* all = column->add(retro_loot::button("ЗАБРАТЬ ВСЁ"));
    all->set_name(_name + "TakeAll");
    all->set_least(0, 44);
    all->pressed.connect(this, [this] {
        std::vector<std::string> instances;
        const Value items = entry()["items"];
        for (const Value& item : items.items())
            instances.push_back(item["instance_id"].text());
        if (!instances.empty())
            take(instances);
    });

    _holder = add(retro_loot::enlarged(std::move(panel)));
    _holder->needs_changed.connect(this, &find_window::_place);
    show();
    set_updating(true);
}

void find_window::set_title(const std::string& title) {
    _title_text = title;
    if (_title)
        _title->set_text(title);
}

bool find_window::show() {
    if (!_holder)
        return true;
    const Value lies = entry();
    const Value& items = lies["items"];
    if (items.empty())
        return false;
    if (!(items == _items)) {
        _items = items;
        changed(lies);
        _rows->clear();
        for (const Value& item : items.items())
            _rows->add(_row(item));
    }
    _weight->set_text(worded("Рюкзак: %s из %s", inventory_capacity::format_mass(inventory_capacity::used(profile)),
                             inventory_capacity::format_mass(inventory_capacity::maximum(profile))));
    _place();
    return true;
}

Held<Control> find_window::_row(const Value& item) {
    const std::string instance = item["instance_id"].text(), id = item["definition_id"].text();
    auto row = make<Row>();
    row->set_name("Row_" + instance);
    row->set_gap(12);
    row->add(concept_layout::icon(item, {64, 64}));
    auto* texts = row->add<Column>();
    texts->set_stretch(1);
    texts->set_fill(Fill::whole, Fill::center);
    texts->add(retro_loot::label(item_catalog::peek(id)["name"].text(id), 24))->set_most_lines(1);
    texts->add(retro_loot::label(notes(item), 20, retro_loot::MUTED));
    auto* button = row->add(retro_loot::button("ВЗЯТЬ"));
    button->set_name("Take_" + instance);
    button->set_least(140, 52);
    button->set_fill(Fill::whole, Fill::center);
    button->pressed.connect(this, [this, instance] { take({instance}); });
    return row;
}

void find_window::_place() {
    if (!_holder)
        return;
    const Rect safe = safe_layout::rect().grown(-EDGE);
    const double width = _holder->width_needed(), factor = _holder->factor();
    // Four finds, or as many as there is room for beside the rest.
    const double others = _holder->height_needed(width) / factor - _list->least().y;
    const double wanted = ROW * text_scale::factor() * static_cast<double>(std::min<size_t>(4, _items.size()));
    _list->set_least(0, std::max(ROW, std::min(wanted, std::floor(safe.height / factor - others))));
    const double height = _holder->height_needed(width);
    _holder->put({safe.x, safe.y + std::max(0.0, (safe.height - height) / 2), width, height});
    notification_layout::cover_left(_name, safe.x + width);
}

void find_window::leave() {
    notification_layout::cover_left(_name, 0);
    Layer::leave();
}

void find_window::update(double) {
    const Value lies = entry();
    if (lies["items"].empty())
        return closed.emit();
    _timer->set_text(time_text(static_cast<int64_t>(std::ceil(std::max(0.0, seconds_left(lies))))));
}
