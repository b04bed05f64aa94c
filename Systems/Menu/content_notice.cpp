#include "Systems/Menu/content_notice.h"

#include "Systems/UI/middle_plate.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int NUMBER = 38;

}

content_notice::content_notice() : Layer(NUMBER) {
    set_name("ContentNotice");
    set_pointer(Pointer::ignores);
    join_group(safe_layout::LISTENERS);
    join_group(notification_layout::LISTENERS);
    _plate = add<middle_plate>();
    _plate->set_name("Plate");
    _plate->set_style(FieldTheme::plaque(12));
    _plate->set_pointer(Pointer::ignores);
    _plate->set_visible(false);
    _text = _plate->add(FieldTheme::label("", 24, FieldTheme::GOLD));
    _text->set_wrapped(true);
    _text->set_align(Align::center);
}

void content_notice::show_notice(const Value& notice) {
    _text->set_text(notice["text"].text());
    _plate->set_visible(!_text->text().empty());
}

void content_notice::arrange() {
    // In the field it stands between the invitations and the player's health, and below a duel's clock.
    constexpr double MOST = 660, AT_SIDES = 12, ABOVE = 8;
    const Rect room = safe_layout::rect();
    const double width = std::min(MOST, room.width - 2 * AT_SIDES);
    const double top = std::max(room.y, notification_layout::middle_bottom(_plate)) + ABOVE;
    place(*_plate, {room.center().x - width / 2, top, width, _plate->height_needed(width)});
}
