#include "Systems/Online/connection_guard.h"

#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/online_layout.h"

namespace {

constexpr int NUMBER = 32;
constexpr Size WANTED{760, 0};
constexpr double BUTTON = 330;

}

connection_guard::connection_guard(landscape_screen& screen, social_service& service)
    : Popup(NUMBER), _screen(screen), _service(service) {
    set_name("ConnectionGuard");
    set_shade(rgb(0, 0.8f));
    set_updating(true);
    Column* column = online_layout::window(*this, WANTED);
    _title = column->add(FieldTheme::label("", 30, FieldTheme::GOLD));
    _detail = column->add(FieldTheme::label("", 24));
    for (soft_label* text : {_title, _detail}) {
        text->set_wrapped(true);
        text->set_align(Align::center);
    }
    auto* buttons = column->add<Row>();
    buttons->set_align(Fill::center);
    _retry = buttons->add<soft_button>();
    _retry->set_name("Reconnect");
    FieldTheme::primary(*_retry);
    _retry->pressed.connect(this, [this] {
        _service.reconnect();
        if (_screen.account_service)
            _screen.account_service->retry_connection();
    });
    auto* leave = buttons->add<soft_button>("НА ЭКРАН ВХОДА");
    leave->pressed.connect(this, [this] { _screen.logout_requested.emit(); });
    for (soft_button* button : {_retry, leave})
        online_layout::action(*button, BUTTON);
    _service.changed.connect(this, &connection_guard::_refresh);
    _refresh();
}

// Silence alone loses the connection, too, and nobody tells of that.
void connection_guard::update(double) {
    if (_service.lost() != visible())
        _refresh();
}

void connection_guard::_refresh() {
    set_visible(_service.lost());
    if (!visible())
        return;
    const std::string reason = _service.maintenance_reason();
    const bool busy = _service.busy(), expired = _service.token().empty();
    if (expired) {
        _title->set_text("ВОЙДИТЕ СНОВА");
        _detail->set_text("Сеанс завершён. Войдите в свой аккаунт снова.\nВаш прогресс хранится на сервере.");
    } else if (!reason.empty()) {
        _title->set_text("СЕРВЕР ОСТАНОВЛЕН");
        _detail->set_text(reason + "\nИгровой мир на паузе. Ожидаем запуска сервера.");
    } else {
        _title->set_text("НЕТ СВЯЗИ С СЕРВЕРОМ");
        _detail->set_text(
            "Проверьте подключение к интернету.\nПробуем восстановить связь с Сектором.\n"
            "Ваш прогресс хранится на сервере.");
    }
    if (expired || reason.empty())
        _retry->set_text(busy ? "ПОВТОРИТЬ ПОДКЛЮЧЕНИЕ" : "ПОДКЛЮЧИТЬСЯ");
    else
        _retry->set_text(busy ? "ПРОВЕРКА…" : "ПРОВЕРИТЬ");
    _retry->set_enabled(!expired);
}
