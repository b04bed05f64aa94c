#include "Systems/Inventory/landscape_inventory.h"

#include <algorithm>
#include <utility>

#include "Data/Models/field_loadout.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/pet_model.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/rows.h"
#include "Data/Models/transport_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/scroll.h"
#include "Systems/Inventory/item_inspector.h"
#include "Systems/Inventory/refuel_sheet.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/item_grid.h"
#include "Systems/UI/quantity_dialog.h"
#include "Systems/UI/safe_layout.h"

namespace {

// Cells of a collection, filled or not.
constexpr int64_t CELLS = 25;
constexpr Colour TOO_HEAVY = rgb(0xdb8f78);

struct Collection {
    const char* tab;
    const char* nothing;
    // What stands above it, with the number of cells.
    std::string (*counter)(size_t count);
};
const std::map<std::string, Collection> COLLECTIONS = {
    {"transport",
     {"ТРАНСПОРТ", "У вас пока нет транспорта.",
      [](size_t count) { return worded("Транспорт: %d · без веса и ячеек", count); }}},
    {"pets",
     {"ПИТОМЦЫ", "У вас пока нет питомцев.",
      [](size_t count) { return worded("Питомцев: %d · без веса и ячеек", count); }}},
    {"medicine",
     {"", "В рюкзаке пока нет лекарств.", [](size_t) { return std::string("ЛЕКАРСТВА · выберите быстрый слот"); }}}};

// The slot in which a thing is worn, or "medicine" for what lies ready; empty for all else.
std::string worn_slot(const Value& profile, const Value& instance) {
    if (profile["medicine_slot"] == instance)
        return "medicine";
    for (const std::string_view slot : player_profile::EQUIPMENT_SLOTS)
        if (profile["equipment"][slot].is_record() && profile["equipment"][slot]["instance_id"] == instance)
            return std::string(slot);
    return {};
}

}

landscape_inventory::landscape_inventory() {
    set_name("LandscapeInventory");
    set_gap(8);
    set_stretch(1, 1);
}

void landscape_inventory::assemble() {
    auto* heading = add<Column>();
    heading->set_gap(8);
    _heading = heading;
    auto* categories = heading->add<Row>();
    categories->set_name("InventoryCategories");
    categories->set_gap(6);
    const auto add_tab = [this, categories](const char* caption, const std::string& category) {
        auto* tab = concept_layout::button(*categories, caption, [this, category] { select_category(category); });
        tab->override("most_width", 0.0);
        tab->set_stretch(1);
        return tab;
    };
    _back = add_tab("← РЮКЗАК", "all");
    for (const char* category : {"transport", "pets"})
        _tabs[category] = add_tab(COLLECTIONS.at(category).tab, category);
    auto* facts = heading->add<Row>();
    _status = facts->add(FieldTheme::label("", 16, FieldTheme::MUTED));
    _status->set_name("BagStatus");
    _status->set_most_lines(1);
    _status->set_stretch(1);
    _counter = facts->add(FieldTheme::label("", 20));
    _nothing = concept_layout::text(*this, "", 20, FieldTheme::MUTED);
    _scroll = concept_layout::hinted_scroll(*this);
    _grid = _scroll->add<item_grid>();
    _scroll->resized.connect(this, [this] { _grid->show_rows(safe_layout::phone() ? 4 : 5, _scroll->size().y); });
    _grid->in_use = [this](const Value& item) {
        return _category == "pets" ? pet_model::state(profile)["active"] == item["instance_id"]
                                   : !worn_slot(profile, item["instance_id"]).empty();
    };
    _grid->chosen.connect(this, [this](const Value& item) { _inspect(item["instance_id"].text()); });

    _inspector = (_place ? _place : this)->add<item_inspector>();
    _inspector->fill_parent();
    _inspector->set_visible(false);
    _inspector->closed.connect(this, &landscape_inventory::hide_inspector);
    _inspector->chosen.connect(this, &landscape_inventory::_ask);
    _inspector->pet_chosen.connect(this, &landscape_inventory::_call_pet);
    _inspector->discard_pressed.connect(this, &landscape_inventory::_ask_how_many);
    _inspector->refuel_pressed.connect(this, &landscape_inventory::_ask_how_much_fuel);
    _inspector->work_requested.connect(this, [this](const std::string& action, const Value& payload) {
        workshop_action_requested.emit(action, payload);
    });
    _show();
}

