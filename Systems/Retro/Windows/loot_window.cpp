#include "Systems/Retro/Windows/loot_window.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/loot_rows.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/grid.h"
#include "Platform/Interface/scroll.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Retro/Windows/retro_loot.h"
#include "Systems/Trading/market_quantity.h"
#include "Systems/UI/event_toasts.h"
#include "Systems/UI/notification_layout.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr double FINDS_WIDTH = 540, PACK_WIDTH = 500, ROW = 92, GAP = 6, SLOT = 84, SLOT_ICON = 76;
// The panels with all that lies beside them.
constexpr double BOTH = 1124;
// What is seen of the finds at once: four rows.
constexpr double MOST_SEEN = 430;
constexpr int SLOTS = 20, COLUMNS = 5;
constexpr Colour PET = rgb(0xca91f4), LOADED = rgb(0x6f9a3e), OVER{1, 0.4f, 0.3f};

Held<Panel> plate(std::string name, double width) {
    auto panel = make<Panel>();
    panel->set_name(std::move(name));
    panel->set_style(FieldTheme::plaque(14));
    panel->set_least(width, 0);
    return panel;
}

}

loot_window::loot_window(Value profile, const Value& loot, std::string from)
    : _profile(std::move(profile)), _from(std::move(from)), _opened_at(Clock::now()) {
    set_name("RetroLoot");
    set_gap(14);
    for (const Value& row : loot.items()) {
        Find find{.key = loot_rows::key(row), .most = std::max<int64_t>(1, row["count"].whole(1))};
        find.from_pet = row["source"].view() == "pet";
        find.for_quest = row["source"].view() == "quest";
        find.item = Value::record({{"definition_id", row["id"]}, {"quantity", find.most}});
        if (row.has("condition"))
            find.item.set("condition", row["condition"]);
        _finds.push_back(std::move(find));
    }
}

void loot_window::assemble() {
    // Both stand side by side in a narrow window, too.
    const double scale = std::min(1.0, safe_layout::rect().width / BOTH);
    _finds_holder = add(retro_loot::enlarged(_finds_panel(), Fill::start, scale));
    // There is no room between them on a phone: news waits until one has chosen.
    if (safe_layout::phone())
        join_group(event_toasts::HOLDS);
    add<Control>()->set_stretch(1);
    add(retro_loot::enlarged(_backpack_panel(), Fill::end, scale));
    _refresh();
    resized.connect(this, &loot_window::_fit);
    _rows->resized.connect(this, &loot_window::_fit);
    _finds_holder->needs_changed.connect(this, &loot_window::_fit);
}

void loot_window::leave() {
    notification_layout::cover_left(name(), 0);
}

// On a small screen, or with large letters, fewer finds are seen at once, so that the buttons below them stay in sight.
void loot_window::_fit() {
    notification_layout::cover_left(name(), _finds_holder->window_area().right());
    // Its own height grows with what it needs.
    const double place = above<Control>()->size().y - 2 * area().y, factor = _finds_holder->factor();
    const double others = _finds_holder->height_needed(_finds_holder->size().x) / factor - _list->least().y;
    const double most = std::min(MOST_SEEN, std::floor(place / factor - others));
    _list->set_least(0, std::max(ROW, std::min(_rows->size().y, most)));
}

Held<Control> loot_window::_finds_panel() {
    auto panel = plate("RetroLootFinds", FINDS_WIDTH);
    auto* column = panel->add<Column>();
    column->set_gap(8);
    auto* head = column->add<Row>();
    head->add(retro_loot::label("ДОБЫЧА", 30))->set_stretch(1);
    auto* close = head->add(retro_loot::button("✕"));
    close->set_name("RetroLootClose");
    close->set_tooltip("Закрыть");
    close->set_least(46, 46);
    close->pressed.connect(this, [this] { finish(Take::nothing); });
    column->add(retro_loot::label(_from.empty() ? "Найденные припасы" : _from, 24));

    _list = column->add<Scroll>();
    _list->set_least(0, ROW);
    auto* rows = _list->add<Column>();
    _rows = rows;
    rows->set_gap(GAP);
    for (Find& find : _finds)
        rows->add(_find_row(find));
    if (_finds.empty()) {
        auto* nothing = rows->add(retro_loot::label("НИЧЕГО НЕ НАЙДЕНО", 24, retro_loot::MUTED));
        nothing->set_name("RetroLootEmpty");
        nothing->set_align(Align::center);
        nothing->set_least(0, ROW);
    }

    auto* foot = column->add<Row>();
    foot->set_gap(8);
    const auto button = [&](const char* name, const char* text, const char* hint, Take take) {
        auto* one = foot->add(retro_loot::button(text));
        one->set_name(name);
        one->set_tooltip(hint);
        // A finger must not meet the find above it.
        one->set_least(0, safe_layout::phone() ? 60 : 44);
        one->set_stretch(1);
        one->pressed.connect(this, [this, take] { finish(take); });
    };
    if (_finds.empty()) {
        button("RetroTakeAll", "ЗАКРЫТЬ", "", Take::nothing);
    } else {
        button("RetroTakeAll", "ЗАБРАТЬ ВСЁ", "Незабранное останется здесь.", Take::all);
        button("RetroTakeChosen", "ВЫБРАННОЕ", "Забрать выбранное. Незабранное останется здесь.", Take::chosen);
    }
    return panel;
}

