/*
 * Makes a button for every link it is given; a press hands the address to the device and reports a
 * failure on the page.
 */
#include "Systems/Menu/Account/community_links.h"

#include "Platform/Device/system_services.h"
#include "Systems/Menu/profile_view.h"
#include "Systems/UI/ui_theme.h"

community_links::community_links(profile_view& page, const Value& links) : account_panel(page, "СООБЩЕСТВО ИГРЫ") {
    set_name("Community");
    for (const Value& link : links.items()) {
        // The address is copied into the handler, since a press comes after the constructor has
        // ended and must not depend on the caller's links.
        soft_button* button = add_button(*body, link["name"].text(), [&page, address = link["url"].text()] {
            if (address.starts_with("https://") && !system_services::open_address(address))
                page.show_error("Не удалось открыть ссылку. Проверьте наличие браузера.");
        });
        button->set_name("Social_" + link["id"].text());
        button->set_icon(Picture::load(link["icon"].text()), 38);
        button->set_tooltip("Открыть сообщество в приложении или браузере");
    }
    set_visible(!links.empty());
}