// What he has --------------------------------------------------------------------------------------------------------

Value landscape_inventory::_things() const {
    Value things = Value::list();
    if (_category == "pets") {
        const Value owned = pet_model::state(profile)["owned"];
        for (const Value& pet : pet_model::rules()["pets"].items())
            if (owned.contains(pet["id"]))
                things.add(Value::record({{"instance_id", pet["id"]},
                                          {"definition", Value::record({{"name", pet["name"]},
                                                                        {"rarity", pet["rarity"]},
                                                                        {"icon_path", pet["texture"]}})}}));
        return things;
    }
    for (const Value& item : profile["inventory"].items()) {
        const Value& definition = item_catalog::definition_of(item);
        const std::string slot = worn_slot(profile, item["instance_id"]);
        const bool belongs = _category == "medicine" ? field_loadout::is_medicine(definition)
                                                     : _category != "all" || slot.empty() || slot == "medicine";
        if (belongs && definition.has("vehicle") == (_category == "transport"))
            things.add(item);
    }
    return things;
}

Value landscape_inventory::_in_order(const Value& things) {
    std::vector<std::string> fresh;
    for (const Value& item : things.items())
        if (const std::string id = item["instance_id"].text(); std::ranges::find(_order, id) == _order.end())
            fresh.push_back(id);
    Value shown = Value::list();
    for (std::string& id : _order) {
        Value item = rows::find(things, "instance_id", id);
        if (item.is_null()) {
            id = fresh.empty() ? "" : fresh.front();
            item = rows::find(things, "instance_id", id);
            if (!fresh.empty())
                fresh.erase(fresh.begin());
        }
        shown.add(item.is_null() ? Value::record({{"instance_id", worded("gone_%d", shown.size())}}) : item);
    }
    for (const std::string& id : fresh) {
        _order.push_back(id);
        shown.add(rows::find(things, "instance_id", id));
    }
    return shown;
}

void landscape_inventory::_show() {
    const Value things = _things();
    const bool whole = _category == "all";
    _back->set_visible(!whole);
    for (const auto& [category, tab] : _tabs)
        FieldTheme::selection(*tab, category == _category);
    _nothing->set_visible(!whole && things.empty());
    if (!whole) {
        const Collection& its = COLLECTIONS.at(_category);
        _nothing->set_text(its.nothing);
        _counter->set_text(its.counter(things.size()));
    } else {
        _counter->set_text(text::replace(inventory_capacity::summary(profile), " · ПЕРЕГРУЗ", ""));
    }
    const bool heavy = whole && inventory_capacity::overloaded(profile);
    _counter->override("font_color", chrome_palette::color(heavy ? TOO_HEAVY : FieldTheme::TEXT));
    _grid->show_items(whole ? _in_order(things) : things, whole ? inventory_capacity::slots_maximum(profile) : CELLS);
}

void landscape_inventory::select_category(const std::string& category) {
    if (category == _category)
        return;
    _offsets[_category] = _scroll->offset();
    _category = category;
    hide_inspector();
    _show();
    // Once the other cells stand.
    defer([this] { _scroll->set_offset(_offsets[_category]); });
}

void landscape_inventory::update_profile(const Value& newer) {
    const Value before = std::exchange(profile, newer);
    const auto touched = [&](const char* section) { return !same(before[section], profile[section]); };
    const bool things = touched("inventory") || touched("equipment") || touched("medicine_slot") || touched("pets");
    if (_question && rows::find(profile["inventory"], "instance_id", _asked_about["instance_id"]) != _asked_about)
        _question->free_later();
    if (things)
        _show();
    if (things || touched("workshop") || touched("professions"))
        _inspector->follow(profile);
    if (inspector_open() && (things || touched("level") || touched("adventure") || touched("needs")))
        _show_inspected();
}

