#include "Systems/Field/lands_plate.h"

#include "Data/Models/gang_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/range.h"
#include "Platform/Scene/tree.h"
#include "Systems/Field/canvas.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr Colour GREEN{0.35f, 1, 0.5f};
constexpr std::pair<std::string_view, std::string_view> STATES[] = {
    {"free", "Ничья земля"},       {"held", "Под контролем"},  {"shield", "Щит после захвата"},
    {"quiet", "Ночное перемирие"}, {"attack", "Идёт захват!"}, {"contested", "Спорная: бой идёт"}};

std::string_view told(std::string_view state) {
    for (const auto& [name, text] : STATES)
        if (name == state)
            return text;
    return {};
}

}

lands_plate::lands_plate(const ::canvas& state) : _state(state) {
    constexpr double LEAST = 300, BAR = 16;
    set_name("LandsTerritory");
    set_pointer(Pointer::ignores);
    set_visible(false);
    set_updating(true);
    set_style(FieldTheme::plaque(8));
    auto* column = add<Column>();
    column->set_gap(2);
    column->set_least(LEAST, 0);
    _title = column->add(FieldTheme::label("", 22, FieldTheme::GOLD));
    _owner = column->add(FieldTheme::label("", 17, Colour()));
    for (soft_label* line : {_title, _owner})
        line->set_align(Align::center);
    _bar = column->add<Progress>();
    _bar->set_name("LandsBar");
    _bar->set_range(0, 100);
    _bar->set_least(0, BAR);
}

void lands_plate::update(double) {
    const Value green = gang_model::green_at(_state.map_id, _state.room, _state.point);
    const bool in_lands = _state.map_id == gang_model::rules()["hq"]["lands"].view() && _state.room == "yard";
    const Value territory = in_lands && green.empty() ? gang_model::territory_at(_state.point) : Value();
    set_visible(!green.empty() || !territory.empty());
    if (!visible())
        return;
    _bar->set_visible(green.empty());
    if (green.empty())
        return _tell(territory);
    _title->set_text("ЗЕЛЁНАЯ ЗОНА");
    _owner->set_text("Урон не проходит");
    _owner->set_own_tint(GREEN);
}

void lands_plate::_tell(const Value& territory) {
    const auto* service = tree().first<gang_service>(gang_service::GROUP);
    const Value row = service ? rows::find(service->snapshot()["territories"], "id", territory["id"]) : Value();
    const Value& owner = row["owner_view"];
    const double attack = row["attack"].real();
    _title->set_text(territory["name"].text());
    _owner->set_text((owner.empty() ? "" : worded("Держит: %s · ", owner["name"].text())) +
                     std::string(told(row["state"].text("free"))));
    // Dark colours would drown in the steel.
    _owner->set_own_tint(owner.empty() ? FieldTheme::TEXT : gang_model::color(owner["color"].whole()).lightened(0.45f));
    // While nobody holds it, there is nothing but the attack.
    _bar->set_value(attack > 0 || owner.empty() ? attack : row["hold"].real(100));
}