Held<Control> loot_window::_find_row(Find& find) {
    auto panel = make<Panel>();
    panel->set_name("LootRow_" + find.key);
    panel->set_style(FieldTheme::plaque(8));
    auto* row = panel->add<Row>();
    row->set_gap(12);
    row->add(concept_layout::icon(find.item, {64, 64}))->set_fill(Fill::start, Fill::center);
    auto* texts = row->add<Column>();
    texts->set_stretch(1);
    texts->set_fill(Fill::whole, Fill::center);
    const std::string id = find.item["definition_id"].text();
    texts->add(retro_loot::label(item_catalog::peek(id)["name"].text(id), 24, find.from_pet ? PET : retro_loot::TEXT))
        ->set_most_lines(1);
    find.notes = texts->add(retro_loot::label({}, 24, retro_loot::MUTED));
    // What a quest wants says so in full.
    find.notes->set_wrapped(find.for_quest);
    find.notes->set_most_lines(find.for_quest ? 2 : 1);
    if (find.most > 1) {
        find.amount = texts->add<market_quantity>(find.most, find.most);
        find.amount->set_fill(Fill::start, Fill::whole);
        find.amount->set_name("LootQuantity_" + find.key);
        find.amount->set_least(140, 44);
        find.amount->amount_changed.connect(this, &loot_window::_refresh);
    }
    find.take = row->add(retro_loot::button("ВЗЯТО"));
    find.take->set_name("Take_" + find.key);
    find.take->set_toggle(true);
    find.take->set_on(true);
    find.take->set_least(140, 52);
    find.take->set_fill(Fill::whole, Fill::center);
    find.take->toggled.connect(this, &loot_window::_refresh);
    return panel;
}

Held<Control> loot_window::_backpack_panel() {
    auto panel = plate("RetroLootBackpack", PACK_WIDTH);
    auto* column = panel->add<Column>();
    column->set_gap(8);
    column->add(retro_loot::label("ИНВЕНТАРЬ", 30));
    auto* carried = column->add<Row>();
    carried->set_gap(10);
    _load = carried->add<Progress>();
    _load->override("fill", FieldTheme::meter_track(LOADED));
    _load->set_least(160, 10);
    _load->set_stretch(1);
    _load->set_fill(Fill::whole, Fill::center);
    _weight = carried->add(retro_loot::label({}, 18));
    _overload = column->add(retro_loot::label("ПЕРЕГРУЗ: скорость −80%, выносливость не восстанавливается", 18, OVER));
    _overload->set_wrapped(true);
    auto* grid = column->add<Grid>(COLUMNS);
    grid->set_gaps(6, 6);
    grid->set_fill(Fill::center, Fill::start);
    const Value& carries = _profile["inventory"];
    for (int i = 0; i < SLOTS; i++) {
        auto* slot = grid->add<Panel>();
        const Value& item = carries[i];
        slot->set_style(FieldTheme::slot_material(0, item.is_record()));
        slot->set_least(SLOT, SLOT);
        if (item.is_record())
            slot->add(concept_layout::icon(item, {SLOT_ICON, SLOT_ICON}))->center_in_parent();
    }
    return panel;
}

// As many of it as the player wants.
Value loot_window::_taken(const Find& find) {
    Value item = find.item;
    item.set("quantity", find.amount ? find.amount->value() : int64_t{1});
    return item;
}

void loot_window::_refresh() {
    int64_t added = 0;
    for (const Find& find : _finds) {
        const Value item = _taken(find);
        const int64_t mass = inventory_capacity::item_mass(item);
        const std::string_view id = item["definition_id"].view();
        std::vector<std::string> notes = {worded("×%d", item["quantity"].whole()),
                                          inventory_capacity::format_mass(mass)};
        if (const double condition = item["condition"].real(100); condition < 100 && item_catalog::durable(id))
            notes.push_back(worded("состояние %d%%", std::lround(condition)));
        if (find.for_quest)
            notes.emplace_back("для задания");
        if (find.from_pet)
            notes.emplace_back("находка питомца");
        find.notes->set_text(text::join(notes, " · "));
        const bool chosen = find.take->on();
        find.take->set_text(chosen ? "ВЗЯТО" : "ВЗЯТЬ");
        FieldTheme::selection(*find.take, chosen, 6);
        added += chosen ? mass : 0;
    }
    const int64_t all = inventory_capacity::used(_profile) + added, most = inventory_capacity::maximum(_profile);
    _weight->set_text(
        worded("РЮКЗАК · ВЕС %s / %s", inventory_capacity::format_mass(all), inventory_capacity::format_mass(most)));
    _load->set_range(0, static_cast<double>(std::max<int64_t>(1, most)));
    _load->set_value(static_cast<double>(all));
    _overload->set_visible(all > most);
}

void loot_window::finish(Take take) {
    // Whoever still presses a key from the fight hasn't seen it yet.
    constexpr double GUARD = 0.45;
    if (Clock::now() < _opened_at + GUARD)
        return;
    Value selected = Value::list(), quantities = Value::record();
    for (const Find& find : _finds) {
        if (take == Take::nothing || (take == Take::chosen && !find.take->on()))
            continue;
        selected.add(find.key);
        quantities.set(find.key, _taken(find)["quantity"]);
    }
    finished.emit(Value::record({{"selected", selected}, {"quantities", quantities}}));
}
