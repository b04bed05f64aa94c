#include "Systems/Field/shelter_hud.h"

#include <cmath>

#include "Data/Models/item_catalog.h"
#include "Data/Models/shelter_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/range.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr double ASK_AGAIN = 3;

}

shelter_hud::shelter_hud() {
    set_name("ShelterHud");
    set_pointer(Pointer::ignores);
    set_visible(false);
    set_updating(true);
    _plate = add<Panel>();
    _plate->set_name("ShelterPlate");
    _plate->set_style(FieldTheme::plaque(14));
    _plate->set_pointer(Pointer::takes);
    auto* rows = _plate->add<Column>();
    _title = rows->add(FieldTheme::label("", 26, FieldTheme::GOLD));
    _title->set_name("ShelterTitle");
    _title->set_align(Align::center);
    _title->set_wrapped(true);
    _bar = rows->add<Progress>();
    _bar->set_name("ShelterBar");
    _bar->set_least(0, 20);
    _bar->set_range(0, 1);
    // The mouse that turns the view can't press it.
    auto* stop = rows->add<soft_button>(key_bindings::enabled() ? "[Esc] ОТМЕНА" : "ОТМЕНА");
    stop->set_name("ShelterCancel");
    stop->set_least(200, 46);
    stop->set_fill(Fill::center, Fill::start);
    stop->pressed.connect(this, [this] { call_off(); });
}

void shelter_hud::arrange() {
    const double width = std::min(460.0, size().x - 40);
    place(*_plate, {(size().x - width) / 2, 0.18 * size().y, width, _plate->height_needed(width)});
}

void shelter_hud::update_profile(const Value& profile) {
    _profile = profile;
    const Value state = shelter_model::state(profile);
    const bool inside = shelter_model::inside(profile);
    const Value &departs = state["depart_at"], &job = state["job"];
    if (departs.is_number() && !inside) {
        _begin(Mode::depart, worded("depart:%.3f", departs.real()), shelter_model::rules()["countdown_seconds"].real());
        if (!profile["adventure"]["encounter"].empty())
            call_off();
    } else if (!job.empty() && inside) {
        const double start = job["start"].real();
        _begin(Mode::place, worded("place:%s:%.3f", job["slot"].text(), start), job["end"].real() - start);
        std::string name;
        for (const Value& item : profile["inventory"].items())
            if (item["instance_id"] == job["instance_id"])
                name = item_catalog::definition_of(item)["name"].text();
        _title->set_text("Размещение: " + name);
    } else if (_mode != Mode::none) {
        _end();
        _key.clear();
    }
}

void shelter_hud::_begin(Mode mode, std::string key, double seconds) {
    if (key == _key)
        return;
    _key = std::move(key);
    _mode = mode;
    _left = seconds;
    _total = std::max(0.1, seconds);
    _wait = 0;
    set_visible(true);
}

void shelter_hud::_end() {
    _mode = Mode::none;
    set_visible(false);
}

void shelter_hud::refused() {
    _end();
    _key.clear();
}

bool shelter_hud::call_off() {
    const Mode mode = _mode;
    _end();
    if (mode == Mode::depart)
        travel.emit("shelter_depart_cancel");
    else if (mode == Mode::place)
        work.emit("shelter_place_cancel", Value::record());
    return mode != Mode::none;
}

void shelter_hud::_ask() {
    _wait = ASK_AGAIN;
    if (_mode == Mode::depart)
        return travel.emit("shelter_enter");
    const Value job = shelter_model::state(_profile)["job"];
    if (!job.empty())
        work.emit("shelter_place_finish", Value::record({{"slot", job["slot"].text()}}));
}

void shelter_hud::update(double seconds) {
    if (_mode == Mode::none)
        return;
    _left = std::max(0.0, _left - seconds);
    _wait = std::max(0.0, _wait - seconds);
    _bar->set_value(1 - _left / _total);
    if (_mode == Mode::depart)
        _title->set_text(worded("В убежище через %d", std::ceil(_left)));
    if (_left <= 0 && _wait <= 0)
        _ask();
}
