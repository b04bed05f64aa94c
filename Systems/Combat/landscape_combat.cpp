#include "Systems/Combat/landscape_combat.h"

#include "Systems/Landscape/coming_page.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Retro/loot_window.h"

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
    _loot = nullptr;
    _shown = Value::list({_group(), _encounter()["id"], _encounter()["loot"]});
    if (_group().empty()) {
        Column* column = coming_page::fill(*this, "arena", "НАПАДЕНИЕ");
        FieldTheme::primary(*concept_layout::button(*column, "ПОДГОТОВИТЬСЯ", [this] { equipment_requested.emit(); }));
        return;
    }
    if (_group() == "loot") {
        _loot = add<loot_window>(profile, _encounter()["loot"]);
        _loot->fill_parent();
        _loot->finished.connect(this, [this](const Value& selection) { _ask("finish", selection); });
        return;
    }
    auto* plate = add<Panel>();
    plate->set_style(FieldTheme::plaque(18));
    plate->set_fill(Fill::center, Fill::center);
    auto* column = plate->add<Column>();
    column->set_least(WIDTH, 0);
    _build_death(*column);
}

void landscape_combat::_build_death(Control& column) {
    concept_layout::text(column, "ВЫ ПОГИБЛИ", 45, rgb(0xc4523f))->set_align(Align::center);
    concept_layout::text(column, "Кто-то дотащит вас до больницы.")->set_align(Align::center);
    soft_button* wake = concept_layout::button(column, "ВОЗРОДИТЬСЯ", [this] { _ask("recover"); });
    FieldTheme::primary(*wake);
    offer(*wake);
    wake->take_focus();
}

void landscape_combat::take_selection(bool all) {
    if (_loot)
        _loot->finish(all ? loot_window::Take::all : loot_window::Take::nothing);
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
