#include "Systems/Field/boss_departure.h"

#include "Data/Models/server_time.h"
#include "Platform/Core/format.h"
#include "Systems/Field/field_icons.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/ui_theme.h"

boss_departure::boss_departure() {
    set_name("BossDeparture");
    set_pointer(Pointer::ignores);
    set_visible(false);
    set_updating(true);
    set_style(FieldTheme::box(FieldTheme::PANEL, FieldTheme::GOLD, 4, 8));
    auto* row = add<Row>();
    row->add(even_art(hud_icon("boss_exit")))->set_least(54, 44);
    _caption = row->add(FieldTheme::label("60 с", 24, FieldTheme::GOLD));
    _caption->set_least(64, 0);
}

bool boss_departure::applies(const Value& profile) {
    const Value &travel = profile["travel"], &departure = travel["boss_departure"];
    const std::string_view phase = profile["adventure"]["encounter"]["phase"].view();
    return !departure.empty() && !departure["departed"].boolean() && departure["map_id"] == travel["map_id"] &&
           departure["room"] == travel["cordon"]["room"] && phase != "field" && phase != "defeat";
}

void boss_departure::update_profile(const Value& profile) {
    set_visible(applies(profile));
    const double deadline = profile["travel"]["boss_departure"]["deadline"].real();
    const double told = profile["travel"]["updated_at"].real();
    // Only another deadline winds the clock back.
    _now = deadline == _deadline ? std::max(_now, told) : told;
    _deadline = deadline;
}

void boss_departure::update(double seconds) {
    if (!visible())
        return;
    _now += seconds;
    _caption->set_text(worded("%d с", countdown_seconds(_deadline - _now)));
}
