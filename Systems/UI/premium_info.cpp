#include "Systems/UI/premium_info.h"

#include "Data/Models/premium_model.h"
#include "Data/Models/server_time.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/floating_panel.h"

namespace {

constexpr int NUMBER = 29;

}

premium_info::premium_info(Value profile, Control* anchor)
    : Popup(NUMBER), _profile(std::move(profile)), _anchor(anchor), _panel(add<Panel>()) {
    set_closes_outside(true);
    join_group(safe_layout::LISTENERS);
    _panel->set_style(FieldTheme::plaque(18));
    floating_panel::attach(*_panel);
}

void premium_info::assemble() {
    auto* column = _panel->add<Column>();
    column->set_gap(10);
    column->add(FieldTheme::label("ПРОПУСК СЕКТОРА · PREMIUM", 27, FieldTheme::GOLD))->set_wrapped(true);
    auto* left = column->add(FieldTheme::label("", 22, FieldTheme::GOLD));
    left->set_wrapped(true);
    const auto count_down = [this, left] { left->set_text(premium_model::remaining(_profile, server_time(_profile))); };
    count_down();
    every(1, count_down);

    auto* scroll = concept_layout::hinted_scroll(*column);
    scroll->set_least(0, 120);
    scroll->add(FieldTheme::label(premium_model::description(), 22))->set_wrapped(true);
    auto* close = column->add<soft_button>("ЗАКРЫТЬ");
    close->set_name("ClosePremiumInfo");
    close->set_least(0, 56);
    close->pressed.connect(this, &premium_info::dismiss);

    // It unrolls from beneath the name.
    _panel->set_pivot({0.5, 0});
    _panel->set_opacity(0);
    tween()
        .slide(
            0.06, 1, 0.22,
            [this](double height) {
                _panel->set_scale({1, height});
            },
            Curve::cubic_out)
        .with()
        .to(_panel, OPACITY, 1, 0.18);
}

void premium_info::arrange() {
    constexpr Size WANTED{630, 575};
    constexpr double MARGIN = 12, GAP = 8;
    const Rect safe = safe_layout::rect().grown(-MARGIN);
    const Rect name = _anchor ? _anchor->window_area() : Rect{safe.place(), {}};
    const double width = std::min(WANTED.x, safe.width), left = std::clamp(name.x, safe.x, safe.right() - width);
    // Below the name, or as near to it as there is room.
    const double room = safe.bottom() - name.bottom() - GAP;
    const double height = std::max(_panel->height_needed(width), std::min(WANTED.y, room));
    place(*_panel, {left, std::min(name.bottom() + GAP, safe.bottom() - height), width, height});
}
