#include "Systems/Retro/Windows/retro_return.h"

#include "Data/Models/world_roads.h"
#include "Systems/Retro/Windows/retro_loading_screen.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr const char *DEVICE = "Дувивув · навигатор", *ASKS = "Связь с сервером";

}

retro_return::retro_return() {
    set_name("RetroReturn");
    set_clips(true);
}

void retro_return::assemble() {
    _card = add<RetroLoadingScreen>();
    _retry_button = add<soft_button>("ПОВТОРИТЬ");
    _retry_button->set_name("RetroReturnRetry");
    FieldTheme::set_points(*_retry_button, 24);
    _retry_button->set_least(260, 52);
    _retry_button->center_in_parent();
    _retry_button->set_visible(false);
    _retry_button->pressed.connect(this, &retro_return::_retry);
    _show_card();
    set_updating(true);
}

void retro_return::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    // While he may try again, nothing is under way that a card could wait for.
    if (_card && !_retry_button->visible())
        _show_card();
}

void retro_return::_show_card() {
    const Point point = world_roads::profile_point(profile);
    if (!_point || _point->distance(point) > 0.000001 || !_card->covering()) {
        _point = point;
        _card->open(LoadingCard::world(point, "Возвращение на дорогу", DEVICE));
    }
    _card->report(ASKS, 0);
}

void retro_return::update(double) {
    if (_sent || busy() || _retry_button->visible() || !visible_in_tree())
        return;
    _sent = true;
    travel_requested.emit("place_return", Value::record());
}

void retro_return::show_error(const std::string& message) {
    set_busy(false);
    _card->set_subtitle(message, true);
    _card->report("Не удалось", 0);
    _retry_button->set_visible(true);
}

void retro_return::_retry() {
    _retry_button->set_visible(false);
    _sent = false;
    _card->set_subtitle(DEVICE);
    _card->set_waiting(true);
    _card->report(ASKS, 0);
}
