#include "Systems/Menu/server_dialog.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/text.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int NUMBER = 40;
constexpr int LONGEST_ADDRESS = 250;
constexpr double BUTTON_HEIGHT = 48;
// Fingers need more.
constexpr double ON_PHONE = 1.6;

}

server_dialog::server_dialog(const std::string& address) : Popup(NUMBER) {
    join_group(safe_layout::LISTENERS);
    set_shade(rgb(0, 0.8f));
    _panel = add<Panel>();
    auto* column = _panel->add<Column>();
    column->add(FieldTheme::label("СЕРВЕР ИГРЫ", 30, FieldTheme::GOLD));
    column
        ->add(FieldTheme::label("Введите адрес из окна запуска сервера на ПК. Телефон и ПК должны быть подключены к "
                                "одному роутеру.",
                                22))
        ->set_wrapped(true);
    auto* field = column->add<soft_line_edit>("192.168.0.10:8080");
    field->set_name("ServerAddress");
    const double larger = safe_layout::phone() ? ON_PHONE : 1;
    field->set_least(0, 52 * larger);
    field->set_most(LONGEST_ADDRESS);
    field->set_text(address);
    defer([field] {
        field->take_focus();
        field->select_all();
    });

    auto* buttons = column->add<Row>();
    const auto add_button = [buttons, larger](const char* caption) {
        auto* button = buttons->add<soft_button>(caption);
        button->set_least(0, BUTTON_HEIGHT * larger);
        button->set_stretch(1);
        return button;
    };
    auto* apply = add_button("Применить");
    apply->pressed.connect(this, [this, field] {
        applied.emit(std::string(text::trim(field->text())));
        free_later();
    });
    field->submitted.connect(apply, &soft_button::click);
    add_button("Отмена")->pressed.connect(this, &server_dialog::dismiss);
}

void server_dialog::arrange() {
    constexpr double LEAST_WIDTH = 220, EDGE = 12;
    // High up: the keyboard of a phone covers the rest.
    constexpr double DOWN = 70;
    const Rect safe = safe_layout::rect();
    const double width = std::max(safe.width - 2 * EDGE, LEAST_WIDTH);
    place(*_panel, {std::max(safe.x + EDGE, std::round(safe.center().x - width / 2)), safe.y + DOWN, width, 0});
}
