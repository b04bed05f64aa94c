#include "Systems/Combat/landscape_combat.h"

#include "Data/Models/item_catalog.h"
#include "Data/Models/loot_rows.h"
#include "Platform/Core/format.h"
#include "Systems/Landscape/coming_page.h"
#include "Systems/Landscape/concept_layout.h"

namespace {

constexpr double WIDTH = 560;

}

void landscape_combat::assemble() {
    _build();
}

std::string landscape_combat::_group() const {
    const std::string_view phase = _encounter()["phase"].view();
    if (phase == "loot" || phase == "search_loot")
        return "loot";
    return phase == "defeat" ? "defeat" : "";
}

void landscape_combat::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    const Value now = Value::list({_group(), _encounter()["id"], _encounter()["loot"]});
    if (now != _shown)
        _build();
}

void landscape_combat::_build() {
    clear();
    _shown = Value::list({_group(), _encounter()["id"], _encounter()["loot"]});
    if (_group().empty()) {
        Column* column = coming_page::fill(*this, "arena", "НАПАДЕНИЕ");
        FieldTheme::primary(*concept_layout::button(*column, "ПОДГОТОВИТЬСЯ", [this] { equipment_requested.emit(); }));
        return;
    }
    auto* plate = add<Panel>();
    plate->set_style(FieldTheme::plaque(18));
    plate->set_fill(Fill::center, Fill::center);
    auto* column = plate->add<Column>();
    column->set_least(WIDTH, 0);
    if (_group() == "loot")
        _build_loot(*column);
    else
        _build_death(*column);
}

void landscape_combat::_build_loot(Control& column) {
    const Value loot = _encounter()["loot"];
    concept_layout::text(column, loot.empty() ? "ПУСТО" : "НАЙДЕНО", 30, FieldTheme::GOLD);
    if (loot.empty())
        concept_layout::text(column, "Кто-то побывал здесь раньше.");
    for (const Value& row : loot.items()) {
        const std::string name = item_catalog::peek(row["id"].view())["name"].text(row["id"].view());
        concept_layout::text(column, row["count"].whole() > 1 ? format("%s × %d", name, row["count"].whole()) : name,
                             24);
    }
    auto* buttons = column.add<Row>();
    if (!loot.empty()) {
        soft_button* all = concept_layout::button(*buttons, "ЗАБРАТЬ ВСЁ", [this] { take_selection(true); });
        FieldTheme::primary(*all);
        offer(*all);
    }
    offer(*concept_layout::button(*buttons, loot.empty() ? "Закрыть" : "Оставить", [this] { take_selection(false); }));
}

void landscape_combat::_build_death(Control& column) {
    concept_layout::text(column, "ВЫ ПОГИБЛИ", 45, rgb(0xc4523f))->set_align(Align::center);
    concept_layout::text(column, "Кто-то дотащит вас до больницы.")->set_align(Align::center);
    soft_button* wake = concept_layout::button(column, "ВОЗРОДИТЬСЯ", [this] { _ask("recover"); });
    FieldTheme::primary(*wake);
    offer(*wake);
}

void landscape_combat::take_selection(bool all) {
    Value selected = Value::list(), quantities = Value::record();
    for (const Value& row : _encounter()["loot"].items()) {
        if (!all)
            break;
        const std::string key = loot_rows::key(row);
        selected.add(key);
        quantities.set(key, row["count"]);
    }
    _ask("finish", Value::record({{"selected", selected}, {"quantities", quantities}}));
}

bool landscape_combat::handle_back() {
    if (_group() != "loot")
        return false;
    take_selection(false);
    return true;
}

void landscape_combat::_ask(const std::string& action, Value payload) {
    if (busy())
        return;
    payload.set("encounter_id", _encounter()["id"]);
    action_requested.emit(action, std::move(payload));
}
