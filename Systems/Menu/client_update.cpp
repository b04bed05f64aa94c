#include "Systems/Menu/client_update.h"

#include "Platform/Device/system_services.h"
#include "Systems/Networking/connection_settings.h"
#include "Systems/UI/safe_frame.h"
#include "Systems/UI/ui_theme.h"
#include "Systems/Updates/update_window.h"

namespace {

constexpr int NUMBER = 120;

// The address as players read it.
std::string host_of(const std::string& origin) {
    const size_t scheme = origin.find("://");
    return scheme == origin.npos ? origin : origin.substr(scheme + 3);
}

}

client_update::client_update(std::string message) : Layer(NUMBER), _message(std::move(message)) {
    set_pointer(Pointer::takes);
}

void client_update::assemble() {
    const bool phone = system_services::is_phone();
    const std::string site = connection_settings::web_site();
    add<Shade>(Colour{0.02f, 0.02f, 0.02f, 0.86f})->fill_parent();
    auto* panel = add<safe_frame>(Size{760, 0}, 16)->add<Panel>();
    panel->set_style(FieldTheme::plaque(18));
    auto* column = panel->add<Column>();
    column->set_gap(18);
    update_window::add_text(*column, 30, FieldTheme::GOLD, "НОВАЯ ВЕРСИЯ ИГРЫ");
    update_window::add_text(*column, 23, FieldTheme::TEXT,
                            _message.empty() ? "Вышла новая версия игры. Обновите клиент, чтобы войти." : _message);
    update_window::add_text(
        *column, 20, FieldTheme::MUTED,
        phone ? "Скачайте новую версию на сайте " + host_of(site) +
                    " (около 620 МБ, лучше по Wi-Fi в браузере) или обновите в магазине приложений и откройте игру "
                    "снова."
              : "Закройте игру и нажмите «Обновить» в лаунчере: он скачает только изменения.");
    auto* button = column->add<soft_button>(phone ? "СКАЧАТЬ НА САЙТЕ" : "ЗАКРЫТЬ ИГРУ");
    button->set_name("ClientUpdateButton");
    button->set_least(320, 64);
    button->set_fill(Fill::center, Fill::whole);
    FieldTheme::primary(*button);
    button->pressed.connect(this, [phone, site] {
        if (phone)
            system_services::open_address(site + "/#download");
        else
            system_services::quit();
    });
}
