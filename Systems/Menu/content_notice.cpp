#include "Systems/Menu/content_notice.h"

#include "Systems/UI/ui_theme.h"

namespace {

constexpr int NUMBER = 38;

}

content_notice::content_notice() : Layer(NUMBER) {
    set_name("ContentNotice");
    set_pointer(Pointer::ignores);
    join_group(safe_layout::LISTENERS);
    _plate = add<Panel>();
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
    constexpr double MOST = 900, AT_SIDES = 12, ABOVE = 8;
    const Rect room = safe_layout::rect();
    const double width = std::min(MOST, room.width - 2 * AT_SIDES);
    place(*_plate, {room.center().x - width / 2, room.y + ABOVE, width, _plate->height_needed(width)});
}
