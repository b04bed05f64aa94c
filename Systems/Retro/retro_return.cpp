#include "Systems/Retro/retro_return.h"

#include "Systems/Landscape/concept_layout.h"

namespace {

constexpr const char* WAITING = "Связь с сервером…";

}

retro_return::retro_return() {
    set_name("RetroReturn");
    set_updating(true);
}

// The page's children, once. Fields of the page that others set are there already.
void retro_return::assemble() {
    auto* column = add<Column>();
    column->set_align(Fill::center);
    _title = concept_layout::text(*column, "Возвращение на дорогу", 45, FieldTheme::GOLD);
    _facts = concept_layout::text(*column, WAITING, 24, FieldTheme::MUTED);
    for (soft_label* line : {_title, _facts})
        line->set_align(Align::center);
    _retry = concept_layout::button(*column, "ПОВТОРИТЬ", [this] { _try_again(); });
    concept_layout::compact(*_retry, 260, 52);
    _retry->set_visible(false);
}

// It asks as soon as the player sees it and nothing else is under way.
void retro_return::update(double) {
    if (_sent || busy() || !visible_in_tree())
        return;
    _sent = true;
    travel_requested.emit("place_return", Value::record());
}

// A refusal stays on the page, with a way on, instead of passing over it for a few seconds.
void retro_return::show_error(const std::string& message) {
    _facts->set_text("Не удалось. " + message);
    _retry->set_visible(true);
}

void retro_return::_try_again() {
    _facts->set_text(WAITING);
    _retry->set_visible(false);
    _sent = false;
}