void landscape_inventory::set_busy(bool busy) {
    _busy = busy;
    _grid->set_open(!busy);
    _inspector->set_busy(busy);
    if (busy)
        _say(_category == "pets" ? "Зовём спутника…" : "Обновление снаряжения…", FieldTheme::MUTED);
    else
        _status->set_text("");
}

void landscape_inventory::confirm() {
    _say("Снаряжение обновлено.", FieldTheme::GREEN);
}

void landscape_inventory::_say(std::string text, const Colour& colour) {
    _status->set_text(std::move(text));
    _status->override("font_color", chrome_palette::color(colour));
}

// The inspector ------------------------------------------------------------------------------------------------------

void landscape_inventory::inspect_slot(const std::string& slot) {
    if (slot == "transport" || slot == "pets")
        return select_category(slot);
    const Value item = slot == "medicine" ? field_loadout::medicine(profile) : profile["equipment"][slot];
    if (slot == "medicine" && item.empty())
        return select_category(slot);
    if (!item.has("instance_id"))
        return;
    select_category("all");
    _inspect(item["instance_id"].text());
}

void landscape_inventory::_inspect(const std::string& id) {
    if (_busy)
        return;
    _focused = id;
    _grid->mark(id);
    _inspector->set_visible(true);
    _show_inspected();
    if (inspector_open())
        inspection_changed.emit(true);
}

void landscape_inventory::_show_inspected() {
    if (_category == "pets" && pet_model::state(profile)["owned"].contains(_focused))
        return _inspector->show_pet(profile, pet_model::definition(_focused));
    const Value item = rows::find(profile["inventory"], "instance_id", _focused);
    if (item.is_null())
        return hide_inspector();
    _inspector->show(profile, item);
}

void landscape_inventory::hide_inspector() {
    if (_focused.empty())
        return;
    _focused.clear();
    _grid->mark("");
    _inspector->set_visible(false);
    inspection_changed.emit(false);
}

bool landscape_inventory::handle_back() {
    if (inspector_open())
        hide_inspector();
    else if (_category != "all")
        select_category("all");
    else
        return false;
    return true;
}

// What he wants ------------------------------------------------------------------------------------------------------

void landscape_inventory::_ask(const std::string& action, const std::string& slot) {
    if (!_busy)
        action_requested.emit(action, _focused, slot);
}

void landscape_inventory::_ask_how_many() {
    const Value item = rows::find(profile["inventory"], "instance_id", _focused);
    if (item.is_null() || _question)
        return;
    auto dialog = make<quantity_dialog>();
    dialog->item = item;
    dialog->heading = "Выбросить предметы";
    dialog->confirm_text = "Выбросить";
    dialog->explanation =
        "В деревне или на дороге вещи лягут на землю в бумажный пакет: его может подобрать любой, через 5 "
        "минут он исчезнет. Привязанные и квестовые вещи удаляются.";
    dialog->confirmed.connect(this, [this](int64_t count) { _ask("discard", std::to_string(count)); });
    _asked_about = item;
    _question = add(std::move(dialog));
}

void landscape_inventory::_ask_how_much_fuel() {
    Value vehicle = rows::find(profile["inventory"], "instance_id", _focused);
    if (!item_catalog::definition_of(vehicle).has("vehicle"))
        vehicle = transport_model::vehicle(profile);
    if (vehicle.is_null() || _question)
        return;
    auto sheet = make<refuel_sheet>(profile, vehicle);
    sheet->confirmed.connect(this, [this, id = vehicle["instance_id"].text()](double litres) {
        if (!_busy)
            action_requested.emit("refuel", id, short_decimals(litres, 6));
    });
    _asked_about = vehicle;
    _question = add(std::move(sheet));
}

void landscape_inventory::_call_pet(const std::string& pet) {
    if (_busy)
        return;
    pet_action_requested.emit("pet_select",
                              Value::record({{"pet_id", pet}, {"revision", pet_model::state(profile)["revision"]}}));
}
