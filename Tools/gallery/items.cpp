// Every item of the game, and what its picture tells about it.
#include "Data/Models/item_catalog.h"
#include "Platform/Interface/flow.h"
#include "Systems/Inventory/empty_inventory_cell.h"
#include "Systems/Landscape/concept_layout.h"
#include "Tools/gallery/page.h"

namespace {

// One gap serves both directions, between items in a line and between lines.
Flow* flow_of(Control& parent, double gap) {
    auto* flow = parent.add<Flow>();
    flow->set_gaps(gap, gap);
    return flow;
}

void add_item(Control& parent, const char* id, const char* key = "", Value value = {}, double side = 96) {
    Value item = Value::record({{"definition_id", id}});
    // An empty key means a bare item with nothing but its definition, so the value is then
    // ignored. Otherwise a single property such as condition or quantity is added.
    if (*key)
        item.set(key, std::move(value));
    // Filling from the start both ways keeps the icon at the side asked for instead of stretching
    // it over the flow's line.
    parent.add(concept_layout::icon(item, {side, side}))->set_fill(Fill::start, Fill::start);
}

}

void show_items(Column& page) {
    auto* flow = flow_of(page, 3);
    // The whole catalogue is walked in its own order, so a new item appears here without any
    // change to this page.
    for (const Value& definition : item_catalog::all_items().items())
        flow->add<item_icon>(definition, Value(), false)->set_least(50, 50);
}

void show_item_marks(Column& page) {
    auto* rarities = flow_of(*section(page, "От обычного до легендарного"), 10);
    for (const char* id : {"empty_bottle", "tt", "gyurza", "kolos_governor", "lens_chest"})
        add_item(*rarities, id);
    auto* wear = flow_of(*section(page, "Износ: 100, 51, 50, 21, 20, 1 и 0 %"), 10);
    // The neighbours 51 and 50, 21 and 20, 1 and 0 differ by one point, so a change of look
    // between them shows side by side.
    for (const int condition : {100, 51, 50, 21, 20, 1, 0})
        add_item(*wear, "assault_rifle", "condition", condition);
    auto* counts = flow_of(*section(page, "Вода и количество"), 10);
    add_item(*counts, "canteen");
    add_item(*counts, "canteen_clean", "servings", 3);
    for (const int quantity : {1, 7, 20, 1200})
        add_item(*counts, "ammo_pistol", "quantity", quantity);
    auto* sizes = flow_of(*section(page, "Размеры: 40, 64, 96, 140, 210"), 10);
    for (const double side : {40.0, 64.0, 96.0, 140.0, 210.0})
        add_item(*sizes, "ak47_custom", "quantity", 3, side);
    // An empty cell of 96, the default side of add_item(), to compare with the filled ones.
    auto* cell = sizes->add<Panel>();
    cell->set_style(FieldTheme::slot_material());
    cell->set_least(96, 96);
    cell->add<empty_inventory_cell>();
}

void show_layout(Column& page) {
    auto* row = row_of(page);
    row->set_least(0, 720);
    // The key is passed in because items differ in what they carry: condition for the gun,
    // servings for the canteen.
    const auto details = [row](const char* id, const char* key, Value value, double ratio) {
        auto* column = concept_layout::hinted_scroll(*concept_layout::panel(*row, ratio))->add<Column>();
        Value item = Value::record({{"definition_id", id}, {key, std::move(value)}});
        concept_layout::item_details(*column, item);
    };
    details("ak47_custom", "condition", 63.7, 1.3);
    details("canteen_clean", "servings", 2, 1);
    auto* last = concept_layout::panel(*row);
    auto* nothing = last->add<Column>();
    // An empty Value shows the plate as it is with nothing chosen.
    concept_layout::item_details(*nothing, Value());
    concept_layout::text(*last, "Список длиннее плиты: край тает, стрелка зовёт вниз.");
    auto* list = concept_layout::hinted_scroll(*last)->add<Column>();
    for (int i = 1; i <= 12; i++)
        concept_layout::button(*list, worded("Дело № %d", i), [] {});
    // Added to the panel and not to the scrolled list, so it stays in sight while the twelve
    // entries move.
    concept_layout::compact(*concept_layout::button(*last, "Взяться за дело", [] {}), 260, 64);
}
