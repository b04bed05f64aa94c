/*
 * Builds two windows that send the player out of the game for a new package: a page with no way
 * out of its own, and a layer that removes itself after either answer. Both put their parts
 * together in assemble and share one helper, which only hands an address to the system. The page
 * also follows changes of the safe layout and then arranges itself anew.
 */
#include "Systems/Menu/native_update.h"

#include "Platform/Device/phone.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/scroll.h"
#include "Systems/Networking/connection_settings.h"
#include "Systems/UI/music_toggle.h"
#include "Systems/UI/safe_frame.h"
#include "Systems/UI/ui_theme.h"
#include "Systems/Updates/update_window.h"

namespace {

constexpr int NUMBER = 45;

// The build goes only into the query: the page passes 68 and the suggestion 69, for the same path.
void download(const char* build) {
    system_services::open_address(connection_settings::web_site() + "/downloads/tverdyn.apk?build=" + build);
}

}

bool native_update::required() {
    return system_services::is_phone() && !phone();
}

// Membership in this group is what lets a change of the safe layout reach safe_layout_changed, and
// through relayout the arrange below.
native_update::native_update() {
    join_group(safe_layout::LISTENERS);
    fill_parent();
}

void native_update::assemble() {
    auto* panel = add<safe_frame>(Size{780, 440}, 12)->add<Panel>();
    panel->set_style(FieldTheme::plaque(18));
    auto* list = panel->add<Scroll>();
    list->set_bars(Scroll::Bar::off, Scroll::Bar::automatic);
    auto* column = list->add<Column>();
    column->set_gap(18);
    update_window::add_text(*column, 30, FieldTheme::GOLD, "НОВАЯ ВЕРСИЯ ИГРЫ");
    update_window::add_text(*column, 23, FieldTheme::TEXT,
                            "Вышла новая версия приложения. Скачайте и установите её поверх текущей игры: персонаж, "
                            "вещи и прогресс сохранятся на сервере. Дальше обновления снова будут скачиваться внутри "
                            "игры, а игра сама перезапустится после каждого из них.");
    auto* button = column->add<soft_button>("СКАЧАТЬ НОВУЮ ВЕРСИЮ");
    button->set_least(0, 64);
    FieldTheme::primary(*button);
    button->pressed.connect(this, [] { download("68"); });
    _music = add<music_toggle>();
}

// The loop places the music toggle by its anchor too, so its corner has to be set after the loop
// or it would be overwritten.
void native_update::arrange() {
    for (Control* part : parts())
        place_by_anchor(*part);
    place(*_music, music_toggle::corner());
}

native_suggestion::native_suggestion() : Layer(NUMBER) {
    set_name("NativeSuggestion");
    set_pointer(Pointer::takes);
}

void native_suggestion::assemble() {
    add<Shade>(rgb(0, 0.55f))->fill_parent();
    auto* panel = add<safe_frame>(Size{760, 0}, 12)->add<Panel>();
    panel->set_style(FieldTheme::plaque(18));
    auto* column = panel->add<Column>();
    column->set_gap(16);
    update_window::add_text(*column, 28, FieldTheme::GOLD, "ВЫШЛА НОВАЯ ВЕРСИЯ ПРИЛОЖЕНИЯ");
    update_window::add_text(*column, 21, FieldTheme::TEXT,
                            "В ней исправлено зависание при скачивании обновлений и процент загрузки. Установите её "
                            "поверх текущей игры: персонаж, вещи и прогресс сохранятся на сервере. Играть можно и без "
                            "неё.");
    auto* answers = column->add<Row>();
    answers->set_gap(14);
    for (const bool now : {true, false}) {
        auto* button = answers->add<soft_button>(now ? "СКАЧАТЬ" : "ПОЗЖЕ");
        button->set_least(0, 60);
        button->set_stretch(1);
        if (now)
            FieldTheme::primary(*button);
        // Either answer closes the layer. It is freed later, not at once, because the button whose
        // signal is running here belongs to it.
        button->pressed.connect(this, [this, now] {
            if (now)
                download("69");
            free_later();
        });
    }
}
