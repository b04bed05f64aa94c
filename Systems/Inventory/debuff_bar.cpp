#include "Systems/Inventory/debuff_bar.h"

#include <algorithm>

#include "Data/Models/rows.h"
#include "Data/Models/survival_model.h"
#include "Platform/Core/clock.h"
#include "Systems/Inventory/status_info.h"
#include "Systems/Landscape/device_page.h"
#include "Systems/UI/pixel_art.h"

namespace {

constexpr Size BADGE{34, 42};
constexpr double ACROSS = 38, DOWN = 45;
constexpr double GOES = 0.42, APPEARS = 0.28;

std::string hint(const Value& status) {
    return status["name"].text() + " · " + status["description"].text();
}

}

debuff_bar::debuff_bar() {
    set_name("DebuffBar");
}

void debuff_bar::update_profile(const Value& profile) {
    _now = profile["needs"]["updated_at"].real(Clock::epoch());
    _statuses = survival_model::active_statuses(profile, _now);
    if (_window)
        _window->update_statuses(_statuses, _now);
    const size_t before = _badges.size();
    std::erase_if(_badges, [this](const Badge& badge) {
        const bool over = rows::find(_statuses, "id", badge.id).is_null();
        if (over)
            badge.button->free_later();
        return over;
    });
    bool moved = before != _badges.size();
    for (const Value& status : _statuses.items()) {
        auto badge = std::ranges::find(_badges, status["id"].text(), &Badge::id);
        if (badge == _badges.end()) {
            badge = _badges.insert(_badges.begin(), _make(status));
            moved = true;
        }
        const std::string left = status_info::time_left(status, _now);
        badge->button->set_tooltip(hint(status));
        badge->time->set_text(left.empty() ? "!" : left);
    }
    if (moved)
        relayout();
}

debuff_bar::Badge debuff_bar::_make(const Value& status) {
    const std::string id = status["id"].text();
    auto* button = add<soft_button>();
    button->set_name("Badge_" + id);
    button->override("most_width", 0.0);
    button->override("least_height", 0.0);
    FieldTheme::button_box(*button, rgb(0x252825), rgb(0x8d7c65), 17, 2);
    button->pressed.connect(this, [this, id] { _tell_about(id); });
    button->add(even_art(Picture::load(status["icon"].text())))->put({4, 3, 26, 26});
    auto* time = button->add(FieldTheme::label("", 12, FieldTheme::GOLD));
    time->set_align(Align::center);
    time->override("font_size", 14.0);
    time->put({-6, 27, BADGE.x + 12, 16});
    button->set_opacity(0);
    button->tween().to(button, Control::OPACITY, 1.0, APPEARS);
    return {id, button, time};
}

int debuff_bar::_columns() const {
    return std::clamp(static_cast<int>(size().x / ACROSS), 1, std::max(1, static_cast<int>(_badges.size())));
}

double debuff_bar::depth() const {
    const int columns = _columns(), rows = (static_cast<int>(_badges.size()) + columns - 1) / columns;
    return rows * DOWN;
}

// As many in a row as fit, each row in the middle. A badge that was elsewhere goes to its new place.
void debuff_bar::arrange() {
    const int count = static_cast<int>(_badges.size()), columns = _columns();
    for (int i = 0; i < count; i++) {
        Control& badge = *_badges[static_cast<size_t>(i)].button;
        const int row = i / columns, in_row = std::min(columns, count - row * columns);
        const Point to{(size().x - in_row * ACROSS) / 2 + i % columns * ACROSS + 2, row * DOWN};
        const Point from = badge.size().x > 0 ? badge.area().place() + badge.shift() : Point{size().x / 2 - 17, -36};
        place(badge, {to, BADGE});
        if (from.distance(to) > 1)
            badge.tween().slide(
                from - to, Point{}, GOES, [&badge](Point by) { badge.set_shift(by); }, Curve::back_out);
    }
}

void debuff_bar::_tell_about(const std::string& id) {
    if (_window)
        _window->free_later();
    _window = above<device_page>()->add<status_info>(_statuses, _now, id);
    status_selected.emit(hint(rows::find(_statuses, "id", id)));
}
